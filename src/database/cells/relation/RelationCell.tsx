/*
 * Shows the rows that a cell links to and lets a person change them. The ids in the cell are
 * looked up in the related database, taken from the view's index. What opens depends on that
 * lookup: a note when the database is out of reach, a choice of database when there is none yet,
 * otherwise a list of rows to link and unlink. Each change passes the full new list of ids back up
 * to the cell, which writes it.
 */
import { X } from "lucide-react";
import { type KeyboardEvent, use, useState } from "react";
import { localize } from "../../../i18n/localize.ts";
import { idList, rowTitle, titleText } from "../../../model/databaseIndex.ts";
import type { Column, DatabaseBlock, Row } from "../../../model/records.ts";
import { searchTest } from "../../../model/searchFolding.ts";
import { PageIcon } from "../../../seams/PageIcon.tsx";
import {
  UnlockNotesContext,
  useDatabaseActions,
  useDatabaseEditing,
  useRowOpen,
} from "../../../seams/workspaceContexts.ts";
import { IconButton } from "../../../ui/IconButton.tsx";
import { MenuDivider } from "../../../ui/menu/MenuItem.tsx";
import { setRelationCell } from "../../engine/relations/setRelationCell.ts";
import { linkedRows } from "../../engine/rows/findRow.ts";
import { changeProperty } from "../../properties/propertyHost.ts";
import { ownSignature } from "../../views/ownSignature.ts";
import { useUndoSteps } from "../../views/useUndoSteps.ts";
import type { CellHost } from "../cellHost.ts";
import { OwnText } from "../OwnText.tsx";
import { CellPicker } from "../picker/CellPicker.tsx";
import { SearchList } from "../picker/SearchList.tsx";
import { propertyName } from "../propertyName.ts";
import { DatabasePicker } from "./DatabasePicker.tsx";
import { HiddenRelation } from "./HiddenRelation.tsx";
import { LinkedRowChip } from "./LinkedRowChip.tsx";
import { RelationShown } from "./RelationShown.tsx";

interface RelationCellProps {
  view: CellHost;
  row: Row;
  column: Column;
}

function RowLabel({ column, target, row }: { column: Column; target: DatabaseBlock; row: Row }) {
  return (
    <>
      <PageIcon icon={row.icon} size={15} />
      <span className="menu-item-label">
        <OwnText text={titleText(target, row)} />
      </span>
      <RelationShown column={column} target={target} row={row} />
    </>
  );
}

interface LinkedRowProps {
  column: Column;
  target: DatabaseBlock;
  row: Row;
  /** Closes the menu in which it stands. */
  onClose(): void;
  /**
   * Absent where the page is locked: the row can then be opened but not unlinked.
   */
  onRemove?(): void;
}

/** A row that the cell links to: leads to its page. */
function LinkedRow({ column, target, row, onClose, onRemove }: LinkedRowProps) {
  const actions = useDatabaseActions();
  const openOnPage = useRowOpen();
  return (
    <div className="cell-menu-line">
      <button
        type="button"
        className="menu-item"
        data-tip="Open"
        onClick={() => {
          onClose();
          // Without workspace actions the row is opened through the page instead, if that offers a
          // way; otherwise the click only closes the menu.
          if (actions) actions.openRow(target.id, row.id);
          else openOnPage?.({ blockId: target.id, rowId: row.id });
        }}
      >
        <RowLabel column={column} target={target} row={row} />
      </button>
      {onRemove && (
        <IconButton
          icon={X}
          label={`Remove ${rowTitle(target, row)}`}
          data-tip="Remove link"
          onClick={onRemove}
        />
      )}
    </div>
  );
}

interface RowPickerProps {
  column: Column;
  target: DatabaseBlock;
  ids: readonly string[];
  /**
   * Takes the whole list that the cell shall hold, not just the id that changed.
   */
  onChange(ids: string[]): void;
  onClose(): void;
  onTab(event: KeyboardEvent): void;
}

