/*
 * Refuses a page that is password-locked, otherwise prepares its published copy, posts that with
 * the role and returns the share from the answer; a failed post throws before the page is noted as
 * published.
 */
import { ApiError } from "../../api/apiError.ts";
import type { Share, ShareRole } from "../../api/contract/sharing.ts";
import type { ServerClient } from "../../api/serverClient.ts";
import { isPasswordLocked } from "../../model/pageRules.ts";
import type { Page } from "../../model/records.ts";
import { type PublishOptions, preparePublishedPages } from "../publishing/publishedPages.ts";
import { notePublished } from "./pageFates.ts";
import type { ShareOwner } from "./sharingRequests.ts";

export interface ShareRequest extends ShareOwner, Pick<PublishOptions, "pages" | "trash" | "fetchPicture"> {
  page: Page;
  role: ShareRole;
}

/** Makes the link of a page, or sends its readers a new copy. */
export async function createShare(
  api: ServerClient,
  { page, pages, trash, fetchPicture, teamId, spaceId, role }: ShareRequest,
): Promise<Share> {
  if (isPasswordLocked(pages, page))
    throw new ApiError(403, "Password-locked pages cannot be shared", "locked");
  const [ready] = await preparePublishedPages([page], {
    pages,
    trash,
    addressOf: () => undefined,
    wantsPreview: () => true,
    fetchPicture,
  });
  const answer = await api.post("/api/shares", { page: ready, teamId, spaceId, role });
  // Pages of private notes alone are noted here, so that a later lock or deletion reaches the
  // server; with a teamId this step is left out.
  if (!teamId) notePublished([page.id]);
  return (answer as { share: Share }).share;
}
