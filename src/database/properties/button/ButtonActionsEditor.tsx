/*
 * Lists the steps of a button as sections and lets the user add, change and remove them. The steps
 * live in the block: an edit builds a new array and hands a new block to `onChange`, so the only
 * state kept here is the menu with its search. `NewAction` picks a kind, `add` appends a blank
 * step of it, and `ActionFields` gives back a changed step, which replaces the one with the same
 * id.
 */
import { MousePointerClick, Plus, X } from "lucide-react";
import { type ReactNode, useRef, useState } from "react";
import { localize } from "../../../i18n/localize.ts";
import { buttonActions } from "../../../model/buttons.ts";
import type { PageMap } from "../../../model/pageMap.ts";
import type { ButtonAction, ButtonBlock, DatabaseBlock } from "../../../model/records.ts";
import { searchTest } from "../../../model/searchFolding.ts";
import { IconButton } from "../../../ui/IconButton.tsx";
import { isByFinger } from "../../../ui/isByFinger.ts";
import { FloatingMenu } from "../../../ui/menu/FloatingMenu.tsx";
import { SearchList } from "../../cells/picker/SearchList.tsx";
import { ActionFields } from "./ActionFields.tsx";
import { buttonActionKinds } from "./buttonActionKinds.ts";
import { createButtonAction } from "./newButtonAction.ts";
import "./buttonActions.css";

interface ButtonActionsEditorProps {
  block: ButtonBlock;
  /** Pages that a step can open. */
  pages?: PageMap;
  /** The database whose rows carry the button; absent for a button on a page. */
  rowDatabase?: DatabaseBlock;
  onChange(block: ButtonBlock): void;
  /** Draws the editor of the blocks that the button inserts. */
  renderTemplate?(): ReactNode;
}

/** What happens when a button is clicked, step by step. */
export function ButtonActionsEditor(props: ButtonActionsEditorProps) {
  const { block, pages, rowDatabase, onChange, renderTemplate } = props;
  const actions = buttonActions(block);
  // Adding, changing and removing all go through here. The other fields of the block are carried
  // over, and the old array is not mutated.
  const write = (next: ButtonAction[]) => onChange({ ...block, actions: next });
  const list = useRef<HTMLDivElement>(null);
  const add = (kind: ButtonAction["kind"]) => {
    write([...actions, createButtonAction(kind)]);
    // On a touch screen the focus would bring up the on-screen keyboard over the list.
    if (isByFinger()) return;
    // After the menu has given the focus back.
    setTimeout(() => {
      // A new step is appended, so its section is looked for at the end of the list. The optional
      // calls cover a list that is gone by the time the timer fires and a step without a field to
      // focus.
      const added = Array.from(list.current?.querySelectorAll("section") ?? []).at(-1);
      added?.querySelector<HTMLElement>("input, select, [contenteditable=true]")?.focus();
    });
  };
  return (
    <div ref={list} className="button-actions">
      <span className="field-hint">When</span>
      <p className="button-trigger">
        <MousePointerClick size={16} aria-hidden="true" />
        <span>{"Button\u00a0is clicked"}</span>
      </p>
      <span className="field-hint">Do</span>
      {actions.map((action) => {
        const kind = buttonActionKinds.find((candidate) => candidate.kind === action.kind);
        // A step of a kind that `buttonActionKinds` does not list is not drawn, yet it stays in
        // `actions` and is written back with the next change.
        if (!kind) return null;
        return (
          <section key={action.id} className="button-action" aria-label={kind.label}>
            <header>
              <kind.icon size={16} aria-hidden="true" />
              <span>{kind.label}</span>
              <IconButton
                icon={X}
                size={14}
                label={`Remove ${kind.label}`}
                onClick={() => write(actions.filter(({ id }) => id !== action.id))}
              />
            </header>
            <ActionFields
              action={action}
              pages={pages}
              rowDatabase={rowDatabase}
              renderTemplate={renderTemplate}
              onChange={(changed) =>
                write(actions.map((other) => (other.id === action.id ? changed : other)))
              }
            />
          </section>
        );
      })}
      <NewAction isInRow={rowDatabase !== undefined} onAdd={add} />
    </div>
  );
}

function NewAction({ isInRow, onAdd }: { isInRow: boolean; onAdd(kind: ButtonAction["kind"]): void }) {
  const button = useRef<HTMLButtonElement>(null);
  // Null means that the menu is closed, an empty string that it is open with nothing typed. Checks
  // must therefore compare with null, since both are falsy. Closing drops the text, so the next
  // opening starts with the full list.
  const [search, setSearch] = useState<string | null>(null);
  const isFound = searchTest(search ?? "");
  // A button in a row is not offered `insert`, and a button on a page is not offered `editRow`,
  // for it has no row to edit. Only the menu is filtered: a step of that kind that is already in
  // the block is still listed.
  const missing = isInRow ? "insert" : "editRow";
  // The label is tried both as written in the code and as translated, so that a search in either
  // language finds it.
  const found = buttonActionKinds.filter(
    ({ kind, label }) => kind !== missing && (isFound(label) || isFound(localize(label))),
  );
  const close = () => setSearch(null);
  return (
    <>
      <button
        ref={button}
        type="button"
        className="button-action button-new-action"
        aria-haspopup="dialog"
        aria-expanded={search !== null}
        onClick={() => setSearch(search === null ? "" : null)}
      >
        <Plus size={16} />
        <span>New action</span>
      </button>
      {search !== null && (
        <FloatingMenu
          anchorRef={button}
          role="dialog"
          label="New action"
          className="cell-menu"
          takesFocus={!isByFinger()}
          onClose={close}
        >
          <SearchList
            label="Actions"
            placeholder="Search actions…"
            search={search}
            onSearch={setSearch}
            items={found}
            keyOf={({ kind }) => kind}
            draw={({ icon: Icon, label }) => (
              <>
                <Icon size={16} />
                <span className="menu-item-label">{label}</span>
              </>
            )}
            onPick={({ kind }) => {
              // The menu is closed before the step is added. A closing menu gives the focus back,
              // which is why `add` waits with a timer before it moves the focus on.
              close();
              onAdd(kind);
            }}
          />
        </FloatingMenu>
      )}
    </>
  );
}
