/*
 * Shows a filter field, a random draw, the recent emoji and the emoji by groups, and reports a
 * pick to its caller. Clicks and keys are handled on surrounding elements: a click is traced to
 * its button by data-emoji, and the arrow keys move the focus over the buttons in the order of the
 * DOM. Every way of picking goes through one function, which stores the emoji as recent before it
 * calls onPick. While the filter holds more than spaces, the finds take the place of the sections
 * and the group buttons.
 */
import {
  Apple,
  Car,
  Clock,
  Flag,
  Hand,
  Heart,
  Leaf,
  Lightbulb,
  Shapes,
  Shuffle,
  Smile,
  Trophy,
} from "lucide-react";
import { type CSSProperties, type KeyboardEvent, type MouseEvent, useEffect, useRef, useState } from "react";
import { Button, type IconComponent } from "../../ui/Button.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import { isImeKey } from "../../ui/shortcuts/keyCombos.ts";
import { type Emoji, findEmoji, useEmojiGroups } from "./emojiList.ts";
import { readRecentIcons, rememberRecentIcon } from "./recentIcons.ts";

/**
 * Both the row count of a grid and the fallback step of the arrow down rest on this number.
 */
const columns = 9;

/**
 * Keyed by the slug of a group; a slug without an entry here gets the Shapes icon.
 */
const groupIcons: Record<string, IconComponent> = {
  smileys_emotion: Smile,
  people_body: Hand,
  animals_nature: Leaf,
  food_drink: Apple,
  travel_places: Car,
  activities: Trophy,
  objects: Lightbulb,
  symbols: Heart,
  flags: Flag,
};

/** The Tab key stops at the first emoji of the first grid; the arrows lead on from there. */
function EmojiGrid({ emojis, isFirst = false }: { emojis: readonly Emoji[]; isFirst?: boolean }) {
  // Handed to the styles as --rows: 20 emoji make Math.ceil(20 / 9) = 3 rows.
  const rows = Math.ceil(emojis.length / columns);
  return (
    <div className="emoji-grid" translate="no" style={{ "--rows": rows } as CSSProperties}>
      {emojis.map(({ emoji, name }, index) => (
        <button
          key={emoji}
          type="button"
          data-emoji={emoji}
          aria-label={name}
          data-tip={name}
          tabIndex={isFirst && index === 0 ? 0 : -1}
        >
          {emoji}
        </button>
      ))}
    </div>
  );
}

/** The emoji in a direction from the one in focus; from the filter the arrow down leads to the first. */
function emojiInDirection(list: HTMLElement, key: string): HTMLElement | undefined {
  // Covers all grids of the list in document order, so the arrows lead from one section into the
  // next.
  const all = [...list.querySelectorAll<HTMLElement>("[data-emoji]")];
  const from = all.indexOf(document.activeElement as HTMLElement);
  // With the focus outside the emoji, indexOf gives -1 and all[-1] is undefined.
  const current = all[from];
  if (!current) return key === "ArrowDown" ? all[0] : undefined;
  const isMirrored = getComputedStyle(list).direction === "rtl";
  // In a right-to-left layout the next emoji lies to the left, so the step is turned round. A step
  // beyond either end gives undefined.
  if (key === "ArrowRight" || key === "ArrowLeft")
    return all[from + ((key === "ArrowRight") === isMirrored ? -1 : 1)];

  // Columns are compared by their place on screen, because a section may end in a short row and
  // counting 9 on from there would land in another column.
  const column = current.getBoundingClientRect().left;
  const isInColumn = (emoji: HTMLElement) => Math.abs(emoji.getBoundingClientRect().left - column) < 4;
  if (key === "ArrowDown") return all.slice(from + 1).find(isInColumn) ?? all[from + columns];
  return key === "ArrowUp" ? all.slice(0, from).findLast(isInColumn) : undefined;
}

interface EmojiTabProps {
  onPick(emoji: string): void;
  /**
   * Must give a number from 0 up to but not including 1, as Math.random does, since it is scaled
   * to an index.
   */
  random?: () => number;
}

