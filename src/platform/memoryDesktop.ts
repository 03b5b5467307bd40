/*
 * Stands in for the desktop program in tests, keeping workspaces, pictures and files in maps that
 * its windows share. Most asynchronous operations go through `run`, which records the call and
 * then throws a queued failure or does the work; those that would ask a person take a queued
 * answer or a fixed fallback. A workspace is one whole JSON text with at most one set of changes
 * on top, and trails of save names decide whether a checked save may follow what is stored. After
 * a save, the other windows that loaded the key are told the key, not the contents.
 */
import type {
  CachedFile,
  CallState,
  ChosenFile,
  ChosenImage,
  DesktopBridge,
  Done,
  InstalledAddon,
  McpStatus,
  StoredChanges,
  StoredNotes,
  Unsubscribe,
  UpdateState,
} from "./desktopBridge.ts";
import { goesOnFrom, type LeftWords } from "./leftWords.ts";

/** A desktop shell without a desktop: what tests look into and steer it by. */
export interface MemoryDesktop {
  /** A complete bridge for one more window; all windows share the stores below. */
  window(): DesktopBridge;
  /** JSON texts by key, as they were last stored whole. */
  values: Map<string, string>;
  /** What changed since, by key. */
  changes: Map<string, StoredChanges>;
  /** What the program does in quiet moments: the whole takes up what changed. */
  joinChanges(key: string, join: (whole: unknown, changes: StoredChanges) => unknown): void;
  /** From now on no call of an open window arrives, as after its end. */
  endWindows(): void;
  /** Data URLs by hash. */
  media: Map<string, string>;
  /**
   * Files by id: those a test puts here and those that `cacheFile` adds.
   */
  files: Map<string, { name: string; bytes: ArrayBuffer }>;
  /**
   * Recorded calls in the order they were made, with copies of their arguments. Windows are
   * numbered from 0 in the order they were opened.
   */
  calls: { window: number; op: string; args: unknown[] }[];
  /** The answer to the next call of an operation that asks a person or the system. */
  answer(op: string, value: unknown): void;
  /** Makes the next call of an operation reject, or answer false, with this message. */
  fail(op: string, message: string): void;
  /**
   * Something from outside: "openPage", "openShared", "openTemplate", "notificationClick", "maximized",
   * "call" or "mcpRequest", with what its listeners get.
   */
  emit(event: string, ...args: unknown[]): void;
}

type Listener = (...args: never[]) => void;

const mediaRef = /norvi-media:([0-9a-f]{64})/g;
const hashForm = /^[0-9a-f]{64}$/;
const keyForm = /^[A-Za-z0-9_-]{1,200}$/;
const notHere = "This file is not on this device.";

/** Listeners of one event; what comes before anybody listens goes to the first one. */
function createEvent() {
  const listeners = new Set<Listener>();
  let waiting: unknown[][] = [];
  // Delivery waits for a microtask, so a listener never runs inside `on` or `emit` itself.
  const call = (listener: Listener, args: unknown[]) =>
    queueMicrotask(() => {
      // Checked at delivery: a listener that stopped after the event was sent, but before its
      // turn, hears nothing. Each gets its own clone, so one cannot change what the next one sees.
      if (listeners.has(listener)) listener(...(structuredClone(args) as never[]));
    });
  return {
    on(listener: Listener): Unsubscribe {
      listeners.add(listener);
      for (const args of waiting) call(listener, args);
      waiting = [];
      return () => listeners.delete(listener);
    },
    emit(args: unknown[]) {
      if (listeners.size === 0) waiting.push(args);
      for (const listener of listeners) call(listener, args);
    },
  };
}

/**
 * Hashes the text as it stands, not the picture that a data URL encodes. Each byte becomes two
 * digits, 10 for example "0a"; without the padding the result could be shorter than the 64 digits
 * of a hash.
 */
async function sha256(text: string): Promise<string> {
  const bytes = new Uint8Array(await crypto.subtle.digest("SHA-256", new TextEncoder().encode(text)));
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
}

