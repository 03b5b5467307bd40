/*
 * Draws the saved views of a database as a line of tabs and turns what people do with them into
 * edits of the block. The views and the active one are read from the block on each render; the
 * state here only remembers which tab is being named, pressed again or dragged. A tab reports
 * presses, keys and drags through callbacks, and `ViewTabs` answers them with `change`, always
 * working from the latest block. While a view is being named, a text field stands in place of its
 * tab.
 */
import { Plus, X } from "lucide-react";
import { type DragEvent, type KeyboardEvent, useId, useRef, useState } from "react";
import { flushSync } from "react-dom";
import {
  activeViewIdOf,
  addView,
  deleteView,
  listViews,
  moveView,
  renameView,
  selectView,
} from "../../model/blocks/savedViews.ts";
import { newId } from "../../model/ids.ts";
import type { ViewLayout } from "../../model/records.ts";
import { returnFocus } from "../../ui/focus.ts";
import { IconButton } from "../../ui/IconButton.tsx";
import { ignoreSecondPress } from "../../ui/lastPress.ts";
import { moveBetweenTabs } from "../../ui/menu/tabKeys.ts";
import { isImeKey } from "../../ui/shortcuts/keyCombos.ts";
import { matchesShortcut } from "../../ui/shortcuts/shortcutOverrides.ts";
import type { LayoutProps } from "./databaseView.ts";
import { layoutIcon } from "./layoutKinds.ts";
import { carryingStep } from "./lineKeys.ts";
import { useTabLine } from "./useTabLine.ts";
import { useUndoSteps } from "./useUndoSteps.ts";
import "./viewTabs.css";

/**
 * Marks a drag that began on a tab, so that `accepts` can tell it from dragged rows, files or
 * text.
 */
const dragType = "text/norvi-view";

/** The saved views of a database, one tab each. Who may only read the page chooses one with `onRead`. */
export function ViewTabs({ view, onRead }: LayoutProps & { onRead(viewId: string): void }) {
  const { block, change } = view;
  const asStep = useUndoSteps();
  const [namedId, setNamedId] = useState<string | null>(null);
  // Counts only together with the active tab. A double click on the active tab sets it and clears
  // it again before naming starts.
  const [pressedId, setPressedId] = useState<string | null>(null);
  // `id` is the tab being dragged, `over` the tab beneath the pointer; `over` is missing while the
  // pointer is on none.
  const [drag, setDrag] = useState<{ id: string; over?: string } | null>(null);
  const views = listViews(block);
  const activeId = activeViewIdOf(block);
  const listId = useId();
  // The `useId` prefix keeps the ids apart when the same database is drawn twice on a page.
  const tabId = (viewId: string) => `${listId}-${viewId}`;
  const placeOf = (id: string | undefined) => views.findIndex((one) => one.id === id);

  /** On which side of a tab the dragged one would land. */
  const dropSide = (id: string) => {
    // With tabs A, B, C, dragging A over C compares 0 with 2 and gives "after"; dragging C over A
    // gives "before". This is only the mark: the drop hands `moveView` two ids and no side.
    if (!drag || drag.over !== id || drag.id === id) return undefined;
    return placeOf(drag.id) < placeOf(id) ? "after" : "before";
  };
  // While a drag is under way browsers reveal only the types of its data, not the data, so the
  // type has to be enough here.
  const accepts = (event: DragEvent) => event.dataTransfer.types.includes(dragType);
  const activeTab = useRef<HTMLDivElement>(null);
  /** Does what takes the focused field or button away, and leaves the keyboard at the tab. */
  const backToTab = (act: () => void) => {
    // Without `flushSync` the lookup below would still meet the old elements, from before the
    // field or the deleted tab was gone.
    flushSync(act);
    returnFocus(activeTab.current?.querySelector('[role="tab"]') ?? null);
  };
  useTabLine(activeTab, activeId);

  return (
    <div
      className="database-tabs"
      onKeyDown={moveBetweenTabs}
      onDragLeave={({ currentTarget, relatedTarget }) => {
        // The event also bubbles up when the pointer passes from one tab to the next, which must
        // not count. Outside the window `relatedTarget` is null and `contains` answers false. The
        // id stays, as the drag may come back.
        if (!currentTarget.contains(relatedTarget as Node)) setDrag((now) => now && { id: now.id });
      }}
    >
      {/* The tabs stand among buttons, which are none. */}
      <div role="tablist" aria-label="Views" aria-owns={views.map(({ id }) => tabId(id)).join(" ")} />
      {views.map((one) => (
        <div
          key={one.id}
          ref={one.id === activeId ? activeTab : undefined}
          role="presentation"
          className="database-tab"
          data-active={one.id === activeId || undefined}
          data-pressed={(one.id === activeId && one.id === pressedId) || undefined}
          data-dragged={drag?.id === one.id || undefined}
          data-drop={dropSide(one.id)}
          onDragOver={(event) => {
            if (!accepts(event)) return;
            // An element takes a drop only if it cancels `dragover`.
            event.preventDefault();
            event.dataTransfer.dropEffect = "move";
            // `dragover` repeats even while the pointer rests; answering the same object spares a
            // render each time.
            setDrag((now) => (now && now.over !== one.id ? { id: now.id, over: one.id } : now));
          }}
          onDrop={(event) => {
            if (!accepts(event)) return;
            event.preventDefault();
            const id = event.dataTransfer.getData(dragType);
            change((latest) => moveView(latest, id, one.id));
            setDrag(null);
          }}
        >
          {namedId === one.id ? (
            <ViewName
              name={one.name}
              onChange={(name) => change((latest) => renameView(latest, one.id, name))}
              onLeave={() => setNamedId(null)}
              onDone={() => backToTab(() => setNamedId(null))}
            />
          ) : (
            <Tab
              id={tabId(one.id)}
              view={one}
              isActive={one.id === activeId}
              onSelect={(isLocked) => {
                // Otherwise the view would look pressed as soon as somebody came back to it.
                setPressedId(null);
                // On a locked page the choice goes to `onRead`, and the block stays untouched.
                if (isLocked) onRead(one.id);
                else change((latest) => selectView(latest, one.id));
              }}
              onPressAgain={() => setPressedId(pressedId === one.id ? null : one.id)}
              onRename={() => setNamedId(one.id)}
              onCarry={(step) => {
                // At either end there is no neighbour: from place 0 a step of -1 reads
                // `views[-1]`, which is undefined, and nothing moves.
                const neighbour = views[placeOf(one.id) + step];
                if (neighbour) change((latest) => moveView(latest, one.id, neighbour.id));
              }}
              onDrag={(isDragged) => setDrag(isDragged ? { id: one.id } : null)}
            />
          )}
          {one.id === activeId && views.length > 1 && (
            <IconButton
              icon={X}
              size={13}
              label={`Delete view ${one.name || "Untitled view"}`}
              onClick={() => {
                ignoreSecondPress();
                // The pressed button disappears along with its view, so the focus has to be put on
                // the tab that is active afterwards.
                backToTab(() => asStep(() => change((latest) => deleteView(latest, one.id))));
              }}
            />
          )}
        </div>
      ))}
      <IconButton
        icon={Plus}
        label="Add a view"
        onClick={() => {
          ignoreSecondPress();
          change((latest) => addView(latest, newId("view")));
        }}
      />
    </div>
  );
}

