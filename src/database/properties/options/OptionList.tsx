/*
 * Lets the user add, rename, recolour, reorder and remove the options of a property. An option has
 * no id but its name, which is also its key in the list, in a drag and in `optionColors`, so names
 * must not repeat within a property. Changes are written as functions of the latest column or
 * database, not of the one that was drawn. Renaming is the one change that also goes out to blocks
 * that read the property.
 */
import { GripVertical, Plus, X } from "lucide-react";
import { type KeyboardEvent, useId, useState } from "react";
import type { ColorName } from "../../../model/colors.ts";
import type { Column, DatabaseBlock } from "../../../model/records.ts";
import { useDatabaseEditing } from "../../../seams/workspaceContexts.ts";
import { usePageLeaving } from "../../../ui/fields/usePageLeaving.ts";
import { IconButton } from "../../../ui/IconButton.tsx";
import { isImeKey, isPlainKey } from "../../../ui/shortcuts/keyCombos.ts";
import { addOption, optionColor, removeOption, renameOption } from "../../engine/properties/tagOptions.ts";
import { moveById } from "../../engine/rows/moveById.ts";
import { LoadMoreButton } from "../../views/LoadMoreButton.tsx";
import { ColorSwatches } from "../ColorSwatches.tsx";
import { changeProperty, type PropertyHost } from "../propertyHost.ts";
import { OptionNameInput } from "./OptionNameInput.tsx";
import { renameInReader } from "./renameInReaders.ts";
import { useOptionDrag } from "./useOptionDrag.ts";
import "../colorSwatches.css";
import "./optionList.css";

/** A property that held other texts before may have thousands of options. */
const optionPageSize = 100;

interface OptionListProps {
  view: PropertyHost;
  column: Column;
}

/** The options of a property: their names, colours and order. */
export function OptionList({ view, column }: OptionListProps) {
  const { id, options = [] } = column;
  const actions = useDatabaseEditing();
  const labelId = useId();
  // The name of the option whose colours are open, or null. As there is one name, opening another
  // option closes the first.
  const [coloring, setColoring] = useState<string | null>(null);
  // Limits only what is drawn. Of 250 options 100 are shown at first and 150 are left; two presses
  // raise the limit to 300, and `slice` simply stops at the end.
  const [limit, setLimit] = useState(optionPageSize);

  const move = (option: string, target: string, after: boolean) =>
    changeProperty(view, id, (latest) => {
      // `moveById` orders things that have an id, so each name is wrapped for it and unwrapped
      // again below.
      const items = (latest.options ?? []).map((name) => ({ id: name }));
      const moved = moveById(items, option, target, after);
      // Without a move the very same column is handed back, so there is no new object for a change
      // that did not happen.
      return moved ? { ...latest, options: moved.map((item) => item.id) } : latest;
    });
  const { list, drag, start } = useOptionDrag(move);
  const rename = (from: string, to: string) => {
    const databaseId = view.block.id;
    const apply = (latest: DatabaseBlock) => renameOption(latest, id, from, to);
    // Without the editing of the workspace only this database can be changed, and readers
    // elsewhere are not reached.
    if (!actions) return view.change(apply);
    // The options and the blocks that read them are changed within one update, as those blocks
    // know the option by its name and would otherwise keep the old one.
    actions.updateDatabases((databases) => {
      databases.update(databaseId, apply);
      databases.updateReaders?.((block) => renameInReader(block, { databaseId, propertyId: id, from, to }));
    });
  };
  const moveByKey = (event: KeyboardEvent, option: string) => {
    const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
    // Other keys, and arrows held together with a modifier, go on to the browser and the page.
    if (!step || !isPlainKey(event)) return;
    event.preventDefault();
    event.stopPropagation();
    // The neighbour is taken from the whole list, not just from the options drawn. Down puts the
    // option after it and up before it: in A, B, C the down arrow on A aims at B with `after` true
    // and gives B, A, C. At either end there is no neighbour, and nothing moves.
    const target = options[options.indexOf(option) + step];
    if (target !== undefined) move(option, target, step > 0);
  };
  const setColor = (option: string, color: ColorName) => {
    setColoring(null);
    // Spreading absent `optionColors` adds nothing, so the first colour of a property needs no
    // case of its own.
    changeProperty(view, id, (latest) => ({
      ...latest,
      optionColors: { ...latest.optionColors, [option]: color },
    }));
  };

  return (
    <div className="field" role="group" aria-labelledby={labelId}>
      <span className="field-label" id={labelId}>
        Options
      </span>
      <div ref={list} className="option-list">
        {options.slice(0, limit).map((option) => {
          const color = optionColor(column, option);
          // Only the option under the drag gets a side. React leaves out an attribute that is
          // undefined, whereas false would be written as text, hence the `|| undefined` for the
          // dragged option below.
          const side = drag?.over?.option === option ? (drag.over.after ? "after" : "before") : undefined;
          return (
            <div
              key={option}
              data-option={option}
              data-dragged={drag?.option === option || undefined}
              data-drop={side}
            >
              <div className="option-line">
                <IconButton
                  icon={GripVertical}
                  size={14}
                  className="option-grip"
                  label={`Reorder ${option}`}
                  data-tip="Drag to reorder option"
                  onPointerDown={(event) => {
                    // An open row of colours is folded away when a drag begins.
                    setColoring(null);
                    start(event, option);
                  }}
                  onKeyDown={(event) => moveByKey(event, option)}
                />
                <button
                  type="button"
                  className="color-swatch"
                  data-color={color}
                  aria-label="Change color"
                  data-tip="Change color"
                  aria-expanded={coloring === option}
                  onClick={() => setColoring(coloring === option ? null : option)}
                />
                <OptionNameInput
                  option={option}
                  siblings={options}
                  onRename={(name) => rename(option, name)}
                />
                <IconButton
                  icon={X}
                  size={14}
                  label="Remove option"
                  onClick={() => view.change((latest) => removeOption(latest, id, option))}
                />
              </div>
              {coloring === option && (
                <ColorSwatches
                  label="Change color"
                  value={color}
                  onChoose={(next) => setColor(option, next)}
                />
              )}
            </div>
          );
        })}
        <LoadMoreButton
          more={options.length - limit}
          coming={0}
          onPress={() => setLimit(limit + optionPageSize)}
        />
        <NewOption
          column={column}
          onAdd={(name) => changeProperty(view, id, (latest) => addOption(latest, name))}
        />
      </div>
    </div>
  );
}

function NewOption({ column, onAdd }: { column: Column; onAdd(name: string): void }) {
  const [name, setName] = useState("");
  // Runs on Enter, on blur and when the page is left. `addOption` is first tried on the drawn
  // column, and getting the same object back means that nothing was added. Emptying the field
  // afterwards keeps the blur that follows an Enter from offering the same name again.
  const add = () => {
    // A name that is taken stays in the field, to be changed.
    if (addOption(column, name) === column) return;
    onAdd(name);
    setName("");
  };
  usePageLeaving(add);
  return (
    <div className="option-line">
      <Plus size={14} className="option-grip" aria-hidden="true" />
      <input
        type="text"
        dir="auto"
        className="option-name"
        placeholder="Add an option"
        aria-label="Add an option"
        value={name}
        onChange={(event) => setName(event.target.value)}
        onBlur={add}
        onKeyDown={(event) => {
          // An Enter that only confirms the letters of an input method must not add a half-written
          // name.
          if (event.key === "Enter" && !isImeKey(event.nativeEvent)) add();
        }}
      />
    </div>
  );
}
