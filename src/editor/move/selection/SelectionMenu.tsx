/*
 * Renders the menu for several selected blocks: hand them to the agent, cut, copy or delete them.
 * The entries depend on the writing help slot, on useCanAskAgent and on whether the place is only
 * read, where Copy remains. Cut and Copy go back to the opener through the copy prop, while Delete
 * works on the list directly.
 */
import { Copy, Scissors, Sparkles, Trash2 } from "lucide-react";
import { use } from "react";
import { findPage } from "../../../model/pageMap.ts";
import { isPasswordLocked } from "../../../model/pageRules.ts";
import { phone } from "../../../platform/shell.ts";
import { sendEvent } from "../../../platform/windowEvents.ts";
import { slots } from "../../../seams/slots.ts";
import { useBlockPlace, useDatabaseIndex, useIsOnlyRead } from "../../../seams/workspaceContexts.ts";
import { WorkspaceStoreContext } from "../../../store/workspace/useWorkspace.ts";
import { FloatingMenu } from "../../../ui/menu/FloatingMenu.tsx";
import { MenuDivider, MenuItem } from "../../../ui/menu/MenuItem.tsx";
import type { AnchorBox } from "../../../ui/menu/placeMenu.ts";
import { shortcutText } from "../../../ui/shortcuts/shortcutText.ts";
import type { BlockList } from "../../blockList.ts";
import { deleteSelected } from "./selectionActions.ts";

interface MenuProps {
  list: BlockList;
  at: AnchorBox;
  copy(isCut: boolean): void;
  onClose(): void;
}

/**
 * Whether the agent can be handed these blocks: never from behind the notes password, also while it is given, and not
 * from the template of a row, which it cannot change.
 */
function useCanAskAgent(): boolean {
  const place = useBlockPlace();
  const workspace = use(WorkspaceStoreContext)?.workspace;
  const database = useDatabaseIndex().get(place?.databaseId ?? "")?.block;
  const page = workspace && findPage(workspace.pages, place?.pageId ?? "");
  const row = database?.rows.find(({ id }) => id === place?.rowId);
  if (page && isPasswordLocked(workspace.pages, page)) return false;
  // Outside a row the answer is yes. With a row id, the row must be found among the database's
  // rows and not be locked; an id that is not among them, or a database that is not found, gives
  // no.
  return place?.rowId === undefined || (row !== undefined && !row.passwordLocked);
}

/** What can be done with several selected blocks. */
export function SelectionMenu({ list, at, copy, onClose }: MenuProps) {
  const hint = (keys: string) => (phone() ? undefined : shortcutText(keys));
  // Closing comes first, so the opener has dropped its anchor before the action changes the
  // selection.
  const choose = (action: () => void) => () => {
    onClose();
    action();
  };
  const canAskAgent = useCanAskAgent();
  const isOnlyRead = useIsOnlyRead();
  // The ids are read when the entry is chosen, not when the menu is drawn.
  const askAgent = () => sendEvent("norvi:agent-selection", { blockIds: list.state.selectedIds });
  return (
    <FloatingMenu className="selection-context" label="Selected blocks" anchorBox={at} onClose={onClose}>
      {slots.writingHelp.value && canAskAgent && (
        <>
          <MenuItem icon={Sparkles} label="Ask Ruvel AI" onSelect={choose(askAgent)} />
          <MenuDivider />
        </>
      )}
      {!isOnlyRead && (
        <MenuItem icon={Scissors} label="Cut" hint={hint("Mod+X")} onSelect={choose(() => copy(true))} />
      )}
      <MenuItem icon={Copy} label="Copy" hint={hint("Mod+C")} onSelect={choose(() => copy(false))} />
      {!isOnlyRead && (
        <>
          <MenuDivider />
          <MenuItem icon={Trash2} label="Delete" isDangerous onSelect={choose(() => deleteSelected(list))} />
        </>
      )}
    </FloatingMenu>
  );
}
