/*
 * Shows a dialog with a searchable grid of cards, on one tab the modules of add-ons and on the
 * other column layouts. Tab, query and selected card are one state; the cards are built anew from
 * it and the add-on state at each draw, then narrowed by the query. Keys are handled around the
 * field and the grid, so typing, moving and inserting work while the focus stays in the field.
 * Picking calls back to the owner and leaves the dialog on the modules, ready for the next;
 * closing is up to the owner.
 */
import { Search } from "lucide-react";
import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from "react";
import { columnLayouts } from "../../editor/list/columnLayouts.ts";
import { LayoutBars } from "../../editor/shell/LayoutBars.tsx";
import { localize } from "../../i18n/localize.ts";
import type { AddonBlock } from "../../model/records.ts";
import { searchTest } from "../../model/searchFolding.ts";
import type { GalleryPick } from "../../seams/blockProps.ts";
import { Dialog } from "../../ui/dialog/Dialog.tsx";
import { isImeKey } from "../../ui/shortcuts/keyCombos.ts";
import { AddonBlockHost } from "../frames/AddonBlockHost.tsx";
import { type GalleryModule, listGalleryModules, useAddonState } from "../host/addonState.ts";
import "./moduleGallery.css";

interface ModuleGalleryProps {
  /** False in a column and while the columns of a layout are being filled. */
  allowLayouts: boolean;
  initialTab: GalleryTab;
  columnHint?: string;
  onPickLayout(widths: number[]): void;
  onPickModule(item: GalleryPick): void;
  onClose(): void;
}

type GalleryTab = "layouts" | "modules";

/**
 * Up and down arrows move by so many cards, so this has to agree with the number that the grid
 * sets in a row.
 */
const rowLength: Record<GalleryTab, number> = { modules: 3, layouts: 4 };

/** A card of the grid, whatever it inserts. */
interface GalleryCard {
  key: string;
  label: string;
  /** What a search looks through. */
  words: string;
  /** The label reads the same in every language. */
  isFixed?: boolean;
  picture: ReactNode;
  pick(): void;
  /**
   * Set on the modules tab alone; the facts beside the grid show when the current card has it.
   */
  module?: GalleryModule;
}

/** Offers the modules of add-ons, and rows of columns to put them into. */
export function ModuleGallery(props: ModuleGalleryProps) {
  const { allowLayouts, columnHint, onPickLayout, onPickModule } = props;
  // The answer is not needed here: the hook draws the gallery anew when the add-on state changes,
  // as the list below is a plain read.
  useAddonState();
  const modules = listGalleryModules();
  const canShow: Record<GalleryTab, boolean> = { layouts: allowLayouts, modules: modules.length > 0 };
  // The wished tab is read for the first draw only. Where layouts are not allowed it is the
  // modules even if there are none; a wish for modules that do not exist ends at the layouts.
  const firstTab: GalleryTab =
    !allowLayouts || (props.initialTab === "modules" && canShow.modules) ? "modules" : "layouts";
  const [{ tab, query, selected }, setState] = useState({ tab: firstTab, query: "", selected: 0 });
  const change = (next: Partial<{ tab: GalleryTab; query: string; selected: number }>) =>
    setState((state) => ({ ...state, ...next }));

  const field = useRef<HTMLInputElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each tab begins in the field
  useEffect(() => field.current?.focus(), [tab]);

  // The words hold the label both as written and localized, so a search finds a card by either.
  const cards: GalleryCard[] =
    tab === "modules"
      ? modules.map((module) => ({
          key: `${module.addon}:${module.id}`,
          label: module.label,
          words: `${module.label} ${localize(module.label)} ${module.keywords}`,
          picture: <ModuleSamplePreview module={module} />,
          pick: () => onPickModule(module),
          module,
        }))
      : columnLayouts
          // A single column only leads on to the modules.
          .filter(({ widths }) => widths.length > 1 || canShow.modules)
          .map(({ id, label, widths }) => ({
            key: id,
            label,
            words: `${label} ${localize(label)} ${widths.length} columns layout`,
            isFixed: widths.length > 1,
            picture: <LayoutBars widths={widths} />,
            // A copy, so that the receiver cannot change the shared table of layouts.
            pick: () => onPickLayout([...widths]),
          }));
  const isFound = searchTest(query);
  const shown = cards.filter(({ words }) => isFound(words));
  // The selection is an index into what the search left, which is why a new query or tab sets it
  // back to 0. Undefined when nothing matches, and then Enter inserts nothing.
  const current = shown[selected];

  /** Whatever was picked, a module comes next: the first, or that of the next column. */
  const pick = (card: GalleryCard) => {
    card.pick();
    change({ tab: "modules", query: "", selected: 0 });
    // The effect above runs only when the tab changes. After a module the tab stays the same,
    // while a click may have put the focus on the card.
    field.current?.focus();
  };
  // The query stays, and so goes on filtering the other tab.
  const turnTo = (next: GalleryTab) => {
    if (canShow[next]) change({ tab: next, selected: 0 });
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // Enter and arrows belong to the input method while it composes a word.
    if (isImeKey(event.nativeEvent)) return;
    if (event.key === "Tab") {
      if (allowLayouts) turnTo(tab === "modules" ? "layouts" : "modules");
    } else if (event.key === "Enter") {
      if (current) pick(current);
    } else {
      const step = stepOf(event, rowLength[tab]);
      // Letters, Escape and the rest go on untouched to the field and the dialog.
      if (step === 0) return;
      const { length } = shown;
      // The remainder of a negative number is negative in JavaScript, hence the second one. With 7
      // cards, going up a row of 3 from index 1 gives -2, then 5. Without cards it would be NaN.
      if (length > 0) change({ selected: (((selected + step) % length) + length) % length });
    }
    // Tab would otherwise move the focus out of the field, the arrows its caret, and Enter on a
    // focused card would pick it a second time as a click.
    event.preventDefault();
    event.stopPropagation();
  };

  return (
    <Dialog
      title="Insert a module or layout"
      bare
      width={720}
      className="module-gallery"
      onClose={props.onClose}
    >
      <div role="presentation" onKeyDown={onKeyDown}>
        <div className="module-gallery-head">
          <Search size={16} aria-hidden="true" />
          <input
            ref={field}
            dir="auto"
            aria-label={tab === "modules" ? "Search modules" : "Search layouts"}
            placeholder={tab === "modules" ? "Search modules" : "Search layouts"}
            value={query}
            onChange={(event) => change({ query: event.target.value, selected: 0 })}
          />
          <div role="tablist">
            <GalleryTabButton
              label="Layouts"
              isOn={tab === "layouts"}
              disabled={!allowLayouts}
              tip={allowLayouts ? undefined : "Layouts can't go inside a column"}
              onClick={() => turnTo("layouts")}
            />
            {canShow.modules && (
              <GalleryTabButton label="Modules" isOn={tab === "modules"} onClick={() => turnTo("modules")} />
            )}
          </div>
        </div>
        {columnHint && <p className="module-gallery-hint">{columnHint}</p>}
        <div className="module-gallery-body">
          <div
            className="module-gallery-grid"
            data-tab={tab}
            role="listbox"
            aria-label={tab === "modules" ? "Modules" : "Layouts"}
          >
            {shown.map((card, index) => (
              <button
                key={card.key}
                type="button"
                role="option"
                tabIndex={-1}
                aria-selected={index === selected}
                onPointerMove={() => index !== selected && change({ selected: index })}
                onClick={() => pick(card)}
              >
                {card.picture}
                <span translate={card.isFixed ? "no" : undefined}>{card.label}</span>
              </button>
            ))}
            {shown.length === 0 && (
              <p>{tab === "modules" ? `No modules match “${query}”.` : `No layouts match “${query}”.`}</p>
            )}
          </div>
          {current?.module && <ModuleFacts module={current.module} />}
        </div>
        <p className="module-gallery-foot">
          {canShow.modules
            ? "Type to search · arrows to move · ↵ to insert · Tab to switch · Esc to close"
            : "Type to search · arrows to move · ↵ to insert · Esc to close"}
        </p>
      </div>
    </Dialog>
  );
}

