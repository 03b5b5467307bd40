import type { Id } from "../../api/contract/records.ts";
import { decryptJson, encryptJson } from "../../api/sealing.ts";
import { newId } from "../../model/ids.ts";
import { isPlainObject } from "../../model/merge/deepEqual.ts";
import type { SyncDraft } from "../../model/merge/mergeWorkspaces.ts";
import {
  keepLocalEntry,
  readLocalEntry,
  readLocalJson,
  removeLocalEntry,
} from "../../store/device/localEntries.ts";
import { deviceStorage, readStoredValue, writeStoredValue } from "../../store/device/storedValues.ts";
import type { DraftsFile } from "../../store/syncContract.ts";
import { withTrashedPages } from "./olderDrafts.ts";
import { restoreDraft, shortenDraft } from "./shortDrafts.ts";

/** The unsent edits of one tab. `stamp` changes with every save. */
interface TabDrafts {
  /** As JSON text: a browser takes several times as long to store thousands of rows as they are. */
  drafts?: SyncDraft[] | string;
  /** The same, sealed with the notes key. */
  enc?: string;
  /** Whose they are: who signs in here next must neither see nor send them. */
  person?: Id;
  tab?: string;
  stamp?: string;
}

/** One file for a workspace: the tab that saved last, and beside it other tabs that still hold edits. */
interface StoredDrafts extends TabDrafts {
  others?: TabDrafts[];
}

const label = (teamId: Id) => `ruvel/drafts/${teamId}`;

const tabLocks = () => (typeof navigator === "undefined" ? undefined : navigator.locks);

/** Tabs take turns with a file; where the browser has no locks, the last one to write stays. */
function inTurn<Result>(name: string, run: () => Promise<Result>): Promise<Result> {
  const locks = tabLocks();
  return locks ? (locks.request(name, run) as Promise<Result>) : run();
}

const openTabLock = (tab: string) => `norvi-open-${tab}`;

/** Shows the other tabs that this one still answers for its edits, until it ends or the answer is called. */
function showOpen(tab: string): () => void {
  let close = () => {};
  const closed = new Promise<void>((resolve) => {
    close = resolve;
  });
  void tabLocks()?.request(openTabLock(tab), () => closed);
  return close;
}

async function openTabs(): Promise<Set<string | undefined>> {
  const { held = [] } = (await tabLocks()?.query()) ?? {};
  return new Set(held.map((lock) => lock.name));
}

/** Of a large page the server's state takes longest to write, and stays the same from one save to the next. */
const baseTexts = new WeakMap<object, string>();

function draftText(draft: SyncDraft): string {
  const { base, ...rest } = draft;
  if (!base) return JSON.stringify(draft);
  const text = baseTexts.get(base) ?? JSON.stringify(base);
  baseTexts.set(base, text);
  return `{"base":${text},${JSON.stringify(rest).slice(1)}`;
}

const isTextOrList = (drafts: TabDrafts["drafts"]) => typeof drafts === "string" || Array.isArray(drafts);

function tabsIn(file: unknown): TabDrafts[] {
  if (!isPlainObject(file)) return [];
  const { others, ...latest }: StoredDrafts = file;
  return [latest, ...(Array.isArray(others) ? others : [])].filter(
    ({ enc, drafts }) => typeof enc === "string" || (isTextOrList(drafts) && drafts.length > 0),
  );
}

/**
 * What tabs left when they ended. Browsers may drop the last write of a page that ends, but not an entry that it
 * put into local storage.
 */
function lastDrafts(teamId: Id) {
  const entry = `norvi-last-drafts:${teamId}`;
  const list = () => tabsIn(readLocalJson(entry));
  const forget = (isKnown: (one: TabDrafts) => boolean) => {
    const all = list();
    const others = all.filter((one) => !isKnown(one));
    if (others.length === 0) removeLocalEntry(entry);
    else if (others.length < all.length) keepLocalEntry(entry, JSON.stringify({ others }));
  };
  return {
    list,
    forget,
    /** False when there is no room. */
    leave(mine: TabDrafts): boolean {
      // First without the older ones: they must not stay where there is no room for these.
      forget(({ tab }) => tab === mine.tab);
      try {
        localStorage.setItem(entry, JSON.stringify({ others: [...list(), mine] }));
        return true;
      } catch {
        return false;
      }
    },
  };
}

