/*
 * Draws the options menu of an open row or template: a choice of display mode, left out in the
 * phone layout, and below it the actions. A template gets a short list of its own, while a row
 * hands its values and handlers to the general page menu. Edits are passed on as functions of the
 * latest data, so they don't overwrite changes made since this drawing. What is on screen
 * afterwards is decided apart from the data, through `show`, `close` or `closeNow`.
 */
import { AppWindow, Copy, Maximize2, PanelRight, Trash2 } from "lucide-react";
import type { RefObject } from "react";
import { duplicateRow, duplicateTemplate, removeRow } from "../../database/engine/rows/rowEdits.ts";
import { ownSignature } from "../../database/views/ownSignature.ts";
import { rowAsPage } from "../../model/blocks/databases.ts";
import { withLinkedTitles } from "../../model/blocks/linkedTitles.ts";
import { blocksToPlainText } from "../../model/blocks/plainText.ts";
import { titleText } from "../../model/databaseIndex.ts";
import { rowPageId } from "../../model/pageRules.ts";
import { rowWordCount } from "../../model/wordCount.ts";
import { useDatabaseEditing, useDatabaseIndex } from "../../seams/workspaceContexts.ts";
import { FloatingMenu } from "../../ui/menu/FloatingMenu.tsx";
import { MenuCaption, MenuDivider, MenuItem } from "../../ui/menu/MenuItem.tsx";
import { usePhoneLayout } from "../../ui/phoneLayout.ts";
import { PageMenu } from "../menu/PageMenu.tsx";
import { printRow } from "./printRow.ts";
import type { RowBarProps } from "./RowBar.tsx";

/**
 * `as const` keeps each first entry a literal type, so `onSetMode(value)` gets a known mode and
 * not just a string.
 */
const modes = [
  ["side", "Side peek", PanelRight],
  ["center", "Center peek", AppWindow],
  ["full", "Full page", Maximize2],
] as const;

interface RowMenuProps extends RowBarProps {
  anchorRef: RefObject<HTMLButtonElement | null>;
  onComments(): void;
  onCloseMenu(): void;
}

/** What can be done with an open row or template. */
export function RowMenu(props: RowMenuProps) {
  const { page, mode, isHidden, onSetMode, onCloseMenu } = props;
  const isPhone = usePhoneLayout();
  // A read-only page offers no actions. A hidden row offers none either, so its text can't be
  // copied or exported from here, while a template keeps its actions even when `isHidden` is true.
  const hasActions = !page.readOnly && (page.isTemplate || !isHidden);
  return (
    <FloatingMenu anchorRef={props.anchorRef} align="right" label="Page options" onClose={onCloseMenu}>
      {!isPhone && (
        <>
          <MenuCaption>Open in</MenuCaption>
          {modes.map(([value, label, icon]) => (
            <MenuItem
              key={value}
              icon={icon}
              label={label}
              checked={value === mode}
              onSelect={() => {
                onCloseMenu();
                onSetMode(value);
              }}
            />
          ))}
          {hasActions && <MenuDivider />}
        </>
      )}
      {hasActions && (page.isTemplate ? <TemplateActions {...props} /> : <RowActions {...props} />)}
    </FloatingMenu>
  );
}

/**
 * A row opened from the page of another row has `request.within`, and there `close` leads back to
 * that outer row. Elsewhere `closeNow` is called. The row to remove is taken from the captured
 * `request`, so moving on to another view first doesn't change what gets deleted.
 */
function useRemoval({ request, changeDatabase, close, closeNow }: RowMenuProps) {
  return () => {
    if (request.within) close();
    else closeNow();
    changeDatabase((latest) => removeRow(latest, request));
  };
}

function TemplateActions(props: RowMenuProps) {
  const { request, row, changeDatabase, show, onCloseMenu } = props;
  const remove = useRemoval(props);
  const duplicate = () =>
    changeDatabase((latest) => {
      const template = latest.templates?.find(({ id }) => id === row.id);
      // The template may be gone from the latest data. The data is then returned as it came, and
      // nothing new is shown.
      if (!template) return latest;
      const [next, copy] = duplicateTemplate(latest, template);
      // The id of the copy is known only in here, which is why the switch to it happens inside the
      // update.
      show({ ...request, rowId: copy.id });
      return next;
    });
  // Builds a handler and runs nothing yet: `then(remove)` closes the menu when the item is chosen,
  // and removes after that.
  const then = (act: () => void) => () => {
    onCloseMenu();
    act();
  };
  return (
    <>
      <MenuItem icon={Copy} label="Duplicate template" onSelect={then(duplicate)} />
      <MenuItem icon={Trash2} label="Delete template" isDangerous onSelect={then(remove)} />
    </>
  );
}

/** Adds a copy right below the open row and shows it. */
function useDuplication({ request, row, database, show }: RowMenuProps) {
  const databases = useDatabaseEditing();
  return () => {
    // Set inside the callback and read right after the call, so `updateDatabases` has to run its
    // callback before it returns. Without an editing context, or when no id comes back, the open
    // row stays.
    let copyId: string | undefined;
    databases?.updateDatabases((all) => {
      copyId = duplicateRow(all, database.id, row.id, ownSignature());
    });
    if (copyId) show({ ...request, rowId: copyId });
  };
}

function RowActions(props: RowMenuProps) {
  const { page, database, row, view, onSetMode, onCloseMenu } = props;
  const databases = useDatabaseIndex();
  const place = { databaseId: database.id, rowId: row.id };
  const pageId = rowPageId(database.id, row.id);
  const remove = useRemoval(props);
  const duplicate = useDuplication(props);
  // These handlers are optional. Further down each is joined with `&&`, so a missing one reaches
  // `PageMenu` as undefined and not as a function that does nothing.
  const { onEnterZen, onOpenHistory, onExportMarkdown, onToggleRowPasswordLock } = view;
  const exportMarkdown = () => {
    const asPage = rowAsPage(view.page, database.id, row.id);
    if (asPage) onExportMarkdown?.(asPage);
  };
  return (
    <PageMenu
      settings={row}
      fullWidth={row.fullWidth === true}
      favorite={view.workspace.favorites.includes(pageId)}
      wordCount={rowWordCount(row)}
      updatedAt={row.updatedAt}
      onChange={page.patch}
      onClose={onCloseMenu}
      onComments={props.onComments}
      onToggleFavorite={() => view.onToggleFavorite(pageId)}
      onTogglePasswordLock={
        onToggleRowPasswordLock && (() => onToggleRowPasswordLock(place, row.passwordLocked === true))
      }
      pageText={() => {
        // Linked titles are put in first, since the plain text is made from the blocks alone. The
        // title of the row becomes the first line.
        const blocks = withLinkedTitles(row.blocks ?? [], databases);
        return [titleText(database, row), ...blocksToPlainText(blocks)].join("\n");
      }}
      onEnterZen={
        onEnterZen &&
        (() => {
          onSetMode("full");
          onEnterZen();
        })
      }
      onDuplicate={duplicate}
      onOpenHistory={onOpenHistory && (() => onOpenHistory(place))}
      onExportMarkdown={onExportMarkdown && exportMarkdown}
      onPrint={printRow}
      onDelete={remove}
      deleteLabel="Delete from database"
    />
  );
}
