/*
 * Lets a person search the workspace's databases and hands the id of the picked one to the caller.
 * The index comes from context and is filtered by the search text; the result is cut short until
 * the person searches or asks for the rest. The list itself, with its keys and marks, is left to
 * the shared search list, and nothing is stored here but the search and whether the list was
 * unfolded.
 */
import { Ban, ChevronDown, Database } from "lucide-react";
import { useState } from "react";
import { PageIcon } from "../../../seams/PageIcon.tsx";
import { useDatabaseIndex } from "../../../seams/workspaceContexts.ts";
import { MenuCaption } from "../../../ui/menu/MenuItem.tsx";
import { SearchList } from "../picker/SearchList.tsx";
import { databaseName, findDatabases } from "./databaseChoices.ts";
import "./relation.css";

/** More of them appear on demand, so that the list stays short where it is part of a form. */
const shownAtFirst = 5;

interface DatabasePickerProps {
  /** The database that asks. */
  thisDatabaseId?: string;
  /**
   * Gets the check mark; without it no entry has one.
   */
  selectedId?: string;
  onPick(databaseId: string): void;
  /** Offers "No database". */
  onClear?(): void;
}

/** Every database of the workspace to choose from. */
export function DatabasePicker({ thisDatabaseId, selectedId, onPick, onClear }: DatabasePickerProps) {
  const databases = useDatabaseIndex();
  const [search, setSearch] = useState("");
  // Once unfolded, the list stays so for as long as the picker is mounted, also after a search is
  // cleared.
  const [isWhole, setWhole] = useState(false);
  // Spaces alone do not count as a search, so the list stays short and "No database" stays on
  // offer.
  const isSearching = search.trim() !== "";
  const found = findDatabases(databases, search, thisDatabaseId);
  // With 8 found, 5 are shown and the button says "Show 3 more"; during a search all 8 are shown
  // and the button is gone.
  const shown = isWhole || isSearching ? found : found.slice(0, shownAtFirst);
  const hidden = found.length - shown.length;
  return (
    <SearchList
      label="Databases"
      placeholder="Search for a database"
      search={search}
      onSearch={setSearch}
      items={shown}
      keyOf={({ block }) => block.id}
      marksFirst={false}
      isChosen={({ block }) => block.id === selectedId}
      onPick={({ block }) => onPick(block.id)}
      before={found.length > 0 && <MenuCaption>Existing databases</MenuCaption>}
      nothing={found.length === 0 && "No matching databases"}
      draw={(entry) => (
        <>
          {entry.pageIcon ? <PageIcon icon={entry.pageIcon} size={16} /> : <Database size={16} />}
          <span className="menu-item-label database-choice">
            <span dir="auto">{databaseName(entry)}</span>
            {entry.block.id === thisDatabaseId ? (
              <span className="menu-item-hint">This database</span>
            ) : (
              <span className="menu-item-hint" dir="auto">
                {entry.pageTitle}
              </span>
            )}
          </span>
        </>
      )}
      after={
        <>
          {hidden > 0 && (
            <button type="button" className="menu-item" onClick={() => setWhole(true)}>
              <ChevronDown size={16} />
              <span className="menu-item-label">{`Show ${hidden} more`}</span>
            </button>
          )}
          {onClear && !isSearching && (
            <button type="button" className="menu-item" onClick={onClear}>
              <Ban size={16} />
              <span className="menu-item-label">No database</span>
            </button>
          )}
        </>
      }
    />
  );
}
