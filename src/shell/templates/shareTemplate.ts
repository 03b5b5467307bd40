/*
 * Turns a template page into a link on the clipboard. The page is reduced to its shareable form,
 * its pictures are put inside it, the result is posted to the server, and the address that comes
 * back is copied. Toasts report progress and the outcome.
 */
import { ApiError, errorText } from "../../api/apiError.ts";
import type { AccountContextValue } from "../../cloud/account/accountContext.ts";
import { listAttachments } from "../../model/fileCells.ts";
import type { Page } from "../../model/records.ts";
import { copyText } from "../../platform/clipboard.ts";
import type { TeamFileStore } from "../../store/files/teamFileStore.ts";
import { isHiddenPage } from "../screen/actions/templateActions.ts";
import type { OpenScreen } from "../screen/screenContext.ts";
import { inlinePictures } from "./inlinePictures.ts";
import { toSharedTemplate } from "./sharedTemplate.ts";

/** What the server said, else what could not be done. */
export const failure = (error: unknown, text: string) =>
  error instanceof ApiError ? errorText(error) : text;

/** Makes a link from which others can add a template to theirs. */
export async function shareTemplate(
  templateId: string,
  screen: OpenScreen,
  { api, user, openDialog }: AccountContextValue,
  files: TeamFileStore | null,
): Promise<void> {
  const { pages, showToast, store } = screen;
  const template = pages()[templateId];
  if (!template?.template || isHiddenPage(screen, templateId)) return;
  // Sharing ends here after the sign-in dialog opens; it does not resume by itself.
  if (!user) {
    openDialog({ kind: "auth", mode: "signin" });
    return;
  }
  // Filled once the pictures are inside the page. The error handler reads it to tell a failed
  // preparation from a failed upload or copy.
  const prepared: { page?: Page } = {};
  const makeLink = async () => {
    const page = await inlinePictures(
      toSharedTemplate(template, { pages: pages(), trash: store.workspace?.trash ?? [] }),
      files,
      (count) => showToast(count === 1 ? "Preparing 1 picture…" : `Preparing ${count} pictures…`),
    );
    prepared.page = page;
    const { url } = (await api.post("/api/template-shares", { page })) as { url: string };
    return url;
  };
  try {
    // The promise is passed on without being awaited, so copyText is called right away; browsers
    // may refuse a clipboard write that starts long after the click. A false result is thrown to
    // reach the same handler as a failed request.
    if (!(await copyText(makeLink()))) throw new Error("The clipboard refuses");
    showToast(
      prepared.page && listAttachments(prepared.page).length > 0
        ? "Template link copied. Attached files aren't included."
        : "Template link copied",
    );
  } catch (error) {
    showToast(
      prepared.page
        ? failure(error, "The link could not be made. Check your connection.")
        : "Some pictures could not be fetched, so the link was not made. Try again when online.",
      "error",
    );
  }
}
