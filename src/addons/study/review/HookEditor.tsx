/*
 * Edits the hook of a card: a text and, where there are palaces, a spot in one of them. The select
 * holds the place as one string, the spot's index and the palace's id with a colon between, which
 * `spotGroups` writes and `readPlace` takes apart. Learning a new card and changing a hook later
 * both end in `finish`, where `readHook` makes the hook that `onDone` gets.
 */
import { type KeyboardEvent, useState } from "react";
import { Button } from "../../../ui/Button.tsx";
import { Select } from "../../../ui/fields/Select.tsx";
import { TextArea } from "../../../ui/fields/TextField.tsx";
import { useLayer } from "../../../ui/layers.ts";
import { readHook } from "../cards/spaceChanges.ts";
import type { CardHook, MemoryPalace } from "../cards/spaceData.ts";

interface HookEditorProps {
  initial?: CardHook | undefined;
  palaces: readonly MemoryPalace[] | undefined;
  /** The person is learning a new card. */
  encoding?: boolean;
  /** `isTestedLater` only while a new card is learned. */
  onDone(hook: CardHook | undefined, isTestedLater: boolean): void;
  onCancel?: () => void;
}

const nowhere = "";

/** Every spot of every palace, each list under the palace's name. */
const spotGroups = (palaces: readonly MemoryPalace[]) =>
  palaces.map(({ id, name, spots }) => ({
    label: name,
    options: spots.map((spot, at) => ({
      value: `${at}:${id}`,
      label: `${at + 1}. ${spot}`,
      isOwnText: true,
    })),
  }));

/**
 * Cuts at the first colon, as the index before it holds none while the id after it may. So `2:a:b`
 * is spot 2 of the palace `a:b`, which the list shows as number 3, since the index counts from
 * zero.
 */
function readPlace(value: string) {
  const end = value.indexOf(":");
  return value === nowhere ? undefined : { palace: value.slice(end + 1), spot: Number(value.slice(0, end)) };
}

export function HookEditor({ initial, palaces = [], encoding = false, onDone, onCancel }: HookEditorProps) {
  const [text, setText] = useState(initial?.text ?? "");
  const groups = spotGroups(palaces);
  // Written just as in `spotGroups`, or the stored place would not be found again. Without a place
  // it reads `undefined:undefined`, which no option has, as they all begin with a number.
  const known = `${initial?.spot}:${initial?.palace}`;
  // A hook may name a palace or spot that is not in the list. The select then starts at "Not in a
  // palace", and saving hands `readHook` no place.
  const isPlaced = groups.some(({ options }) => options.some(({ value }) => value === known));
  const [place, setPlace] = useState(isPlaced ? known : nowhere);
  useLayer(() => onCancel?.(), onCancel !== undefined);
  const finish = (isTestedLater: boolean) => onDone(readHook(text, readPlace(place)), isTestedLater);
  const onKeyDown = (event: KeyboardEvent) => {
    // Enter alone stays a line break in the text.
    if (event.key !== "Enter" || !(event.ctrlKey || event.metaKey)) return;
    event.preventDefault();
    // Held, the keys would go through cards that nobody saw.
    if (!event.repeat) finish(true);
  };
  return (
    <div className="study-hook-editor" onKeyDown={onKeyDown}>
      <TextArea
        autoFocus
        rows={2}
        {...(encoding ? { label: "Make it stick: what's your hook?" } : { "aria-label": "Hook" })}
        placeholder="An image, a story, a rhyme, a place…"
        value={text}
        onChange={(event) => setText(event.target.value)}
      />
      {palaces.length > 0 && (
        <Select
          aria-label="Place"
          value={place}
          options={[{ value: nowhere, label: "Not in a palace" }]}
          groups={groups}
          onChange={setPlace}
        />
      )}
      <footer>
        {encoding ? (
          <>
            <Button variant="quiet" onClick={() => finish(false)}>
              I know it, test me now
            </Button>
            <Button variant="primary" onClick={() => finish(true)}>
              Got it{" "}
              <kbd className="study-key" translate="no">
                Ctrl+Enter
              </kbd>
            </Button>
          </>
        ) : (
          <>
            {onCancel && (
              <Button variant="quiet" onClick={onCancel}>
                Cancel
              </Button>
            )}
            <Button variant="primary" onClick={() => finish(true)}>
              Save hook
            </Button>
          </>
        )}
      </footer>
    </div>
  );
}
