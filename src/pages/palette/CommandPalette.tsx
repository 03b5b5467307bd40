import { Search, X } from "lucide-react";
import { type KeyboardEvent, type ReactNode, useEffect, useId, useRef, useState } from "react";
import { localize } from "../../i18n/localize.ts";
import type { PageMap } from "../../model/pageMap.ts";
import type { Workspace } from "../../model/records.ts";
import { PageIcon } from "../../seams/PageIcon.tsx";
import { Dialog } from "../../ui/dialog/Dialog.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import { isImeKey } from "../../ui/shortcuts/keyCombos.ts";
import {
  beginSearch,
  foundPages,
  isSearchDone,
  type PageSearch,
  pageSearchEntries,
  searchedPages,
  searchOn,
} from "./pageSearch.ts";
import { findActions, listActions, type PaletteActions } from "./quickActions.tsx";
import "./commandPalette.css";

export interface CommandPaletteProps extends PaletteActions {
  open: boolean;
  workspace: Workspace;
  onClose(): void;
  /** A hit inside a page names its block and the words to find there. */
  onSelectPage(pageId: string, target: { blockId?: string; query?: string }): void;
}

/** One field to jump to pages and run commands. */
export function CommandPalette({ open, ...props }: CommandPaletteProps) {
  return open ? <OpenPalette {...props} /> : null;
}

interface PaletteItem {
  key: string;
  group: string;
  icon: ReactNode;
  title: string;
  subtitle: string;
  trailing?: string;
  /** Which of the texts the person wrote. */
  own?: { title: boolean; subtitle: boolean };
  run(): void;
}

/** Reads the texts of pages ahead, a little at a time, so that the first search need not wait for them. */
function useReadAhead(pages: PageMap): void {
  useEffect(() => {
    const waiting = Object.values(pages);
    let timer: ReturnType<typeof setTimeout>;
    const readSome = () => {
      const end = performance.now() + 6;
      while (waiting.length > 0 && performance.now() < end) {
        const page = waiting.pop();
        if (page && !page.template) pageSearchEntries(page, pages);
      }
      if (waiting.length > 0) timer = setTimeout(readSome, 10);
    };
    timer = setTimeout(readSome, 50);
    return () => clearTimeout(timer);
  }, [pages]);
}

/** How long the field may be without an answer to a key. */
const searchSlice = 12;

function searchForAMoment(search: PageSearch): PageSearch {
  const end = performance.now() + searchSlice;
  return searchOn(search, () => performance.now() < end);
}

/** Finds pages a little at a time: in years of notes a rare word takes seconds, in which people type on. */
function usePageSearch(workspace: Workspace, query: string): PageSearch {
  const [found, setFound] = useState(() => ({ workspace, search: beginSearch(workspace, query) }));
  let { search } = found;
  if (found.workspace !== workspace || search.query !== query) {
    search = searchForAMoment(beginSearch(workspace, query, search));
    setFound({ workspace, search });
  }
  useEffect(() => {
    if (isSearchDone(search)) return undefined;
    const timer = setTimeout(() => setFound({ workspace, search: searchForAMoment(search) }));
    return () => clearTimeout(timer);
  }, [workspace, search]);
  return search;
}

function pageItems(search: PageSearch, onSelectPage: CommandPaletteProps["onSelectPage"]): PaletteItem[] {
  const typed = search.query.trim();
  return foundPages(search).map(({ page, blockId, subtitle }) => ({
    key: `page-${page.id}`,
    group: typed ? "Search results" : "Recently opened",
    icon: <PageIcon icon={page.icon} size={17} />,
    title: page.title || "Untitled",
    subtitle: subtitle || "Page",
    trailing: "Open",
    own: { title: page.title !== "", subtitle: subtitle !== "" },
    run: () => onSelectPage(page.id, blockId ? { blockId, query: typed } : {}),
  }));
}

