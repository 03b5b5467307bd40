/*
 * Leads through a move in two steps within one dialog: a searchable list of places and pages, then
 * a question whether the move shall happen. The dialog doesn't remember the choice: a pick only
 * reports an id, and the second step appears when `toPageId` comes in and names something known.
 * Only the search text is state of its own.
 */
import { CornerDownRight } from "lucide-react";
import { type KeyboardEvent, useDeferredValue, useState } from "react";
import type { PageMap } from "../../model/pageMap.ts";
import { PageIcon } from "../../seams/PageIcon.tsx";
import { Button } from "../../ui/Button.tsx";
import { Dialog } from "../../ui/dialog/Dialog.tsx";
import { TextField } from "../../ui/fields/TextField.tsx";
import { focusableIn } from "../../ui/focus.ts";
import { isImeKey } from "../../ui/shortcuts/keyCombos.ts";
import { shortcutHint } from "../../ui/shortcuts/shortcutText.ts";
import { ancestorPath, type MovePlace, moveTargets } from "./moveTargets.ts";
import "./moveDialog.css";

interface MoveDialogProps {
  /**
   * Chooses the headings and the name that stands in for an empty title; "database" when left out.
   */
  noun?: "database" | "block" | "page";
  /** Pages that may take the thing in. */
  pages: PageMap;
  title: string;
  /** Where the thing is now, or the moved page itself. */
  fromPageId: string;
  /** The chosen page or place; without one the dialog offers them. */
  toPageId?: string;
  /**
   * Offered before the pages, and looked up first when an id is resolved, so a place wins over a
   * page with the same id.
   */
  places?: readonly MovePlace[];
  /**
   * Gets the id of a place or of a page alike.
   */
  onPick(id: string): void;
  onConfirm(): void;
  onClose(): void;
}

const headings = { database: "Move database", block: "Move block", page: "Move page" };
const nameless = { database: "Untitled database", block: "this block", page: "Untitled" };
const headLength = 60;

/** Asks where a page, a block or a database goes, and whether it really shall. */
export function MoveDialog(props: MoveDialogProps) {
  const { noun = "database", pages, title, toPageId, places = [], onClose } = props;
  const name = title || nameless[noun];
  const place = places.find((entry) => entry.id === toPageId);
  // An id found among neither places nor pages gives no target, and the list is shown again. A
  // page without a title still needs a name here, because an empty one would count as no target.
  const target = place?.label ?? (toPageId && pages[toPageId] && (pages[toPageId].title || "Untitled"));
  // Only the heading is cut: 60 characters stay whole, 61 become the first 60 and an ellipsis. The
  // confirmation gets the full name.
  const shortName = name.length > headLength ? `${name.slice(0, headLength)}…` : name;
  return (
    <Dialog
      kicker={target ? undefined : headings[noun]}
      title={target ? headings[noun] : `Move “${shortName}” to…`}
      onClose={onClose}
    >
      {target ? (
        <Confirmation {...props} name={name} target={target} place={place} />
      ) : (
        <Targets {...props} places={places} />
      )}
    </Dialog>
  );
}

/** Arrows lead from the search field into the list, and back. */
function walkList(event: KeyboardEvent<HTMLElement>): void {
  // Keys other than the two arrows give undefined and go on to the field or button untouched.
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  // While a word is composed, the arrows belong to the input method and must not move the focus.
  if (!step || isImeKey(event.nativeEvent)) return;
  event.preventDefault();
  const stops = focusableIn(event.currentTarget);
  // Past either end there is no element at the index, so the focus stays where it is. With a field
  // and three buttons, ArrowUp on the field asks for -1 and ArrowDown on the last button for 4.
  stops[stops.indexOf(event.target as HTMLElement) + step]?.focus();
}

/**
 * The first step. Its arrow handler sits on the element around both field and list, so that keys
 * from either one bubble up to it.
 */
function Targets({ pages, places, fromPageId, onPick }: MoveDialogProps & { places: readonly MovePlace[] }) {
  const [query, setQuery] = useState("");
  // The deferred query lets the field show each letter at once while a long list of matches
  // follows a little later.
  const found = moveTargets(pages, places, { query: useDeferredValue(query), fromPageId });
  const isEmpty = found.places.length + found.pages.length === 0;
  return (
    <div role="presentation" className="move-choice" onKeyDown={walkList}>
      <TextField
        data-autofocus
        value={query}
        placeholder="Search for a page"
        aria-label="Search for a page"
        onChange={(event) => setQuery(event.currentTarget.value)}
        onKeyDown={(event) => {
          // An Enter that accepts a composed word must not pick a target.
          if (event.key !== "Enter" || isImeKey(event.nativeEvent)) return;
          event.preventDefault();
          // The list on the screen may still belong to an earlier query, so Enter searches again
          // with the text as it is now. Places go first, in the order in which they are drawn.
          const now = moveTargets(pages, places, { query, fromPageId });
          const first = now.places[0] ?? now.pages[0];
          if (first) onPick(first.id);
        }}
      />
      <div className="move-targets">
        {found.places.map((place) => (
          <button type="button" key={place.id} onClick={() => onPick(place.id)}>
            <CornerDownRight size={17} className="points-along" />
            <span dir={place.isName ? "auto" : undefined}>{place.label}</span>
          </button>
        ))}
        {found.pages.map((page) => (
          <button type="button" key={page.id} onClick={() => onPick(page.id)}>
            <PageIcon icon={page.icon} size={17} />
            <span dir="auto" translate={page.title ? "no" : undefined}>
              {page.title || "Untitled"}
            </span>
            <small dir="auto" translate="no">
              {ancestorPath(pages, page.id)}
            </small>
          </button>
        ))}
        {isEmpty && <p className="form-note">{`No pages match “${query}”`}</p>}
      </div>
    </div>
  );
}

/**
 * The second step. A note that comes with the place replaces the sentence about undo, and that
 * sentence leaves out the keys when there is no hint for them. Names that people gave are kept
 * from translation, while the label of a place with a fixed wording may be translated.
 */
function Confirmation({
  name,
  target,
  place,
  onConfirm,
  onClose,
}: MoveDialogProps & { name: string; target: string; place?: MovePlace }) {
  const keys = shortcutHint("undo");
  return (
    <>
      <p>
        <span>Are you sure you want to move</span>{" "}
        <strong>
          <q dir="auto" translate="no">
            {name}
          </q>
        </strong>{" "}
        <span>into</span>{" "}
        <strong>
          <q dir="auto" translate={!place || place.isName ? "no" : undefined}>
            {target}
          </q>
        </strong>
        <span>?</span>
      </p>
      <p className="form-note">
        {place?.note ?? (keys ? `You can undo this with ${keys}.` : "You can undo this.")}
      </p>
      <div className="move-buttons">
        <Button onClick={onClose}>Cancel</Button>
        <Button autoFocus variant="primary" onClick={onConfirm}>
          Move
        </Button>
      </div>
    </>
  );
}
