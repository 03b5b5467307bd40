import { useEffect, useEffectEvent, useState } from "react";
import { apiPath } from "../../api/apiClient.ts";
import { ApiError, errorText } from "../../api/apiError.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { listAttachments } from "../../model/fileCells.ts";
import type { Page } from "../../model/records.ts";
import { copyText } from "../../platform/clipboard.ts";
import { useFileStore } from "../../store/files/fileStoreContext.ts";
import { useScreen } from "../screen/screenContext.ts";
import { inlinePictures } from "./inlinePictures.ts";
import { readTemplateShare, type TemplateShare, toSharedTemplate } from "./sharedTemplate.ts";
import { clearPendingTemplateShare, usePendingTemplateShare } from "./waitingShare.ts";

/** What the server said, else what could not be done. */
const failure = (error: unknown, text: string) => (error instanceof ApiError ? errorText(error) : text);

/** Makes a link from which others can add a template to theirs. */
export function useShareTemplate(): (templateId: string) => Promise<void> {
  const { api, user, openDialog } = useAccount();
  const { actions, pages, showToast } = useScreen();
  const files = useFileStore();

  return async (templateId) => {
    const template = pages()[templateId];
    if (!template?.template || actions.guardHidden(templateId)) return;
    if (!user) {
      openDialog({ kind: "auth", mode: "signin" });
      return;
    }
    let page: Page;
    try {
      page = await inlinePictures(toSharedTemplate(template), files, (count) =>
        showToast(`Preparing ${count} ${count === 1 ? "picture" : "pictures"}…`),
      );
    } catch {
      showToast(
        "Some pictures could not be fetched, so the link was not made. Try again when online.",
        "error",
      );
      return;
    }
    try {
      const { url } = (await api.post("/api/template-shares", { page })) as { url: string };
      if (!(await copyText(url))) throw new Error("The clipboard refuses");
      showToast(
        listAttachments(page).length > 0
          ? "Template link copied. Attached files aren't included."
          : "Template link copied",
      );
    } catch (error) {
      showToast(failure(error, "The link could not be made. Check your connection."), "error");
    }
  };
}

/**
 * The template that a link offers, fetched once somebody is signed in. It waits until it is answered, since
 * another workspace may open meanwhile.
 */
export function useOfferedTemplate(): [TemplateShare | null, () => void] {
  const { api } = useAccount();
  const { showToast } = useScreen();
  const waiting = usePendingTemplateShare();
  const [offered, setOffered] = useState<TemplateShare | null>(null);

  const fetchShare = useEffectEvent(async (id: string) => {
    const unreadable = "That template could not be opened. Check your connection.";
    try {
      const share = readTemplateShare(await api.get(apiPath`/api/template-shares/${id}`));
      if (share) {
        setOffered(share);
        return;
      }
      clearPendingTemplateShare();
      showToast(unreadable, "error");
    } catch (error) {
      // After a failed connection the next start tries again.
      if (error instanceof ApiError && error.status > 0) clearPendingTemplateShare();
      showToast(failure(error, unreadable), "error");
    }
  });
  useEffect(() => {
    if (waiting) void fetchShare(waiting);
  }, [waiting]);
  const close = () => {
    clearPendingTemplateShare();
    setOffered(null);
  };
  return [offered, close];
}