function RowPicker({ column, target, ids, onChange, onClose, onTab }: RowPickerProps) {
  const [search, setSearch] = useState("");
  const isSearching = search.trim() !== "";
  const isFound = searchTest(search);
  const matches = (row: Row) => !isSearching || isFound(rowTitle(target, row));
  // The search narrows only what is drawn. Changes start from the full ids, so links that the
  // search hides are kept.
  const linked = linkedRows(target, [...ids]).filter(matches);
  // A set, so that testing every row of a large database does not walk through the ids each time.
  const isLinked = new Set(ids);
  const others = target.rows.filter((row) => !isLinked.has(row.id) && matches(row));
  const isLimited = column.relationLimit === "one";

  const link = (row: Row) => {
    // With a and b linked, picking c gives a, b, c and the menu stays open for more. Where the
    // limit is one, c replaces what was there and the menu closes.
    onChange(isLimited ? [row.id] : [...ids, row.id]);
    if (isLimited) onClose();
  };
  return (
    <SearchList
      label="Pages to link to"
      // The name in it is the person's own, and nothing to translate.
      placeholder={localize("Link to {0}").replace(
        "{0}",
        () => target.title || localize("Untitled database"),
      )}
      hasOwnPlaceholder
      search={search}
      onSearch={setSearch}
      items={others}
      keyOf={(row) => row.id}
      draw={(row) => <RowLabel column={column} target={target} row={row} />}
      onPick={link}
      // Otherwise the key leads to the rows that are linked.
      onTab={isSearching || ids.length === 0 ? onTab : undefined}
      before={
        <>
          {linked.map((row) => (
            <LinkedRow
              key={row.id}
              column={column}
              target={target}
              row={row}
              onClose={onClose}
              onRemove={() => onChange(ids.filter((id) => id !== row.id))}
            />
          ))}
          {linked.length > 0 && others.length > 0 && <MenuDivider />}
        </>
      }
      nothing={linked.length + others.length === 0 && "No matching rows"}
    />
  );
}

/** Links to rows of the related database. */
export function RelationCell({ view, row, column }: RelationCellProps) {
  // The hooks stand above the early returns further down, since React needs the same hooks in the
  // same order at each render.
  const seesWorkspace = useDatabaseActions() !== null;
  const databases = useDatabaseEditing();
  const unlockNotes = use(UnlockNotesContext);
  const asUndoStep = useUndoSteps();
  const source = view.databases.get(column.relationDatabaseId ?? "");
  const target = source?.block;
  // Ids are kept apart from the rows found for them: whether the cell counts as empty can be told
  // from the ids even when the related database is out of reach.
  const ids = idList(row.cells[column.id]);
  const linked = target ? linkedRows(target, ids) : [];

  // Where databases can be edited together, the change gets access to all of them, not just the
  // one with this cell, and counts as one undo step. Otherwise the view writes this cell alone.
  const write = (next: string[]) => {
    const place = { databaseId: view.block.id, rowId: row.id, propertyId: column.id };
    const by = ownSignature();
    if (databases)
      asUndoStep(() => databases.updateDatabases((all) => setRelationCell(all, place, next, by)));
    else view.setCell(row.id, column.id, next);
  };
  // Drops the paired column along with the old database, since the pair was not made for the new
  // one. The menu is not closed: once the view brings the chosen database, the same menu shows its
  // rows in place of the databases.
  const relateTo = (databaseId: string) =>
    changeProperty(view, column.id, ({ relationPairColumnId: _pair, ...property }) => ({
      ...property,
      relationDatabaseId: databaseId,
    }));

  const name = propertyName(column);
  // Checked before the case of a database that is not shared, because here the person can do
  // something about it: the note offers to unlock.
  if (source?.isLocked && unlockNotes)
    return <HiddenRelation name={name} isEmpty={ids.length === 0} onUnlock={unlockNotes} />;
  // Whoever sees a single page of a workspace cannot reach the others.
  if (column.relationDatabaseId && !source && !seesWorkspace)
    return <HiddenRelation name={name} isEmpty={ids.length === 0} />;

  // On a locked page the menu only lists the linked rows as ways to open them. Elsewhere it
  // depends on the target, and the Tab key is handed through so that it can lead on to the next
  // cell.
  return (
    <CellPicker
      name={name}
      emptyText={target ? "Empty" : "Choose a database"}
      reading={(close) =>
        target &&
        linked.map((other) => (
          <LinkedRow key={other.id} column={column} target={target} row={other} onClose={close} />
        ))
      }
      shown={
        linked.length > 0 &&
        linked.map((other) => <LinkedRowChip key={other.id} title={target && titleText(target, other)} />)
      }
    >
      {(close, goOn) =>
        target ? (
          <RowPicker
            column={column}
            target={target}
            ids={ids}
            onChange={write}
            onClose={close}
            onTab={goOn}
          />
        ) : (
          <DatabasePicker thisDatabaseId={view.block.id} onPick={relateTo} />
        )
      }
    </CellPicker>
  );
}