/** A desktop shell whose disk is a few maps, for tests of everything that talks to one. */
export function memoryDesktop(): MemoryDesktop {
  const values = new Map<string, string>();
  const changes = new Map<string, StoredChanges>();
  // Names of saves by key, the newest first. Entry 0 names the stored state including its changes,
  // which may be newer than the whole text in `values`.
  const trails = new Map<string, readonly string[]>();
  const media = new Map<string, string>();
  const files: MemoryDesktop["files"] = new Map();
  // File ids by hash plus extension, so that caching the same content again finds its old id.
  const cachedNames = new Map<string, string>();
  const calls: MemoryDesktop["calls"] = [];
  const answers = new Map<string, unknown[]>();
  const failures = new Map<string, string[]>();
  const events = new Map<string, ReturnType<typeof createEvent>>();
  const addons: Record<string, InstalledAddon> = {};
  // Keys that were deleted and neither loaded nor saved through `saveWorkspace` since. While a key
  // is here, `leaveWords` and `saveWorkspaceNow` answer false, so a closing window cannot bring
  // the workspace back.
  const deletedKeys = new Set<string>();
  const left = new Map<string, LeftWords[]>();
  // Windows with a lower number have ended. With windows 0 and 1 open, `endWindows` sets this to
  // 2; the next window gets number 2 and works on the same stores.
  let endedWindows = 0;
  /** For each window, the keys it has loaded and how it hears of their changes. */
  const windows: { loaded: Set<string>; changed: ReturnType<typeof createEvent> }[] = [];
  let mcp: McpStatus = {
    enabled: false,
    running: false,
    token: "token-1",
    command: "/usr/bin/node",
    bridge: "/ruvel/bridge.mjs",
    url: "http://127.0.0.1:20001/mcp",
  };

  // Creates an event on first use, whether somebody emits or listens first. Both sides must get
  // the same object, or what was sent early would not reach the first listener.
  const eventNamed = (name: string) => {
    const event = events.get(name) ?? createEvent();
    events.set(name, event);
    return event;
  };
  const listenTo = (name: string) => (listener: Listener) => eventNamed(name).on(listener);
  const takeFailure = (op: string) => failures.get(op)?.shift();
  // Goes by the length of the queue, not by the value, so a queued null or false still counts as
  // an answer.
  const takeAnswer = <Answer>(op: string, otherwise: Answer) =>
    (answers.get(op)?.length ? answers.get(op)?.shift() : otherwise) as Answer;
  // Puts data URLs in place of the references. A reference without a stored picture stays as it
  // is.
  const inline = (text: string) => text.replace(mediaRef, (ref, hash: string) => media.get(hash) ?? ref);

  /** What was there before the first save gets a name, too. */
  function trailOf(key: string): readonly string[] {
    // The name is made once and kept; a fresh one at each call would never match the trail that a
    // window sends back. This covers texts that a test puts straight into `values`.
    if (values.has(key) && !trails.has(key)) trails.set(key, [`save_${crypto.randomUUID()}`]);
    return trails.get(key) ?? [];
  }

  const wordsOf = (key: string) => left.get(key) ?? [];
  // With "a" stored and "w" left by a closing window, the trail ["s", "w", "a"] goes on: "a" is
  // found at 2, and only "w" lies between. ["s", "b", "a"] does not when "b" is unknown here,
  // since that trail passes through a save this store never took.
  const goesOn = (key: string, trail: readonly string[]) =>
    goesOnFrom(trail, trailOf(key)[0], (save) => wordsOf(key).some((words) => words.save === save));
  // Words named in an accepted trail are already part of that save. If they stayed, a later load
  // would hand them out to be joined again.
  const forgetWords = (key: string, trail: readonly string[]) =>
    left.set(
      key,
      wordsOf(key).filter(({ save }) => !trail.includes(save)),
    );

  function load(key: string, known: readonly string[]): StoredNotes {
    const [trail, since, text] = [trailOf(key), changes.get(key), values.get(key)];
    const words = wordsOf(key).map(({ save, text }) => ({ save, text: inline(text) }));
    // A null `whole` says that nothing is stored; words may have been left all the same.
    if (text === undefined) return { trail, whole: null, left: words };
    const patched = { ...(since && { changes: { ...since, patch: inline(since.patch) } }), left: words };
    // Compares the name of the whole text: the base of the changes if there are any, else the
    // latest save. A window that has this text already gets only the changes and words, with
    // `whole` absent instead of null.
    if (known.includes(since?.whole ?? trail[0] ?? "")) return { trail, ...patched };
    try {
      // A data URL holds no character that JSON would escape.
      return { trail, whole: JSON.parse(inline(text)), ...patched };
    } catch {
      throw new Error("Your notes on this computer could not be read. They have not been changed.");
    }
  }

  function checkKey(key: string): void {
    if (!keyForm.test(key)) throw new Error("That is not the key of a workspace.");
  }

  // Replaces the whole text, or deletes it when `data` is null. It does not compare trails; a
  // caller that needs this calls `goesOn` first.
  function store(from: number, key: string, data: unknown, trail: readonly string[] = []): void {
    checkKey(key);
    // Changes fit only the whole they were made on. Left in place, they would be handed out with
    // the new text.
    changes.delete(key);
    trails.set(key, data === null ? [] : trail);
    if (data === null) left.delete(key);
    else forgetWords(key, trail);
    if (data === null) {
      values.delete(key);
      deletedKeys.add(key);
    } else {
      values.set(key, JSON.stringify(data));
    }
    tellOthers(from, key);
  }

  function tellOthers(from: number, key: string): void {
    // The sender knows its own change, and a window that never loaded the key has nothing to
    // refresh. The event is the window's own and waits until that window listens.
    for (const [index, { loaded, changed }] of windows.entries())
      if (index !== from && loaded.has(key)) changed.emit([key]);
  }

  const findFile = (id: string) => files.get(id) ?? files.get(cachedNames.get(id) ?? "");
  const touchFile = (id: string): Done => (findFile(id) ? { ok: true } : { ok: false, error: notHere });

  function openWindow(): DesktopBridge {
    // Equals the index in `windows`, by which `tellOthers` recognizes the sender, so it must be
    // read before the push.
    const number = windows.length;
    const loaded = new Set<string>();
    const changed = createEvent();
    windows.push({ loaded, changed });

    const note = (op: string, args: unknown[]) =>
      calls.push({ window: number, op, args: structuredClone(args) });
    /** Records a call and carries it out, unless it was told to fail. */
    const run = async <Answer>(op: string, args: unknown[], work: () => Answer | Promise<Answer>) => {
      // This promise never settles, so the caller gets neither a result nor an error, and the call
      // is not recorded.
      if (number < endedWindows) return new Promise<Answer>(() => {});
      note(op, args);
      const failure = takeFailure(op);
      // Thrown before the work starts: the stores stay unchanged, and a queued answer remains for
      // the next call.
      if (failure !== undefined) throw new Error(failure);
      // The work starts in the same turn as the call, so a synchronous save is done before the
      // caller goes on. The clone keeps callers from altering shared objects such as `addons`
      // through a result.
      return structuredClone(await work());
    };
    const ask = <Answer>(op: string, args: unknown[], otherwise: Answer) =>
      run(op, args, () => takeAnswer(op, otherwise));
    const tell = (op: string, ...args: unknown[]) => void note(op, args);

    return {
      localOrigin: false,

      loadWorkspace: (key, known = []) =>
        run("loadWorkspace", [key], () => {
          // Comes before the reading, so the window hears of later changes even if this load fails
          // on an unreadable text.
          loaded.add(key);
          deletedKeys.delete(key);
          return load(key, known);
        }),
      // If "w1" and then "w2" were left on top of "a", this gives ["w2", "w1", "a"]. With the name
      // of a new save put in front, it is a trail that `goesOn` accepts.
      trailOf: (key) =>
        run("trailOf", [key], () => [
          ...wordsOf(key)
            .map(({ save }) => save)
            .reverse(),
          ...trailOf(key),
        ]),
      saveWorkspace: (key, data, trail) =>
        run("saveWorkspace", [key, data, trail], () => {
          // False means that nothing was stored because the trail does not go on from the stored
          // state. A save without a trail skips this check.
          if (trail && !goesOn(key, trail)) return false;
          if (data !== null) deletedKeys.delete(key);
          store(number, key, data, trail);
          return true;
        }),
      saveChanges: (key, since, trail) =>
        run("saveChanges", [key, since, trail], () => {
          checkKey(key);
          const [latest] = trailOf(key);
          const whole = changes.get(key)?.whole ?? latest;
          // The base stays while the names move on. After whole "a" and changes saved as "b", the
          // next changes must still name "a" as their whole, while their trail, such as ["c", "b",
          // "a"], goes on from "b". A key without any save takes no changes.
          if (!latest || !goesOn(key, trail) || whole !== since.whole) return false;
          // Replaces the earlier changes instead of adding to them, so `since` must hold
          // everything that changed since the whole.
          changes.set(key, since);
          trails.set(key, trail);
          forgetWords(key, trail);
          tellOthers(number, key);
          return true;
        }),
      // Answers directly instead of through a promise, and a queued failure becomes false instead
      // of a rejection. The words are kept beside the stored notes, which stay untouched until a
      // save joins them.
      leaveWords(key, words) {
        note("leaveWords", [key, words]);
        if (takeFailure("leaveWords") !== undefined || deletedKeys.has(key)) return false;
        left.set(key, [...wordsOf(key), structuredClone(words)]);
        tellOthers(number, key);
        return true;
      },
      saveWorkspaceNow(key, data, trail) {
        note("saveWorkspaceNow", [key, data, trail]);
        if (takeFailure("saveWorkspaceNow") !== undefined || deletedKeys.has(key)) return false;
        // No trail is compared here: this save replaces the stored state even when it does not go
        // on from it.
        store(number, key, data, trail);
        return true;
      },
      onClosing: (callback) => listenTo("closing")(callback),
      onWorkspaceChanged: (callback) => changed.on(callback as Listener),
      hasMedia: (hash) => run("hasMedia", [hash], () => media.has(hash)),
      putMedia: (hash, dataUrl) =>
        run("putMedia", [hash, dataUrl], async () => {
          if ((await sha256(dataUrl)) !== hash) throw new Error("That picture does not fit its name.");
          media.set(hash, dataUrl);
        }),
      revealWorkspace: (userId) => run("revealWorkspace", [userId], () => {}),

      chooseFile: (kind) => ask<ChosenFile>("chooseFile", [kind], { canceled: true }),
      readFile: (id) =>
        run("readFile", [id], () => {
          const file = findFile(id);
          if (!file) throw new Error(notHere);
          return file.bytes;
        }),
      openFile: (id) => run("openFile", [id], () => touchFile(id)),
      revealFile: (id) => run("revealFile", [id], () => touchFile(id)),
      cacheFile: (hash, name, bytes) =>
        run<CachedFile>("cacheFile", [hash, name, bytes], () => {
          if (!hashForm.test(hash)) return { ok: false, error: "That file does not fit its name." };
          // "Report.PDF" gives the hash plus ".pdf", and "a.tar.gz" the hash plus ".gz". A name
          // without a fitting ending leaves the hash alone.
          const cachedName = hash + (/\.[a-z0-9]{1,10}$/i.exec(name)?.[0].toLowerCase() ?? "");
          const fileId = cachedNames.get(cachedName) ?? `file_${crypto.randomUUID().replaceAll("-", "")}`;
          cachedNames.set(cachedName, fileId);
          files.set(fileId, { name, bytes });
          return { ok: true, fileId };
        }),
      chooseImage: () => ask<ChosenImage>("chooseImage", [], { canceled: true }),
      fetchImage: (url) => ask("fetchImage", [url], { error: "There is no network here." }),

      window: {
        open: (pageId, ws) => tell("window.open", pageId, ws),
        close: () => tell("window.close"),
        minimize: () => tell("window.minimize"),
        toggleMaximize: () => tell("window.toggleMaximize"),
        onMaximized: (callback) => {
          const stop = listenTo("maximized")(callback as Listener);
          // Tells each new listener a starting state, a microtask later so that the caller already
          // holds `stop`.
          queueMicrotask(() => callback(false));
          return stop;
        },
        refocus: () => tell("window.refocus"),
      },
      setZoom: (scale) => tell("setZoom", scale),
      captureWindow: () => ask<string | null>("captureWindow", [], null),

      notify: (notice) => ask("notify", [notice], true),
      onNotificationClick: (callback) => listenTo("notificationClick")(callback as Listener),

      // Opens nothing; it only tells whether the scheme is one of the four, in upper or lower
      // case. A "file:" address answers false.
      openExternal: (address) =>
        run("openExternal", [address], () => ({ ok: /^(https?|mailto|tel):/i.test(address) })),
      onOpenPage: (callback) => listenTo("openPage")(callback as Listener),
      onOpenShared: (callback) => listenTo("openShared")(callback as Listener),
      onOpenTemplate: (callback) => listenTo("openTemplate")(callback as Listener),
      googleSignIn: (address) => ask("googleSignIn", [address], { error: "cancelled" }),
      googleSignInCancel: () => tell("googleSignInCancel"),

      checkForUpdates: () => ask<UpdateState>("checkForUpdates", [], "latest"),

      addons: {
        list: () => run("addons.list", [], () => addons),
        install: (server, id) =>
          run<Done>("addons.install", [server, id], () => {
            const addon = takeAnswer<InstalledAddon | null>("addons.install", null);
            if (!addon) return { ok: false, error: "That add-on is not in the catalog." };
            // Installing again keeps the person's switch: an add-on that was off stays off, and a
            // new one starts switched on.
            addons[id] = { ...addon, enabled: addons[id]?.enabled ?? true };
            return { ok: true };
          }),
        uninstall: (id) =>
          run("addons.uninstall", [id], () => {
            delete addons[id];
          }),
        setEnabled: (id, enabled) =>
          run("addons.setEnabled", [id, enabled], () => {
            if (addons[id]) addons[id].enabled = enabled;
          }),
      },

      mcp: {
        status: () => run("mcp.status", [], () => mcp),
        setEnabled: (enabled) =>
          run("mcp.setEnabled", [enabled], () => {
            mcp = { ...mcp, enabled, running: enabled };
            return mcp;
          }),
        newToken: () =>
          run("mcp.newToken", [], () => {
            mcp = { ...mcp, token: `token-${crypto.randomUUID()}` };
            return mcp;
          }),
        onRequest: (callback) => listenTo("mcpRequest")(callback as Listener),
        respond: (requestId, text) => tell("mcp.respond", requestId, text),
        setReady: (ready) => tell("mcp.setReady", ready),
      },

      meetings: {
        watch: (on) => tell("meetings.watch", on),
        onState: (callback: (state: CallState) => void) => listenTo("call")(callback as Listener),
      },

      // Answers at once and leaves no entry in `calls`.
      installLanguage: () => takeAnswer("installLanguage", "en"),
      reportLanguage: (language) => tell("reportLanguage", language),
      arabicSpell: {
        check: (words) => ask<string[]>("arabicSpell.check", [words], []),
        menu: (word, x, y) => ask("arabicSpell.menu", [word, x, y], null),
      },

      exportWorkspace: (workspace) => ask("exportWorkspace", [workspace], { canceled: false }),
      importWorkspace: () => ask("importWorkspace", [], { canceled: true }),
    };
  }

  // Appends, so several answers or failures for one operation are used up in order, one per call.
  const queue = <Item>(lists: Map<string, Item[]>, op: string, item: Item) =>
    void lists.set(op, [...(lists.get(op) ?? []), item]);
  return {
    window: openWindow,
    values,
    changes,
    joinChanges(key, join) {
      const since = changes.get(key);
      if (!since) return;
      // Trails stay as they are: once the changes are gone, `load` takes the latest save as the
      // name of the whole, and that is what the joined text now holds.
      values.set(key, JSON.stringify(join(JSON.parse(values.get(key) ?? "null"), since)));
      changes.delete(key);
    },
    endWindows() {
      endedWindows = windows.length;
    },
    media,
    files,
    calls,
    answer: (op, value) => queue(answers, op, value),
    fail: (op, message) => queue(failures, op, message),
    emit: (event, ...args) => eventNamed(event).emit(args),
  };
}