function OpenPalette(props: Omit<CommandPaletteProps, "open">) {
  const { workspace, onClose, onSelectPage } = props;
  const [query, setQuery] = useState("");
  const [active, setActive] = useState(0);
  const listId = useId();
  const list = useRef<HTMLDivElement>(null);
  useReadAhead(searchedPages(workspace));

  const search = usePageSearch(workspace, query);
  const actions: PaletteItem[] = findActions(
    listActions(props, workspace.settings.theme),
    query,
    localize,
  ).map((action) => ({ ...action, group: "Quick actions" }));
  const items = [...actions, ...pageItems(search, onSelectPage)];
  const current = Math.min(active, items.length - 1);

  const activate = (index: number) => {
    setActive(index);
    list.current?.querySelectorAll('[role="option"]')[index]?.scrollIntoView({ block: "nearest" });
  };
  const run = (item: PaletteItem | undefined) => {
    if (!item) return;
    item.run();
    onClose();
  };
  /** Where nothing was found yet, whoever presses Enter waits for the first page. */
  const runActive = () => run(items[current] ?? pageItems(searchOn(search), onSelectPage)[0]);
  const onKeyDown = (event: KeyboardEvent) => {
    if (isImeKey(event.nativeEvent)) return;
    const moves: Record<string, () => void> = {
      ArrowDown: () => activate((current + 1) % items.length),
      ArrowUp: () => activate((current - 1 + items.length) % items.length),
      Home: () => activate(0),
      End: () => activate(items.length - 1),
    };
    const move = moves[event.key];
    if (!move && event.key !== "Enter") return;
    event.preventDefault();
    if (event.key === "Enter") runActive();
    else if (items.length > 0) move?.();
  };

  return (
    <Dialog bare title="Search and commands" className="command-palette" width={640} onClose={onClose}>
      <div className="palette-field">
        <Search size={18} aria-hidden="true" />
        <input
          type="text"
          role="combobox"
          aria-expanded="true"
          aria-controls={listId}
          aria-activedescendant={items.length > 0 ? `${listId}-${current}` : undefined}
          aria-autocomplete="list"
          aria-label="Search pages and their contents, or run a command…"
          dir="auto"
          data-autofocus
          placeholder="Search pages and their contents, or run a command…"
          value={query}
          onChange={(event) => {
            setQuery(event.target.value);
            activate(0);
          }}
          onKeyDown={onKeyDown}
        />
        <kbd translate="no">ESC</kbd>
        <IconButton icon={X} label="Close" onClick={onClose} />
      </div>
      <div ref={list} id={listId} role="listbox" aria-label="Results" className="palette-list">
        {items.map((item, index) => (
          <div key={item.key} role="presentation">
            {item.group !== items[index - 1]?.group && <p className="palette-group">{item.group}</p>}
            <PaletteLine
              id={`${listId}-${index}`}
              item={item}
              isActive={index === current}
              onPoint={() => setActive(index)}
              onRun={() => run(item)}
            />
          </div>
        ))}
      </div>
      <div role="status">
        {items.length === 0 && isSearchDone(search) && (
          <p className="palette-nothing">{`Nothing matches “${query}”`}</p>
        )}
      </div>
      <footer className="palette-foot">
        <kbd translate="no">↵</kbd>
        <span>open</span>
        <kbd translate="no">↑</kbd>
        <kbd translate="no">↓</kbd>
        <span>navigate</span>
      </footer>
    </Dialog>
  );
}

interface PaletteLineProps {
  id: string;
  item: PaletteItem;
  isActive: boolean;
  onPoint(): void;
  onRun(): void;
}

function PaletteLine({ id, item, isActive, onPoint, onRun }: PaletteLineProps) {
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the field above takes the keys
    // biome-ignore lint/a11y/useFocusableInteractive: the focus stays in the field
    <div
      id={id}
      role="option"
      aria-selected={isActive}
      className="palette-line"
      onPointerMove={isActive ? undefined : onPoint}
      onClick={onRun}
    >
      <span className="palette-icon">{item.icon}</span>
      <span className="palette-title" dir={item.own?.title ? "auto" : undefined}>
        {item.title}
      </span>
      <span className="palette-subtitle" dir={item.own?.subtitle ? "auto" : undefined}>
        {item.subtitle}
      </span>
      {item.trailing && (
        <span className={item.own ? "palette-trailing" : "palette-trailing palette-keys"}>
          {item.trailing}
        </span>
      )}
    </div>
  );
}
