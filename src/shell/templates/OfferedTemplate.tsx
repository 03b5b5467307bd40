import { useEffect, useEffectEvent, useState } from "react";
import { apiPath } from "../../api/apiClient.ts";
import { ApiError } from "../../api/apiError.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { useScreen } from "../screen/screenContext.ts";
import { AddSharedTemplateDialog } from "./AddSharedTemplateDialog.tsx";
import { readTemplateShare, type TemplateShare } from "./sharedTemplate.ts";
import { failure } from "./shareTemplate.ts";
import { clearPendingTemplateShare } from "./waitingShare.ts";

/**
 * The template that a link offers, fetched once somebody is signed in. It waits until it is answered, since
 * another workspace may open meanwhile.
 */
export function OfferedTemplate({ id }: { id: string }) {
  const { api } = useAccount();
  const { actions, showToast } = useScreen();
  const [offered, setOffered] = useState<TemplateShare | null>(null);

  const fetchShare = useEffectEvent(async () => {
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
  useEffect(() => void fetchShare(), []);

  if (!offered) return null;
  return (
    <AddSharedTemplateDialog
      {...offered}
      onAdd={() => {
        clearPendingTemplateShare();
        actions.addSharedTemplate(offered.page);
      }}
      onClose={clearPendingTemplateShare}
    />
  );
}
