import { Check } from "lucide-react";
import { type KeyboardEvent, type ReactNode, useEffect, useId, useRef, useState } from "react";
import { isByFinger } from "../../../ui/isByFinger.ts";
import { isImeKey } from "../../../ui/shortcuts/keyCombos.ts";
import "./searchList.css";

/** Lists may be as long as a database: more entries are drawn when the end of those drawn comes near. */
const drawnAtOnce = 60;

export interface SearchListProps<Item> {
  /** What the list holds, for people who cannot see it. */
  label: string;
  placeholder: string;
  /** The placeholder names something that a person called so. */
  hasOwnPlaceholder?: boolean;
  search: string;
  onSearch(search: string): void;
  /** What was found, in the order to show it in. */
  items: readonly Item[];
  keyOf(item: Item): string;
  draw(item: Item): ReactNode;
  isChosen?(item: Item): boolean;
  onPick(item: Item): void;
  /** Enter does this when there is nothing to pick. */
  onEnter?(): void;
  /** The Tab key leads on from here, with what was searched for picked. */
  onTab?(event: KeyboardEvent): void;
  /** False leaves the first entry unmarked until something is searched for: Enter alone then picks nothing. */
  marksFirst?: boolean;
  /** Several can be chosen: each pick adds or removes one. */
  isMultiple?: boolean;
  /** Stands between the field and what was found. */
  before?: ReactNode;
  after?: ReactNode;
  /** What is shown and said when nothing was found. */
  nothing?: string | false;
}

/**
 * A search field over the entries that it finds. The field keeps the focus: the arrows move along the entries,
 * and Enter picks the marked one, at first the first.
 */
export function SearchList<Item>(props: SearchListProps<Item>) {
  const { label, placeholder, search, items, isMultiple = false, before, after } = props;
  const listId = useId();
  const [mark, setMark] = useState<{ search: string; index: number } | null>(null);
  const [limit, setLimit] = useState(drawnAtOnce);
  const field = useRef<HTMLInputElement>(null);
  const list = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // It may stand in the place of another list, which had the focus.
    if (document.activeElement === document.body && !isByFinger()) field.current?.focus();
  }, []);
  const isMarkKept = mark?.search === search;
  const firstMark = props.marksFirst === false && search.trim() === "" ? -1 : 0;
  const marked = Math.min(isMarkKept ? mark.index : firstMark, items.length - 1);
  const drawn = items.slice(0, Math.max(limit, marked + 1));

  const pick = (item: Item) => {
    props.onPick(item);
    // What is typed next searches for the next one.
    if (document.activeElement === field.current) field.current?.select();
  };
  const moveMark = (step: number) => {
    if (items.length === 0) return;
    const next = marked + step;
    const index = next < 0 ? items.length - 1 : next % items.length;
    setMark({ search, index });
    // After it was drawn: it may be the first one beyond the limit.
    requestAnimationFrame(() => {
      list.current?.children[index]?.scrollIntoView({ block: "nearest" });
    });
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (isImeKey(event.nativeEvent) || event.ctrlKey || event.metaKey || event.altKey) return;
    const { key } = event;
    const item = items[marked];
    if (key === "ArrowDown") moveMark(1);
    else if (key === "ArrowUp") moveMark(-1);
    else if (key === "Enter" && item !== undefined) pick(item);
    else if (key === "Enter") props.onEnter?.();
    else return;
    event.preventDefault();
    event.stopPropagation();
  };

  // Before the menu hears of the key, which would keep it inside.
  const onKeyDownFirst = (event: KeyboardEvent) => {
    if (event.key !== "Tab" || !props.onTab || isImeKey(event.nativeEvent)) return;
    const item = items[marked];
    if (search.trim() !== "" && item === undefined) props.onEnter?.();
    else if (search.trim() !== "" && item !== undefined && !props.isChosen?.(item)) props.onPick(item);
    props.onTab(event);
  };

  return (
    <>
      <input
        ref={field}
        type="text"
        role="combobox"
        aria-expanded={true}
        aria-controls={listId}
        aria-activedescendant={marked >= 0 ? `${listId}-${marked}` : undefined}
        aria-autocomplete="list"
        aria-label={placeholder}
        autoComplete="off"
        translate={props.hasOwnPlaceholder ? "no" : undefined}
        dir="auto"
        className="search-list-field"
        placeholder={placeholder}
        value={search}
        onChange={(event) => props.onSearch(event.target.value)}
        onKeyDownCapture={onKeyDownFirst}
        onKeyDown={onKeyDown}
      />
      <div
        className="search-list-found"
        onScroll={({ currentTarget: { scrollTop, clientHeight, scrollHeight } }) => {
          if (items.length > limit && scrollTop + 2 * clientHeight > scrollHeight)
            setLimit(limit + drawnAtOnce);
        }}
      >
        {before}
        <div
          ref={list}
          id={listId}
          role="listbox"
          aria-label={label}
          aria-multiselectable={isMultiple || undefined}
        >
          {drawn.map((item, index) => {
            const isChosen = props.isChosen?.(item) ?? false;
            return (
              <button
                key={props.keyOf(item)}
                type="button"
                id={`${listId}-${index}`}
                role="option"
                aria-selected={isChosen}
                data-marked={index === marked || undefined}
                tabIndex={-1}
                className="menu-item"
                // The field keeps the focus, and with it the keys.
                onMouseDown={(event) => event.preventDefault()}
                onPointerMove={() => index !== marked && setMark({ search, index })}
                onClick={() => pick(item)}
              >
                {props.draw(item)}
                {isChosen && <Check size={15} className="menu-item-check" aria-hidden="true" />}
              </button>
            );
          })}
        </div>
        {after}
        <div role="status">{props.nothing && <p className="search-list-nothing">{props.nothing}</p>}</div>
      </div>
    </>
  );
}
