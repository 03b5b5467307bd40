/*
 * Lets tags be chosen, created and taken away in a cell, both for properties that take several
 * tags and for those that take one. The cell draws the chosen tags and opens a picker, which
 * reports a change as the whole new list of names. The picker keeps nothing but its search text,
 * so the parent has to pass the new selection back for the ticks to follow.
 */
import { Plus } from "lucide-react";
import { type KeyboardEvent, useState } from "react";
import { cellFormOf } from "../../model/kinds/propertyKinds.ts";
import type { Column, Row } from "../../model/records.ts";
import { searchTest } from "../../model/searchFolding.ts";
import { tagList } from "../engine/cells/cellValues.ts";
import { CellPicker } from "./picker/CellPicker.tsx";
import { SearchList } from "./picker/SearchList.tsx";
import { propertyName } from "./propertyName.ts";
import { TagChip } from "./TagChip.tsx";

interface TagCellProps {
  column: Column;
  selected: readonly string[];
  /** Where tags are looked for that no option names. */
  rows: readonly Row[];
  /** `created` is to become an option first. */
  onChange(selected: string[], created?: string): void;
}

/** The options, and after them what only cells hold. */
function offeredTags(column: Column, selected: readonly string[], rows: readonly Row[]): string[] {
  const used = rows.flatMap((row) => tagList(column, row.cells[column.id]));
  // A Set keeps the place where a name first turns up, so the options lead in their own order.
  // With options Low and High, Paris selected, and High and Rome in the rows, the result is Low,
  // High, Paris, Rome.
  return [...new Set([...(column.options ?? []), ...selected, ...used])];
}

interface TagPickerProps extends TagCellProps {
  onClose(): void;
  onTab(event: KeyboardEvent): void;
}

function TagPicker({ column, selected, rows, onChange, onClose, onTab }: TagPickerProps) {
  const [search, setSearch] = useState("");
  const isMultiple = cellFormOf(column.type) === "multiselect";
  const typed = search.trim();
  const offered = offeredTags(column, selected, rows);
  const found = offered.filter(searchTest(typed));
  // Asks the whole offer and ignores case: beside an option High, typing “high” must not create a
  // second tag that differs just in its capitals.
  const canCreate = typed !== "" && !offered.some((tag) => tag.toLowerCase() === typed.toLowerCase());

  // Where several tags are allowed, a pick switches one tag and the picker stays open for the
  // next. Otherwise the pick replaces the selection or, on the chosen tag with an empty search,
  // clears it, and then the picker closes.
  const pick = (tag: string) => {
    const isOn = selected.includes(tag);
    if (isMultiple) onChange(isOn ? selected.filter((other) => other !== tag) : [...selected, tag]);
    else {
      // Whoever writes the name of a tag wants it, also where it is the one already.
      if (!isOn || typed === "") onChange(isOn ? [] : [tag]);
      onClose();
    }
  };
  // With several tags, the new one goes behind those already chosen; otherwise it takes their
  // place. Clearing the search brings the full list back for the next pick.
  const create = () => {
    onChange(isMultiple ? [...selected, typed] : [typed], typed);
    setSearch("");
    if (!isMultiple) onClose();
  };

  return (
    <SearchList
      label="Tags"
      placeholder="Search or create a tag"
      search={search}
      onSearch={setSearch}
      items={found}
      keyOf={(tag) => tag}
      draw={(tag) => (
        <span className="menu-item-label">
          <TagChip name={tag} column={column} />
        </span>
      )}
      isChosen={(tag) => selected.includes(tag)}
      isMultiple={isMultiple}
      onPick={pick}
      onTab={onTab}
      onEnter={canCreate ? create : undefined}
      after={
        canCreate && (
          <button type="button" className="menu-item" onClick={create}>
            <Plus size={16} />
            <span className="menu-item-label">{`Create “${typed}”`}</span>
          </button>
        )
      }
      nothing={!canCreate && found.length === 0 && "No tags yet"}
    />
  );
}

/** Tags chosen among the options of the property; a new one is made by writing it. */
export function TagCell(props: TagCellProps) {
  const { column, selected, onChange } = props;
  return (
    <CellPicker
      name={propertyName(column)}
      shown={selected.length > 0 && selected.map((tag) => <TagChip key={tag} name={tag} column={column} />)}
      onClear={() => onChange([])}
    >
      {(close, goOn) => <TagPicker {...props} onClose={close} onTab={goOn} />}
    </CellPicker>
  );
}
