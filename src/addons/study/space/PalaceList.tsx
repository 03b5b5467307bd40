/*
 * Lists the memory palaces of a space and lets people add, edit, delete and walk them. One state
 * value says which form is open, so there is at most one at a time: the form for a new palace
 * stands above the list, and the form of an existing one takes the place of its row. Saving and
 * deleting go up through onChange, and the form closes right after.
 */
import { Landmark } from "lucide-react";
import { useState } from "react";
import { Button } from "../../../ui/Button.tsx";
import { withoutPalace, withPalace } from "../cards/spaceChanges.ts";
import type { MemoryPalace, StudySpaceData } from "../cards/spaceData.ts";
import { PalaceForm } from "./PalaceForm.tsx";
import { countedSpots, placedCards } from "./palaceTexts.ts";

interface PalaceListProps {
  data: StudySpaceData;
  readOnly: boolean;
  /**
   * Takes a function rather than finished data, so a change builds on the data it is handed and
   * not on the copy that this render closed over.
   */
  onChange(change: (data: StudySpaceData) => StudySpaceData): void;
  onWalk(palace: MemoryPalace): void;
}

/** The palaces of a space; the form of one stands in its place. */
export function PalaceList({ data, readOnly, onChange, onWalk }: PalaceListProps) {
  /** The id of a palace, or "new". */
  const [edited, setEdited] = useState("");
  // Both are optional in the data; with these defaults a space that lacks them reads as one with
  // no palaces and no hooks.
  const { palaces = [], hooks = {} } = data;
  // Somebody else may have deleted the palace whose form is open.
  const isOpen = !readOnly && (edited === "new" || palaces.some(({ id }) => id === edited));
  const close = () => setEdited("");
  const save = (palace: MemoryPalace) => {
    onChange((now) => withPalace(now, palace));
    close();
  };
  return (
    <section>
      <h3>
        <Landmark size={17} aria-hidden="true" />
        Memory palaces
        {!readOnly && !isOpen && (
          <Button variant="quiet" onClick={() => setEdited("new")}>
            + New palace
          </Button>
        )}
      </h3>
      {isOpen && edited === "new" && <PalaceForm onSave={save} onCancel={close} />}
      {palaces.length === 0 && !isOpen && (
        <p className="study-quiet">
          A route you know by heart, like the rooms of your home. Place a card's hook at a spot along it, then
          walk the route to recall them in order.
        </p>
      )}
      <ul>
        {palaces.map((palace) => {
          const { id, name, spots } = palace;
          // Checking isOpen too means that a switch to read-only hides the form, even though
          // `edited` still holds the id.
          if (isOpen && edited === id) {
            const remove = () => {
              onChange((now) => withoutPalace(now, id));
              close();
            };
            return (
              <li key={id} className="study-palace-open">
                <PalaceForm palace={palace} onSave={save} onDelete={remove} onCancel={close} />
              </li>
            );
          }
          // Counts the hooks that point at this palace, not its spots: of three hooks with two
          // naming this id, it is 2. At 0 there is nothing to walk, and the Walk button is
          // disabled.
          const placed = Object.values(hooks).filter((hook) => hook.palace === id).length;
          return (
            <li key={id}>
              <span dir="auto">{name}</span>
              <small>
                {countedSpots(spots.length)}
                {" · "}
                {placedCards(placed)}
              </small>
              {!readOnly && (
                <Button variant="quiet" onClick={() => setEdited(id)}>
                  Edit
                </Button>
              )}
              <Button data-navigates disabled={placed === 0} onClick={() => onWalk(palace)}>
                Walk
              </Button>
            </li>
          );
        })}
      </ul>
    </section>
  );
}
