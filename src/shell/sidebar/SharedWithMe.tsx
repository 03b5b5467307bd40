/*
 * Lists in the sidebar the pages that useSharedPages finds for the account, and opens one through
 * the screen's openPlace. With none it draws nothing, not even the heading.
 */
import { useAccount } from "../../cloud/account/accountContext.ts";
import { useSharedPages } from "../../exchange/sharing/sharedList.ts";
import { localize } from "../../i18n/localize.ts";
import { PageIcon } from "../../seams/PageIcon.tsx";
import { usePlace, useScreen } from "../screen/screenContext.ts";
import { PageName } from "./PageName.tsx";

/** Pages that other workspaces share with the person. */
export function SharedWithMe() {
  const { api, user } = useAccount();
  const { actions } = useScreen();
  const place = usePlace();
  // With nobody signed in the id is undefined; the hook is still called, since hooks must run at
  // every draw.
  const pages = useSharedPages(api, user?.id);
  if (pages.length === 0) return null;
  return (
    <section className="sidebar-section" aria-label="Shared with me">
      <h2 className="sidebar-caption">Shared with me</h2>
      {pages.map(({ teamId, teamName, pageId, title, icon }) => {
        // A page is told by team and page id together, here as in the key, so the same page id in
        // two teams stays two entries.
        const isOpen = place.kind === "shared" && place.teamId === teamId && place.pageId === pageId;
        return (
          <button
            key={`${teamId}/${pageId}`}
            type="button"
            className="sidebar-entry"
            aria-current={isOpen ? "page" : undefined}
            data-tip={teamName}
            translate="no"
            onClick={() => actions.openPlace({ kind: "shared", teamId, pageId })}
          >
            <PageIcon icon={icon} />
            <PageName title={title || localize("Untitled")} className="tree-title" />
          </button>
        );
      })}
    </section>
  );
}
