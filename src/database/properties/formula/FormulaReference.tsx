/*
 * Offers the properties and functions that a formula can use, in a searchable list beside an
 * explanation. `searchReference` narrows the list; pointing at an entry or focusing it puts it
 * into `shown`, which `About` draws, and a click hands its text to `onInsert`. A single entry is a
 * stop for the Tab key, and the arrows lead on from there in the order of the document, across
 * headings and groups.
 */
import { type KeyboardEvent, type ReactNode, useState } from "react";
import { emptyCall, propertyCall } from "../../../formula/editing/formulaCalls.ts";
import { searchReference } from "../../../formula/editing/searchReference.ts";
import type { FormulaFunctionEntry } from "../../../formula/reference/formulaFunctionReference.ts";
import type { Column } from "../../../model/records.ts";
import { OwnText } from "../../cells/OwnText.tsx";
import { propertyTypeIcon } from "../../cells/propertyTypeIcon.ts";

interface FormulaReferenceProps {
  /** The properties that the formula can read. */
  properties: readonly Column[];
  /**
   * Gets text that is ready for the formula: the call of a property, or a function with empty
   * brackets.
   */
  onInsert(text: string): void;
}

/**
 * The key `property` tells the two sorts of entry apart; null stands for the general help that is
 * shown at first.
 */
type Shown = { property: Column } | { entry: FormulaFunctionEntry } | null;

const firstExamples = [
  'prop("Price") * prop("Quantity")',
  'if(prop("Done"), "✅", "⏳")',
  'dateBetween(prop("Due"), today(), "days")',
];

/** The arrows lead from entry to entry, so that the Tab key need not pass them all. */
function moveInList(event: KeyboardEvent<HTMLElement>): void {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  // Any other key is left to the browser, so typing in the search field works as usual.
  if (!step) return;
  const entries = [...event.currentTarget.querySelectorAll<HTMLElement>(".formula-entry")];
  // This is -1 while the search field has the focus, so the down arrow leads from there to entry
  // 0.
  const index = entries.indexOf(document.activeElement as HTMLElement);
  const search = event.currentTarget.querySelector("input");
  // Otherwise the arrow would also scroll the list or move the caret in the search field.
  event.preventDefault();
  // Up from entry 0 looks for entry -1, finds none and falls back to the search field. Down from
  // the last entry finds nothing either, and the focus stays where it is.
  (entries[index + step] ?? (step < 0 ? search : null))?.focus();
}

/** Everything that a formula can use: a click inserts it, pointing at it explains it. */
export function FormulaReference({ properties, onInsert }: FormulaReferenceProps) {
  const [search, setSearch] = useState("");
  const [shown, setShown] = useState<Shown>(null);
  const found = searchReference(search, properties);

  // Draws a property or a function alike: `inserted` goes into the formula, `about` goes to the
  // explanation. Entries with a `tabIndex` of -1 can still be focused by `moveInList`, and
  // `onFocus` makes the explanation follow the arrows as it follows the pointer.
  const entryButton = (key: string, inserted: string, about: Shown, content: ReactNode, isFirst: boolean) => (
    <button
      key={key}
      type="button"
      className="menu-item formula-entry"
      tabIndex={isFirst ? 0 : -1}
      onPointerEnter={() => setShown(about)}
      onFocus={() => setShown(about)}
      onClick={() => onInsert(inserted)}
    >
      {content}
    </button>
  );

  return (
    <div className="formula-reference">
      <div className="formula-entries" onKeyDown={moveInList}>
        <input
          type="search"
          className="search-list-field"
          placeholder="Search properties and functions"
          aria-label="Search properties and functions"
          value={search}
          onChange={(event) => setSearch(event.target.value)}
        />
        {found.properties.length > 0 && <h3>Properties</h3>}
        {found.properties.map((property, index) => {
          const Icon = propertyTypeIcon(property.type);
          const content = (
            <>
              <Icon size={15} />
              <OwnText text={property.name} />
            </>
          );
          // The first property found is the stop for the Tab key. The functions below add up three
          // numbers to learn whether they take that part: without any property the first function
          // of the first group gives 0 + 0 + 0, while after two properties it gives 2 and is
          // passed over.
          return entryButton(property.id, propertyCall(property.name), { property }, content, index === 0);
        })}
        {found.groups.map(({ group, functions }, at) => (
          <section key={group} aria-label={group}>
            <h3>{group}</h3>
            {functions.map((entry, index) =>
              entryButton(
                entry.name,
                emptyCall(entry.name),
                { entry },
                <code dir="ltr">{emptyCall(entry.name)}</code>,
                found.properties.length + at + index === 0,
              ),
            )}
          </section>
        ))}
      </div>
      <div className="formula-about">
        <About shown={shown} />
      </div>
    </div>
  );
}

function About({ shown }: { shown: Shown }) {
  if (!shown) {
    return (
      <>
        <h3>Formulas</h3>
        <p>
          Combine properties with operators like + − * / and functions such as if(), round() or dateBetween().
        </p>
        {firstExamples.map((example) => (
          <code key={example} dir="ltr">
            {example}
          </code>
        ))}
      </>
    );
  }
  // Past this branch TypeScript knows that `shown` holds a function entry.
  if ("property" in shown) {
    const { name, type } = shown.property;
    return (
      <>
        <h3>
          <OwnText text={name} />
        </h3>
        <p>{`The ${type.replaceAll("_", " ")} property of this row.`}</p>
        <code dir="auto">{propertyCall(name)}</code>
      </>
    );
  }
  const { signature, description, example } = shown.entry;
  return (
    <>
      <h3>
        <code dir="ltr">{signature}</code>
      </h3>
      <p>{description}</p>
      <code dir="ltr">{example}</code>
    </>
  );
}
