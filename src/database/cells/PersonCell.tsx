/*
 * Shows the people whose ids a cell holds as chips with a face, and lets them be ticked on and off
 * in a searchable list. The cell keeps no selection of its own: it draws the ids it is given and
 * hands a whole new array to onChange, which the parent has to pass back as `selected`. Chips and
 * picker read the members from one store outside React, so both draw again when that list changes.
 */
import { type KeyboardEvent, useState, useSyncExternalStore } from "react";
import { followPeople, getPeople, isWrittenName } from "../../model/people.ts";
import { searchTest } from "../../model/searchFolding.ts";
import { Avatar } from "../../ui/Avatar.tsx";
import { CellPicker } from "./picker/CellPicker.tsx";
import { SearchList } from "./picker/SearchList.tsx";

interface PersonCellProps {
  /** The name of the property. */
  name: string;
  /** The ids of people. */
  selected: readonly string[];
  /**
   * Gets the complete new selection, not the one id that was added or taken away; an empty array
   * clears the cell.
   */
  onChange(selected: string[]): void;
}

interface PersonPickerProps extends PersonCellProps {
  onTab(event: KeyboardEvent): void;
}

/** The members of the workspace, who arrive after its pages. */
const usePeople = () => useSyncExternalStore(followPeople, getPeople);

function PersonPicker({ selected, onChange, onTab }: PersonPickerProps) {
  const people = usePeople();
  const [search, setSearch] = useState("");
  const isFound = searchTest(search);
  // Ids in `selected` without a listed member get no entry here, yet a pick carries them along,
  // since it adds or removes just the picked id.
  const found = people.filter((person) => isFound(person.name));
  return (
    <SearchList
      label="People"
      placeholder="Search for a person"
      search={search}
      onSearch={setSearch}
      items={found}
      keyOf={(person) => person.id}
      draw={(person) => (
        <>
          <Avatar id={person.id} name={person.name} size={20} />
          <span className="menu-item-label" dir="auto">
            {person.name}
          </span>
        </>
      )}
      isChosen={(person) => selected.includes(person.id)}
      isMultiple
      onTab={onTab}
      onPick={({ id }) =>
        onChange(selected.includes(id) ? selected.filter((other) => other !== id) : [...selected, id])
      }
      nothing={found.length === 0 && "No one found. Invite people from Settings › People."}
    />
  );
}

/** Somebody with their face. */
export function PersonChip({ id }: { id: string }) {
  const person = usePeople().find((candidate) => candidate.id === id);
  // The member's name wins. Without a member, an id that isWrittenName accepts is shown as the
  // name itself; for other ids the name stays undefined, which selects the fixed words instead.
  const name = person?.name ?? (isWrittenName(id) ? id : undefined);
  return (
    <span className="cell-chip">
      <Avatar id={id} name={name ?? "Former member"} photo={person?.avatar} size={18} />
      {name === undefined ? <span>Former member</span> : <span dir="auto">{name}</span>}
    </span>
  );
}

/** People chosen among the members of the workspace. */
export function PersonCell(props: PersonCellProps) {
  const { name, selected, onChange } = props;
  return (
    <CellPicker
      name={name}
      shown={selected.length > 0 && selected.map((id) => <PersonChip key={id} id={id} />)}
      onClear={() => onChange([])}
    >
      {(_close, goOn) => <PersonPicker {...props} onTab={goOn} />}
    </CellPicker>
  );
}
