import type { Id } from "../../api/contract/records.ts";
import { newId } from "../../model/ids.ts";
import { type SaveTrail, StoredElsewhere } from "../../store/device/deviceStorage.ts";
import { idleMoment } from "../../store/device/idleMoment.ts";
import { readLocalEntry, removeLocalEntry } from "../../store/device/localEntries.ts";
import { deviceStorage } from "../../store/device/storedValues.ts";
import type { CloudStateFile, SavedKnowledge, SavedSyncState, SyncEngine } from "../../store/syncContract.ts";

/** What became known after a save of the whole state, with the name of that save. */
interface News extends SavedKnowledge {
  after: string;
}

/** Local storage must keep room for the last words of pages. */
const longestNews = 500_000;
const mostNews = 200;
/** The whole state is as large as all notes together, so the rest between two saves grows with their time. */
const restPerSave = 20;
const longestRest = 20_000;

/**
 * Puts the pages of the open workspace into a state that was read: the storage goes on from it, and would otherwise
 * hold all notes twice and compare them word by word. The same version of a page is the same page.
 */
function sharePages(stored: SavedSyncState, open: SavedSyncState): void {
  const pages = new Map(open.pages.map((page) => [page[0], page]));
  for (const page of stored.pages) {
    const [, version, same] = pages.get(page[0]) ?? [];
    if (same && page[2] && version === page[1]) page[2] = same;
  }
}

/**
 * Keeps what a device knows of the cloud copy of its notes. The whole of it is saved now and then; what
 * became known since goes into local storage with every save of the notes. By an older state the next start
 * could not tell words of other devices in the same line from those written here.
 */
export function openCloudState(owner: string, teamId: Id): CloudStateFile {
  const storageKey = `${owner}-cloud`;
  const newsKey = `norvi-cloud-news:${owner}`;
  /** The last save of the whole state, and the engine's revision then. */
  let whole: { save: string; revision: number } | null = null;
  /** By a clock that nobody sets back. */
  let restsUntil = 0;
  /** Of the stored state, so that only what changed in it is written. */
  let trail: SaveTrail = [];
  /** As it was read, until the engine goes on from it. */
  let read: SavedSyncState | null = null;

  /** Whoever writes last is right: only one tab at a time keeps the notes in step. */
  async function write(state: SavedSyncState, save: string): Promise<void> {
    try {
      await deviceStorage().write(storageKey, state, [save, ...trail].slice(0, 2));
    } catch (error) {
      if (!(error instanceof StoredElsewhere)) throw error;
      trail = await deviceStorage().readTrail(storageKey);
      await deviceStorage().write(storageKey, state, [save, ...trail].slice(0, 2));
    }
    trail = [save];
  }

  function readNews(save: string | undefined): SavedKnowledge | undefined {
    try {
      const news = JSON.parse(readLocalEntry(newsKey) ?? "null") as News | null;
      return news && news.after === save ? news : undefined;
    } catch {
      return undefined;
    }
  }

  /** What to put into local storage; null when there is too much of it. */
  function packNews(engine: SyncEngine): string | null {
    if (!whole) return null;
    const { cursor, restored, pages, meta, traces } = engine.exportState(whole.revision);
    if (pages.length > mostNews) return null;
    const news: News = { after: whole.save, cursor, restored, pages, meta, traces };
    const text = JSON.stringify(news);
    return text.length > longestNews ? null : text;
  }

  function keepNews(news: string): void {
    try {
      localStorage.setItem(newsKey, news);
    } catch {
      whole = null;
    }
  }

  const nameWhole = (engine: SyncEngine) => {
    const save = newId("state");
    return { next: { save, revision: engine.revision }, state: { ...engine.exportState(), save } };
  };

  return {
    async read() {
      try {
        const stored = await deviceStorage().read(storageKey);
        const state = stored.value as SavedSyncState | null;
        trail = stored.trail;
        if (!state) return null;
        whole = state.save && state.teamId === teamId ? { save: state.save, revision: 0 } : null;
        read = whole && state;
        return { ...state, later: readNews(state.save) };
      } catch (error) {
        console.error("The state of the cloud copy could not be read; everything is loaded", error);
        return null;
      }
    },

    prepare(engine) {
      if (read) sharePages(read, engine.exportState());
      read = null;
      const news = packNews(engine);
      if (news) return async () => keepNews(news);
      if (performance.now() < restsUntil) return async () => {};
      const { next, state } = nameWhole(engine);
      return async () => {
        // The browser copies all of it in one go: never between two keys.
        await idleMoment();
        const begun = performance.now();
        await write(state, next.save);
        const ended = performance.now();
        restsUntil = ended + Math.min(longestRest, (ended - begun) * restPerSave);
        whole = next;
        removeLocalEntry(newsKey);
      };
    },

    keepNow(engine) {
      const news = packNews(engine);
      if (news) {
        keepNews(news);
        return;
      }
      const { next, state } = nameWhole(engine);
      deviceStorage()
        .writeNow(storageKey, state, [next.save, ...trail].slice(0, 2))
        .then(
          () => {
            whole = next;
            trail = [next.save];
          },
          (error) => console.error("Could not save the sync state while leaving", error),
        );
    },
  };
}