interface TabProps {
  /**
   * The id of the element, which `aria-owns` refers to; the view's own id is `view.id`.
   */
  id: string;
  view: ViewLayout;
  isActive: boolean;
  onSelect(isLocked: boolean): void;
  /** A press on the view that is shown already. */
  onPressAgain(): void;
  onRename(): void;
  /** To another place among the tabs, by the keyboard. */
  onCarry(step: -1 | 1): void;
  /**
   * False comes at the end of every drag, dropped or not, and clears the marks.
   */
  onDrag(isDragged: boolean): void;
}

function Tab({ id, view, isActive, onSelect, onPressAgain, onRename, onCarry, onDrag }: TabProps) {
  const Icon = layoutIcon(view.view);
  return (
    <button
      type="button"
      id={id}
      role="tab"
      aria-selected={isActive}
      tabIndex={isActive ? 0 : -1}
      data-live-view={view.id}
      data-tip="Double-click to rename, drag to reorder"
      draggable
      data-navigates=""
      onClick={({ currentTarget }) =>
        isActive ? onPressAgain() : onSelect(currentTarget.closest(".page-locked") !== null)
      }
      onDoubleClick={({ currentTarget }) => !currentTarget.closest(".page-locked") && onRename()}
      onKeyDown={(event) => {
        // Is 0 for other keys and on a locked page. In text that reads from left to right,
        // Ctrl+Shift+ArrowRight gives 1.
        const step = carryingStep(event);
        if (step !== 0) onCarry(step);
        else if (matchesShortcut(event.nativeEvent, "renameRow")) onRename();
        else return;
        event.preventDefault();
      }}
      onDragStart={(event) => {
        // Keeps elements around the tabs from taking this for a drag of their own.
        event.stopPropagation();
        event.dataTransfer.setData(dragType, view.id);
        // Has to allow the "move" that `onDragOver` asks for, or the browser refuses the drop.
        event.dataTransfer.effectAllowed = "move";
        onDrag(true);
      }}
      onDragEnd={() => onDrag(false)}
    >
      <Icon size={15} />
      <span dir={view.name ? "auto" : undefined}>{view.name || "Untitled view"}</span>
    </button>
  );
}

interface ViewNameProps {
  name: string;
  onChange(name: string): void;
  /**
   * Leaving the field lets the focus go where the person took it; `onDone` brings it back to the
   * tab.
   */
  onLeave(): void;
  onDone(): void;
}

/**
 * Every keystroke is written at once, so Escape keeps the typed name just as Enter does.
 */
function ViewName({ name, onChange, onLeave, onDone }: ViewNameProps) {
  const endOn = (event: KeyboardEvent) => {
    // Arrows must move the caret here, not reach the key handler of the line of tabs.
    event.stopPropagation();
    // Enter may also confirm a word in an input method, which must not end the naming.
    if (isImeKey(event.nativeEvent) || (event.key !== "Enter" && event.key !== "Escape")) return;
    event.preventDefault();
    onDone();
  };
  return (
    <input
      autoFocus
      dir="auto"
      aria-label="Name of the view"
      className="database-tab-name"
      value={name}
      onFocus={(event) => event.currentTarget.select()}
      onChange={(event) => onChange(event.target.value)}
      onBlur={onLeave}
      onKeyDown={endOn}
    />
  );
}
