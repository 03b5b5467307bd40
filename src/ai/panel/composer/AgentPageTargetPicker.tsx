/*
 * Offers the pages of a workspace in a floating menu with a search box. The search text lives here
 * and goes to findPages at each render, which filters, sorts and limits the list. A pick is
 * reported to the owner, who also decides whether the menu is there at all.
 */
import { type RefObject, useState } from "react";
import { SearchList } from "../../../database/cells/picker/SearchList.tsx";
import { findPage, type PageMap } from "../../../model/pageMap.ts";
import { PageIcon } from "../../../seams/PageIcon.tsx";
import { FloatingMenu } from "../../../ui/menu/FloatingMenu.tsx";
import { findPages } from "./findPages.ts";

interface AgentPageTargetPickerProps {
  anchorRef: RefObject<HTMLElement | null>;
  pages: PageMap;
  /** The page in front of the person, offered first. */
  currentPageId?: string;
  onPick(pageId: string): void;
  onClose(): void;
}

/** Finds the page in which the agent is to work. */
export function AgentPageTargetPicker({
  anchorRef,
  pages,
  currentPageId = "",
  onPick,
  onClose,
}: AgentPageTargetPickerProps) {
  const [search, setSearch] = useState("");
  // Has to be the very object that stands in the map: findPages and the "Open now" note compare by
  // identity, not by id.
  const current = findPage(pages, currentPageId);
  const found = findPages(pages, search, current);
  return (
    <FloatingMenu
      anchorRef={anchorRef}
      role="dialog"
      label="Pick a page to work in"
      className="agent-pages"
      onClose={onClose}
    >
      <SearchList
        label="Pages"
        placeholder="Search pages…"
        search={search}
        onSearch={setSearch}
        items={found}
        keyOf={(page) => page.id}
        draw={(page) => (
          <>
            <PageIcon icon={page.icon} />
            <span dir="auto" data-empty-title={!page.title || undefined}>
              {page.title || "Untitled"}
            </span>
            {page === current && <small>Open now</small>}
          </>
        )}
        onPick={(page) => {
          // The pick comes before the close, so the owner can still act while the menu is mounted.
          onPick(page.id);
          onClose();
        }}
        nothing={found.length === 0 && "No pages match."}
      />
    </FloatingMenu>
  );
}