/** The file of a team workspace's unsent edits on this device. */
export function openDrafts(teamId: Id, key: CryptoKey | null, person?: Id): DraftsFile {
  const storageKey = `team_${teamId}-drafts`;
  const tab = newId("tab");
  const close = showOpen(tab);
  /** Saves of other tabs that were replayed here: this tab answers for them now. */
  const taken = new Set<string | undefined>();
  let others: TabDrafts[] = [];
  /** Edits go here while the file itself cannot be read: nothing may be written over it. */
  const spareKey = `${storageKey}-spare`;
  let placeKey = storageKey;
  let hasSpare = false;
  /** Names the last save of any tab: while it is one of this tab, the file need not be read again. */
  const lastSaveKey = `norvi-drafts:${teamId}`;
  let ownSave: string | undefined;
  const last = lastDrafts(teamId);
  /** Names what this tab left, in case that it stays. */
  let ownLast: string | undefined;

  async function readFile(): Promise<TabDrafts[]> {
    const spare = await readStoredValue(spareKey).catch(() => null);
    hasSpare = spare !== null;
    try {
      const file = await readStoredValue(storageKey);
      placeKey = storageKey;
      return [...tabsIn(file), ...tabsIn(spare)];
    } catch (error) {
      console.error("Unsent edits could not be read", error);
      placeKey = spareKey;
      return tabsIn(spare);
    }
  }

  const packReadable = (drafts: SyncDraft[]): TabDrafts => ({
    drafts: drafts.length > 0 ? `[${drafts.map(draftText).join()}]` : "",
    person,
    tab,
    stamp: newId("save"),
  });

  async function pack(drafts: SyncDraft[]): Promise<TabDrafts> {
    if (!key || drafts.length === 0) return packReadable(drafts);
    return { enc: await encryptJson(key, drafts, label(teamId)), person, tab, stamp: newId("save") };
  }

  /** Nothing when the edits cannot be opened now; they then stay where they are. */
  async function unpack({ enc, drafts }: TabDrafts): Promise<SyncDraft[] | null> {
    if (typeof drafts === "string") return JSON.parse(drafts) as SyncDraft[];
    if (enc === undefined) return drafts ?? [];
    if (!key) return null;
    try {
      return (await decryptJson(key, enc, label(teamId))) as SyncDraft[];
    } catch (error) {
      console.error("Unsent edits could not be opened", error);
      return null;
    }
  }

  const keepOthers = (tabs: TabDrafts[]) => {
    others = tabs.filter((one) => one.tab !== tab && !taken.has(one.stamp));
  };

  return {
    read: () =>
      inTurn(storageKey, async () => {
        const [tabs, open, left] = [await readFile(), await openTabs(), last.list()];
        const leftBy = (tab: string | undefined) => left.find((one) => tab && one.tab === tab);
        const found: SyncDraft[] = [];
        for (const one of [...tabs.filter(({ tab }) => !leftBy(tab)), ...left]) {
          if (one.tab && open.has(openTabLock(one.tab))) continue;
          if (one.person && one.person !== person) continue;
          const drafts = await unpack(one);
          if (!drafts) continue;
          taken.add(one.stamp);
          found.push(...withTrashedPages(drafts.map(restoreDraft)));
        }
        // What a tab left holds all of its earlier save.
        for (const { tab, stamp } of tabs) {
          const newer = leftBy(tab);
          if (newer && taken.has(newer.stamp)) taken.add(stamp);
        }
        keepOthers(tabs);
        return found;
      }),

    async write(unsent, leaving = false) {
      const drafts = unsent.map(shortenDraft);
      const isCutOff = deviceStorage().leave !== undefined;
      if (leaving && (drafts.length > 0 || !isCutOff)) {
        // Nothing may be waited for that is not needed: the page can end at any moment.
        const mine = key && drafts.length > 0 ? await pack(drafts) : packReadable(drafts);
        ownLast = mine.stamp;
        // The file may hold newer edits of other tabs by now, and there is no time to look.
        if (isCutOff && last.leave(mine)) return;
        keepLocalEntry(lastSaveKey, mine.stamp ?? "");
        return deviceStorage().writeNow(placeKey, { ...mine, others }, []);
      }
      return inTurn(storageKey, async () => {
        if (!ownSave || readLocalEntry(lastSaveKey) !== ownSave) keepOthers(await readFile());
        const known = ownLast;
        const mine = await pack(drafts);
        await writeStoredValue(placeKey, { ...mine, others });
        last.forget(({ stamp }) => stamp === known || taken.has(stamp));
        ownSave = mine.stamp;
        keepLocalEntry(lastSaveKey, mine.stamp ?? "");
        if (hasSpare && placeKey === storageKey) {
          await writeStoredValue(spareKey, null);
          hasSpare = false;
        }
      });
    },

    close,
    backUp: async (drafts) => writeStoredValue(`${storageKey}-backup`, await pack(drafts)),
  };
}
