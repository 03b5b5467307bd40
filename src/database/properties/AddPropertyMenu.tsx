/*
 * Adds a property in two steps: a button gives way to a name field, below which a floating menu
 * offers the types. Picking a type, or pressing Enter in the name, closes the menu and reports
 * type and name to the caller. The focus can stay in the name while the menu is open, and the
 * arrow keys lead from there into the grid of types. The name and the search live in components
 * that exist only while the menu is open, so each opening starts empty.
 */
import { Plus, Search } from "lucide-react";
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import { localize } from "../../i18n/localize.ts";
import type { ColumnType } from "../../model/records.ts";
import { searchTest } from "../../model/searchFolding.ts";
import { Button } from "../../ui/Button.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import { isByFinger } from "../../ui/isByFinger.ts";
import { FloatingMenu } from "../../ui/menu/FloatingMenu.tsx";
import { isImeKey } from "../../ui/shortcuts/keyCombos.ts";
import { propertyTypeIcon } from "../cells/propertyTypeIcon.ts";
import { type PropertyTypeEntry, propertyTypes } from "../engine/properties/propertyTypes.ts";
import "./addProperty.css";

export interface AddPropertyMenuProps {
  /** Without a name the new property is called after its type. */
  onAdd(type: ColumnType, name?: string): void;
}

/** A button that becomes the name field of a new property, with the types to choose from below it. */
export function AddPropertyMenu({ onAdd }: AddPropertyMenuProps) {
  const button = useRef<HTMLButtonElement>(null);
  const [isOpen, setOpen] = useState(false);
  const close = () => {
    setOpen(false);
    // The button is new again. What was added takes the focus by itself.
    requestAnimationFrame(() => {
      // When the focused field goes away, the focus falls back to the body. Only then does the
      // button take it; an element that got the focus in the meantime keeps it. The wait of a
      // frame gives the button time to be mounted again.
      if (document.activeElement === document.body) button.current?.focus({ preventScroll: true });
    });
  };
  if (!isOpen) {
    return (
      <Button
        ref={button}
        variant="quiet"
        icon={Plus}
        data-tip="Add a property"
        onClick={() => setOpen(true)}
      >
        Add property
      </Button>
    );
  }
  return <NewProperty onAdd={onAdd} onClose={close} />;
}

/**
 * Holds the name until a type is chosen. Closing without a choice drops it.
 */
function NewProperty({ onAdd, onClose }: AddPropertyMenuProps & { onClose(): void }) {
  const field = useRef<HTMLInputElement>(null);
  const [name, setName] = useState("");
  useEffect(() => {
    // On a touch screen the focus would bring up the keyboard, which takes room from the types.
    if (!isByFinger()) field.current?.focus();
  }, []);

  const add = (type: ColumnType) => {
    // Closing only schedules its look at the focus for the next frame, so whatever onAdd focuses
    // right away comes first.
    onClose();
    // A name of nothing but spaces counts as none, and " Due " becomes "Due".
    onAdd(type, name.trim() || undefined);
  };
  return (
    <>
      <input
        ref={field}
        type="text"
        dir="auto"
        className="new-property-name"
        aria-label="New property name"
        placeholder="Type property name…"
        value={name}
        onChange={(event) => setName(event.target.value)}
        onKeyDown={(event) => {
          // Keys typed into the name must not reach handlers further up the page.
          event.stopPropagation();
          // An Enter that only confirms a word in an input method adds nothing.
          const isEnter = event.key === "Enter" && !isImeKey(event.nativeEvent);
          if (!isEnter && event.key !== "ArrowDown") return;
          // What has the focus afterwards would take the key for a press.
          event.preventDefault();
          // Enter takes the quick way to a text property; the arrow goes to the first type in the
          // menu.
          if (isEnter) add("text");
          else document.querySelector<HTMLElement>(".property-types-group button")?.focus();
        }}
      />
      <FloatingMenu
        anchorRef={field}
        role="dialog"
        label="Select type"
        className="property-types"
        modal={false}
        takesFocus={false}
        onClose={onClose}
      >
        <TypeGrid onPick={add} />
      </FloatingMenu>
    </>
  );
}

/** Where the second group of types begins: what is linked, computed or stamped. */
const secondGroup = propertyTypes.findIndex(({ type }) => type === "relation");

function TypeGrid({ onPick }: { onPick(type: ColumnType): void }) {
  // Null shows the heading with its search button, any string shows the field. A field that is
  // emptied again therefore stays open.
  const [search, setSearch] = useState<string | null>(null);
  const isFound = searchTest(search ?? "");
  // A type is found by its English label as well as by its translated one.
  const matches = ({ label }: PropertyTypeEntry) => isFound(label) || isFound(localize(label));
  // The types are split before they are filtered, because secondGroup is an index into the full
  // list. Groups without a match are dropped, which makes the first type of the first group the
  // first match of all.
  const groups = [propertyTypes.slice(0, secondGroup), propertyTypes.slice(secondGroup)]
    .map((types) => types.filter(matches))
    .filter((types) => types.length > 0);

  return (
    <>
      <div className="property-types-head">
        {search === null ? (
          <>
            <span>Select type</span>
            <IconButton icon={Search} size={15} label="Search types" onClick={() => setSearch("")} />
          </>
        ) : (
          <input
            ref={(element) => element?.focus()}
            type="text"
            className="search-list-field"
            aria-label="Search property types"
            placeholder="Search types"
            value={search}
            onChange={(event) => setSearch(event.target.value)}
            onKeyDown={(event) => {
              const first = groups[0]?.[0];
              // Without a match Enter does nothing, and neither does one that belongs to an input
              // method.
              if (event.key !== "Enter" || !first || isImeKey(event.nativeEvent)) return;
              event.preventDefault();
              onPick(first.type);
            }}
          />
        )}
      </div>
      {groups.map((types) => (
        <div key={types[0]?.type} className="property-types-group" onKeyDown={moveInGrid}>
          {types.map(({ type, label, description }) => {
            const Icon = propertyTypeIcon(type);
            return (
              <button
                key={type}
                type="button"
                className="menu-item"
                data-tip={description}
                onClick={() => onPick(type)}
              >
                <Icon size={16} />
                <span className="menu-item-label">{label}</span>
              </button>
            );
          })}
        </div>
      ))}
      <div role="status">
        {groups.length === 0 && <p className="search-list-nothing">No matching types</p>}
      </div>
    </>
  );
}

/** The arrows move between the types, which stand in two columns. */
function moveInGrid(event: KeyboardEvent<HTMLElement>): void {
  // In a right-to-left layout the next type stands to the left, so the two sideways arrows swap
  // their steps.
  const isMirrored = getComputedStyle(event.currentTarget).direction === "rtl";
  const along = isMirrored ? -1 : 1;
  // Steps count buttons: with two in a line, down from index 1 leads to index 3. Other keys have
  // no step and keep their usual effect.
  const step = { ArrowDown: 2, ArrowUp: -2, ArrowRight: along, ArrowLeft: -along }[event.key];
  if (!step) return;
  const grid = event.currentTarget.closest(".property-types");
  // The buttons of both groups form one list, so the arrows also cross from one group into the
  // other.
  const types = [...(grid?.querySelectorAll<HTMLElement>(".property-types-group button") ?? [])];
  // The arrow would otherwise scroll the menu as well.
  event.preventDefault();
  event.stopPropagation();
  // A step past either end finds no button, and the focus stays where it is.
  types[types.indexOf(document.activeElement as HTMLElement) + step]?.focus();
}