/**
 * How far a key moves the selection, 0 for keys that do not. Left and right follow the reading
 * direction: from right to left, ArrowRight goes back by one card.
 */
function stepOf({ key, currentTarget }: KeyboardEvent, row: number): number {
  const forwards = getComputedStyle(currentTarget).direction === "rtl" ? -1 : 1;
  return { ArrowRight: forwards, ArrowLeft: -forwards, ArrowDown: row, ArrowUp: -row }[key] ?? 0;
}

/**
 * Kept out of the tab order, since the Tab key switches between the two tabs here.
 */
function GalleryTabButton(props: {
  label: string;
  isOn: boolean;
  disabled?: boolean;
  tip?: string;
  onClick(): void;
}) {
  return (
    <button
      type="button"
      role="tab"
      tabIndex={-1}
      aria-selected={props.isOn}
      disabled={props.disabled}
      data-tip={props.tip}
      onClick={props.onClick}
    >
      {props.label}
    </button>
  );
}

/**
 * A minWidth of 120 still fits a quarter column, 121 asks for half of the width.
 */
function ModuleFacts({ module: { label, summary, needs, minWidth } }: { module: GalleryModule }) {
  return (
    <aside className="module-facts">
      <h3>{label}</h3>
      <p>{summary}</p>
      <dl>
        <dt>Needs</dt>
        <dd>{needs}</dd>
        <dt>Fits</dt>
        <dd>{minWidth <= 120 ? "¼ column and wider" : "½ column and wider"}</dd>
      </dl>
    </aside>
  );
}

/** The module as its add-on draws it with made-up values. */
function ModuleSamplePreview({ module: { addon, kind, id } }: { module: GalleryModule }) {
  // The id is the same at every draw, because the host remembers a block's last height by it.
  const block: AddonBlock = {
    id: `preview-${addon}-${id}`,
    type: "addon",
    addon,
    kind,
    schemaVersion: 1,
    data: { v: 1, module: id, sample: true },
  };
  // Inert, so that a click on the preview goes to the card around it and nothing inside takes the
  // focus.
  return (
    <span className="module-sample" inert>
      <AddonBlockHost block={block} isReadOnly onUpdate={() => {}} />
    </span>
  );
}
