import { useState } from "react";
import { getPeople, personName } from "../../model/people.ts";
import { Avatar } from "../../ui/Avatar.tsx";
import { CellPicker } from "./picker/CellPicker.tsx";
import { SearchList } from "./picker/SearchList.tsx";

interface PersonCellProps {
  /** The name of the property. */
  name: string;
  /** The ids of people. */
  selected: readonly string[];
  onChange(selected: string[]): void;
}

function PersonPicker({ selected, onChange }: PersonCellProps) {
  const [search, setSearch] = useState("");
  const typed = search.trim().toLowerCase();
  const found = getPeople().filter((person) => person.name.toLowerCase().includes(typed));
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
      onPick={({ id }) =>
        onChange(selected.includes(id) ? selected.filter((other) => other !== id) : [...selected, id])
      }
      after={
        found.length === 0 && (
          <p className="search-list-nothing">No one found. Invite people from Settings › People.</p>
        )
      }
    />
  );
}

function PersonName({ id }: { id: string }) {
  const isKnown = getPeople().some((person) => person.id === id);
  return <span dir={isKnown ? "auto" : undefined}>{personName(id)}</span>;
}

/** People chosen among the members of the workspace. */
export function PersonCell(props: PersonCellProps) {
  const { name, selected, onChange } = props;
  return (
    <CellPicker
      name={name}
      shown={
        selected.length > 0 &&
        selected.map((id) => (
          <span key={id} className="cell-chip">
            <Avatar id={id} name={personName(id)} size={18} />
            <PersonName id={id} />
          </span>
        ))
      }
      onClear={() => onChange([])}
    >
      {() => <PersonPicker {...props} />}
    </CellPicker>
  );
}