export function EmojiTab({ onPick, random = Math.random }: EmojiTabProps) {
  const groups = useEmojiGroups();
  // Read once when the tab appears, so a pick does not reorder the section under the pointer.
  const [recent] = useState(readRecentIcons);
  const [query, setQuery] = useState("");
  const list = useRef<HTMLDivElement>(null);
  const filter = useRef<HTMLInputElement>(null);
  useEffect(() => filter.current?.focus({ preventScroll: true }), []);

  const all = groups.flatMap((group) => group.emojis);
  const isFiltered = query.trim() !== "";
  const found = isFiltered ? findEmoji(groups, query) : [];
  // An emoji that is not in the groups, for instance while they are still loading, is shown all
  // the same, with itself as its name.
  const recentEmojis = recent.map(
    (icon) => all.find(({ emoji }) => emoji === icon) ?? { emoji: icon, name: icon, slug: "" },
  );

  const pick = (emoji: string) => {
    rememberRecentIcon(emoji);
    onPick(emoji);
  };
  const onPress = (event: MouseEvent) => {
    // The click may land beside a button, in a gap or on a heading; then there is no match and
    // nothing is picked.
    const target = event.target instanceof Element ? event.target.closest<HTMLElement>("[data-emoji]") : null;
    if (target?.dataset.emoji) pick(target.dataset.emoji);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const isInFilter = event.target === filter.current;
    const [first] = found;
    if (isInFilter && event.key === "Enter" && first && !isImeKey(event.nativeEvent)) {
      event.preventDefault();
      pick(first.emoji);
      return;
    }
    // In the filter only the arrow down is taken over; the others keep moving the caret in the
    // text.
    if (!list.current || !event.key.startsWith("Arrow") || (isInFilter && event.key !== "ArrowDown")) return;
    event.preventDefault();
    event.stopPropagation();
    // Where there is no neighbour the focus returns to the filter, as with the arrow up from the
    // topmost row.
    (emojiInDirection(list.current, event.key) ?? filter.current)?.focus();
  };
  const scrollToGroup = (slug: string) => {
    const heading = list.current?.querySelector<HTMLElement>(`[data-group="${slug}"]`);
    // The Recent button passes an empty slug, which matches no section, so the list goes to its
    // top, where the recent ones are.
    if (list.current) list.current.scrollTop = heading ? heading.offsetTop - 4 : 0;
  };

  return (
    <div className="emoji-tab" role="presentation" onKeyDown={onKeyDown}>
      <div className="emoji-filter">
        <input
          ref={filter}
          className="text-field"
          data-autofocus=""
          dir={query ? "auto" : undefined}
          placeholder="Filter…"
          aria-label="Filter"
          value={query}
          onChange={(event) => setQuery(event.target.value)}
        />
        <Button
          variant="quiet"
          icon={Shuffle}
          aria-label="Random emoji"
          disabled={all.length === 0}
          onClick={() => {
            // With 100 emoji a draw of 0.25 gives index 25.
            const drawn = all[Math.floor(random() * all.length)];
            if (drawn) pick(drawn.emoji);
          }}
        >
          Random
        </Button>
      </div>
      <div ref={list} className="emoji-list" role="presentation" onClick={onPress}>
        {isFiltered && found.length > 0 && <EmojiGrid emojis={found} isFirst />}
        <div role="status">
          {isFiltered && found.length === 0 && <p className="emoji-none">No results</p>}
        </div>
        {!isFiltered && recentEmojis.length > 0 && (
          <section>
            <h3>Recent</h3>
            <EmojiGrid emojis={recentEmojis} isFirst />
          </section>
        )}
        {!isFiltered &&
          groups.map((group, index) => (
            <section key={group.slug} data-group={group.slug}>
              <h3>{group.name}</h3>
              <EmojiGrid emojis={group.emojis} isFirst={index === 0 && recentEmojis.length === 0} />
            </section>
          ))}
      </div>
      {!isFiltered && (
        <div className="emoji-groups">
          <IconButton icon={Clock} label="Recent" onClick={() => scrollToGroup("")} />
          {groups.map(({ slug, name }) => (
            <IconButton
              key={slug}
              icon={groupIcons[slug] ?? Shapes}
              label={name}
              onClick={() => scrollToGroup(slug)}
            />
          ))}
        </div>
      )}
    </div>
  );
}
