/*
 * Draws the menu of actions for one page, floating at the element that opened it. Apart from
 * copying the link, which is done here with the account's notice, the choices are passed on to the
 * caller's handlers. A choice closes the menu before it runs. Read-only mode leaves just opening
 * the page elsewhere and copying its link.
 */
import {
  AppWindow,
  Copy,
  FolderInput,
  LayoutTemplate,
  Link,
  PencilLine,
  SquareArrowOutUpRight,
  Trash2,
} from "lucide-react";
import type { RefObject } from "react";
import { pageLink } from "../../api/pageLinks.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { copyText } from "../../platform/clipboard.ts";
import { FloatingMenu } from "../../ui/menu/FloatingMenu.tsx";
import { MenuDivider, MenuItem } from "../../ui/menu/MenuItem.tsx";
import type { TreeActions } from "./PageTreeItem.tsx";

/** What can be done with a page from its row in the tree. */
export function TreePageMenu({
  pageId,
  anchorRef,
  actions,
  canOpenWindow,
  readOnly,
  onRename,
  onClose,
}: {
  pageId: string;
  anchorRef: RefObject<HTMLElement | null>;
  actions: TreeActions;
  /**
   * Controls the window entry alone; opening in a new tab is offered either way.
   */
  canOpenWindow: boolean;
  readOnly: boolean;
  onRename(): void;
  onClose(): void;
}) {
  // The link is built from the page id together with activeId, the id of the workspace that is
  // open.
  const { activeId, notify } = useAccount();
  // Closing comes first so that renaming, or whatever else the action starts, does not begin under
  // a menu that is still open.
  const closeAnd = (run: () => void) => () => {
    onClose();
    run();
  };
  // Runs after the menu was told to close, so the notice is the sign that it worked. It is shown
  // only when copyText reports success; otherwise nothing is said.
  const copyLink = async () => {
    if (await copyText(pageLink(pageId, activeId))) notify("Link copied");
  };
  return (
    <FloatingMenu anchorRef={anchorRef} align="right" label="Page actions" onClose={onClose}>
      {!readOnly && <MenuItem icon={PencilLine} label="Rename" onSelect={closeAnd(onRename)} />}
      <MenuItem
        icon={SquareArrowOutUpRight}
        label="Open in new tab"
        onSelect={closeAnd(() => actions.onOpenPageIn(pageId, "tab"))}
      />
      {canOpenWindow && (
        <MenuItem
          icon={AppWindow}
          label="Open in new window"
          onSelect={closeAnd(() => actions.onOpenPageIn(pageId, "window"))}
        />
      )}
      {!readOnly && (
        <>
          <MenuItem
            icon={Copy}
            label="Duplicate"
            onSelect={closeAnd(() => actions.onDuplicatePage(pageId))}
          />
          <MenuItem
            icon={LayoutTemplate}
            label="Save as template"
            onSelect={closeAnd(() => actions.onSaveAsTemplate(pageId))}
          />
        </>
      )}
      <MenuItem icon={Link} label="Copy link" onSelect={closeAnd(() => void copyLink())} />
      {!readOnly && (
        <>
          <MenuItem icon={FolderInput} label="Move to…" onSelect={closeAnd(() => actions.onMoveTo(pageId))} />
          <MenuDivider />
          <MenuItem
            icon={Trash2}
            label="Move to Trash"
            isDangerous
            onSelect={closeAnd(() => actions.onDeletePage(pageId))}
          />
        </>
      )}
    </FloatingMenu>
  );
}
