import { ChevronDown, ChevronUp, Search, X } from "lucide-react";
import { type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from "react";
import { returnFocus } from "../../ui/focus.ts";
import { IconButton } from "../../ui/IconButton.tsx";
import { useLayer } from "../../ui/layers.ts";
import { markSearchTarget, scrollTo } from "../../ui/searchTarget.ts";
import { isImeKey, isPlainKey } from "../../ui/shortcuts/keyCombos.ts";
import { clearFindHighlights, findPageRanges, highlight, searchedPage } from "./pageRanges.ts";
import "./findInPage.css";

export interface FindInPageProps {
  open: boolean;
  pageId: string;
  query: string;
  /** Raised by every request to find: the field takes the focus again. */
  focusKey: number;
  onQueryChange(query: string): void;
  onClose(): void;
}

export function FindInPage({ open, ...props }: FindInPageProps) {
  return open ? <FindBar {...props} /> : null;
}

const typingPause = 80;
const editingPause = 150;

interface Matches {
  ranges: Range[];
  index: number;
}
const noMatches: Matches = { ranges: [], index: 0 };

/** Brings a match to the middle of the window unless it can be seen. */
function reveal(range: Range): void {
  const element = range.startContainer.parentElement;
  if (!element) return;
  // Browsers neither paint nor measure a place within a field: the whole field lights up instead.
  const isField = element instanceof HTMLTextAreaElement;
  if (isField) markSearchTarget(element);
  const { top, bottom, height } = (isField ? element : range).getBoundingClientRect();
  // Blocks that the browser skips have no height yet.
  if (height > 0 && top >= 90 && bottom <= window.innerHeight - 40) return;
  scrollTo(element, "center");
}

/** Puts the caret behind a match, where the text can be edited. */
function continueAt(range: Range): void {
  const surface = range.startContainer.parentElement?.closest<HTMLElement>(
    'textarea, [contenteditable]:not([contenteditable="false"])',
  );
  surface?.focus({ preventScroll: true });
  if (surface instanceof HTMLTextAreaElement) surface.setSelectionRange(range.endOffset, range.endOffset);
  else if (surface) getSelection()?.collapse(range.endContainer, range.endOffset);
}

/** Finds words on the page and goes on finding them while it is edited. */
function FindBar({ pageId, query, focusKey, onQueryChange, onClose }: Omit<FindInPageProps, "open">) {
  const [{ ranges, index }, setMatches] = useState(noMatches);
  const field = useRef<HTMLInputElement>(null);
  const [opener] = useState(() => document.activeElement);

  const refresh = (keepsPlace: boolean) => {
    const found = findPageRanges(query);
    const place = keepsPlace ? Math.max(0, Math.min(index, found.length - 1)) : 0;
    const current = found[place];
    highlight("all", found);
    highlight("current", current ? [current] : []);
    if (current && !keepsPlace) reveal(current);
    setMatches({ ranges: found, index: place });
  };
  const step = (by: 1 | -1) => {
    const next = (index + by + ranges.length) % ranges.length;
    const range = ranges[next];
    if (!range) return;
    highlight("current", [range]);
    reveal(range);
    setMatches({ ranges, index: next });
  };
  const close = () => {
    const current = ranges[index];
    onClose();
    if (current) continueAt(current);
  };
  useLayer(close);

  const refreshNow = useEffectEvent(refresh);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another page or query means another search
  useEffect(() => {
    const timer = setTimeout(() => refreshNow(false), typingPause);
    return () => clearTimeout(timer);
  }, [pageId, query]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another page has another document
  useEffect(() => {
    // All of it: a row that opens over the page is searched in its stead.
    const root = document.querySelector(".page-area");
    if (!root) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const changes = new MutationObserver(() => {
      clearTimeout(timer);
      timer = setTimeout(() => refreshNow(true), editingPause);
    });
    changes.observe(root, { childList: true, characterData: true, subtree: true });
    return () => {
      clearTimeout(timer);
      changes.disconnect();
    };
  }, [pageId]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each request to find comes back here
  useEffect(() => {
    field.current?.focus();
    field.current?.select();
  }, [pageId, focusKey]);
  useEffect(
    () => () => {
      clearFindHighlights();
      // The bar leaves the screen only after this; by then another page may have taken the opener's place.
      queueMicrotask(() => {
        returnFocus(opener);
        returnFocus(searchedPage()?.parentElement ?? null);
      });
    },
    [opener],
  );

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== "Enter" || !isPlainKey(event) || isImeKey(event.nativeEvent)) return;
    event.preventDefault();
    event.stopPropagation();
    if (ranges.length > 0) step(event.shiftKey ? -1 : 1);
  };
  const count = ranges.length > 0 ? `${index + 1} of ${ranges.length}` : "No match";

  return (
    <search className="find-bar" aria-label="Find in page">
      <Search size={15} aria-hidden="true" />
      <input
        ref={field}
        type="text"
        dir="auto"
        placeholder="Find in this page"
        aria-label="Find text in this page"
        value={query}
        onChange={(event) => onQueryChange(event.target.value)}
        onKeyDown={onKeyDown}
      />
      <span role="status" className="find-count">
        {query.trim() ? count : ""}
      </span>
      <IconButton
        icon={ChevronUp}
        label="Previous match"
        data-tip="Previous match (Shift+Enter)"
        disabled={ranges.length === 0}
        onClick={() => step(-1)}
      />
      <IconButton
        icon={ChevronDown}
        label="Next match"
        data-tip="Next match (Enter)"
        disabled={ranges.length === 0}
        onClick={() => step(1)}
      />
      <IconButton icon={X} label="Close find" data-tip="Close find (Esc)" onClick={close} />
    </search>
  );
}
