import {
  type KeyboardEvent,
  useEffect,
  useEffectEvent,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { blocksToPlainText } from "../../model/blocks/plainText.ts";
import type { Page } from "../../model/records.ts";
import { rowWordCount } from "../../model/wordCount.ts";
import { Button } from "../../ui/Button.tsx";
import { Dialog } from "../../ui/dialog/Dialog.tsx";
import { findLockedRows, withoutLockedRows } from "./lockedRows.ts";
import { listPageVersions } from "./pageVersions.ts";
import { sameVersionContent } from "./sameVersion.ts";
import type { PageVersion } from "./storeVersion.ts";
import "./versionHistory.css";

/** A time as lists of versions show it. */
export function formatVersionTime(at: number): string {
  return new Date(at).toLocaleString(undefined, { dateStyle: "medium", timeStyle: "short" });
}

interface ShownVersion extends Pick<PageVersion, "id" | "at"> {
  state: Page;
}

/** The states to choose from, newest first; of those that follow each other with the same content, the newest. */
function versionsToShow(
  versions: readonly PageVersion[],
  page: Page,
  pick: VersionHistoryDialogProps["pick"],
): ShownVersion[] {
  const locked = findLockedRows(page.blocks);
  const shown: ShownVersion[] = [];
  for (const { id, at, page: stored } of versions) {
    const picked = pick ? pick(stored) : stored;
    const state = picked && { ...picked, blocks: withoutLockedRows(picked.blocks, locked) };
    const last = shown.at(-1);
    if (state && !(last && sameVersionContent(last.state, state))) shown.push({ id, at, state });
  }
  return shown;
}

export interface VersionHistoryDialogProps {
  /** The page, or a row shown as one. */
  page: Page;
  scope: string;
  /** Versions may be looked at, but not brought back. */
  readOnly: boolean;
  onRestore(state: Page): void;
  onClose(): void;
  /** For a row: takes it out of a state of the page that holds it; null when that state lacks it. */
  pick?(state: Page): Page | null;
}

/** The earlier versions of a page, with a look at each, and the way back to it. */
export function VersionHistoryDialog(props: VersionHistoryDialogProps) {
  const { page, scope, readOnly, onRestore, onClose, pick } = props;
  /** Undefined while they are being read, null when that failed. */
  const [versions, setVersions] = useState<ShownVersion[] | null>();
  const [selectedId, select] = useState<number>();
  const selected = versions?.find(({ id }) => id === selectedId);

  const show = useEffectEvent((stored: readonly PageVersion[]) => {
    const shown = versionsToShow(stored, page, pick);
    setVersions(shown);
    select(shown[0]?.id);
  });
  useEffect(() => {
    let isCurrent = true;
    listPageVersions(scope, page.id).then(
      (stored) => isCurrent && show(stored),
      () => isCurrent && setVersions(null),
    );
    return () => {
      isCurrent = false;
    };
  }, [scope, page.id]);

  return (
    // Keys pressed here are for the dialog alone.
    <div role="presentation" onKeyDown={(event) => event.stopPropagation()}>
      <Dialog
        kicker="Version history"
        title={page.title || "Untitled"}
        hasOwnTitle={page.title !== ""}
        width={900}
        className="version-history"
        onClose={onClose}
        footer={
          <>
            <Button onClick={onClose}>Close</Button>
            {!readOnly && (
              <Button
                variant="primary"
                disabled={!selected}
                onClick={() => selected && onRestore(selected.state)}
              >
                Restore this version
              </Button>
            )}
          </>
        }
      >
        {versions === null && <p className="form-note">Version history isn't available here.</p>}
        {versions?.length === 0 && (
          <p className="form-note">
            No earlier versions yet. Ruvel keeps one every few minutes while this page changes, on this
            device.
          </p>
        )}
        {versions && selected && (
          <div className="version-columns">
            <VersionList versions={versions} selectedId={selected.id} onSelect={select} />
            <Preview key={selected.id} state={selected.state} />
          </div>
        )}
      </Dialog>
    </div>
  );
}

interface VersionListProps {
  versions: readonly ShownVersion[];
  selectedId: number;
  onSelect(id: number): void;
}

/** One stop for the Tab key; arrows go from version to version. */
function VersionList({ versions, selectedId, onSelect }: VersionListProps) {
  const list = useRef<HTMLDivElement>(null);
  // Before they are seen: then the first arrow key is already theirs.
  useLayoutEffect(() => {
    // The dialog was there before its versions.
    const isWaiting = document.activeElement?.matches('[role="dialog"]');
    if (isWaiting) list.current?.querySelector<HTMLElement>('[aria-selected="true"]')?.focus();
  }, []);
  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const current = versions.findIndex(({ id }) => id === selectedId);
    const ways = { ArrowDown: current + 1, ArrowUp: current - 1, Home: 0, End: versions.length - 1 };
    const next = ways[event.key as keyof typeof ways];
    if (next === undefined) return;
    event.preventDefault();
    const entry = event.currentTarget.children[next];
    if (!(entry instanceof HTMLElement)) return;
    entry.focus();
    entry.click();
  };
  return (
    <div
      ref={list}
      role="listbox"
      aria-label="Versions"
      tabIndex={-1}
      className="version-list"
      onKeyDown={onKeyDown}
    >
      {versions.map(({ id, at, state }) => {
        const count = rowWordCount(state);
        const isSelected = id === selectedId;
        return (
          <button
            key={id}
            type="button"
            role="option"
            aria-selected={isSelected}
            tabIndex={isSelected ? 0 : -1}
            className="version-entry"
            onClick={({ currentTarget }) => {
              currentTarget.scrollIntoView({ block: "nearest", inline: "nearest" });
              onSelect(id);
            }}
          >
            <span>{formatVersionTime(at)}</span>
            <small>{count === 1 ? "1 word" : `${count.toLocaleString()} words`}</small>
          </button>
        );
      })}
    </div>
  );
}

function Preview({ state }: { state: Page }) {
  const titleId = useId();
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: long versions are scrolled with the keyboard, too
    <section className="version-preview" aria-labelledby={titleId} tabIndex={0}>
      <h3 id={titleId} dir="auto" data-empty-title={state.title ? undefined : true}>
        {state.title || "Untitled"}
      </h3>
      {blocksToPlainText(state.blocks).map((line, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the lines of a version never change
        <p key={index} dir="auto">
          {line}
        </p>
      ))}
    </section>
  );
}
