/*
 * Stands in for the phone shell in tests, with maps and lists that a test can read and fill
 * directly. Operations go through `run`, which waits a moment and then either rejects with a
 * queued error or does its work on these stores. Events take another way: `emit` calls the current
 * listeners at once and keeps nothing for later ones.
 */
import type { Unsubscribe } from "./desktopBridge.ts";
import { PhoneFileError, type PhoneNotice, type PhoneShell } from "./phoneShell.ts";

/** A phone shell without a phone: what tests look into and steer it by. */
export interface MemoryPhone extends PhoneShell {
  /** Texts of the app's files by path. */
  stored: Map<string, string>;
  /**
   * By notice id. No clock runs here, so a notice stays after its time until it is cancelled or a
   * test takes it out.
   */
  scheduled: Map<number, PhoneNotice & { at: number }>;
  /** Notifications shown at once, and files offered through the share sheet. */
  shown: PhoneNotice[];
  saved: { name: string; content: Blob }[];
  /** Makes the next call of an operation, such as "rename" or "schedule", reject. */
  fail(op: string, error: Error): void;
  /**
   * "push" reaches `push.onReceived` and "link" reaches `links.onOpen`; the link that starts the
   * app is given to `memoryPhone` instead.
   */
  emit(event: "link" | "tap" | "push" | "pushTap" | "token", value: string): void;
}

type TextListener = (text: string) => void;

export function memoryPhone(platform: "android" | "ios", launchLink?: string): MemoryPhone {
  const stored = new Map<string, string>();
  const scheduled: MemoryPhone["scheduled"] = new Map();
  const shown: PhoneNotice[] = [];
  const saved: MemoryPhone["saved"] = [];
  const failures = new Map<string, Error[]>();
  const listeners = new Map<string, Set<TextListener>>();
  let waitingLink = launchLink ?? null;

  /** Carries an operation out a moment later, as a plugin does, unless it was told to fail. */
  const run = async <Answer>(op: string, work: () => Answer): Promise<Answer> => {
    // Because of this wait the stores are still unchanged when the call returns, and a failure
    // queued right after the call still hits it.
    await Promise.resolve();
    const failure = failures.get(op)?.shift();
    if (failure) throw failure;
    return work();
  };
  const listenTo =
    (event: string) =>
    (listener: TextListener): Unsubscribe => {
      const known = listeners.get(event) ?? new Set();
      // Stores the same set that the returned function deletes from; a copy would leave the
      // listener attached.
      listeners.set(event, known.add(listener));
      return () => known.delete(listener);
    };
  const textOf = (path: string): string => {
    const text = stored.get(path);
    if (text === undefined) throw new PhoneFileError(path);
    return text;
  };

  return {
    platform,
    stored,
    scheduled,
    shown,
    saved,
    fail: (op, error) => void failures.set(op, [...(failures.get(op) ?? []), error]),
    emit: (event, value) => {
      for (const listener of listeners.get(event) ?? []) listener(value);
    },

    files: {
      read: (path) => run("read", () => textOf(path)),
      write: (path, text) => run("write", () => void stored.set(path, text)),
      rename: (from, to) =>
        run("rename", () => {
          // Reads the source first, so a missing one rejects before the target is touched. An
          // existing target is overwritten.
          stored.set(to, textOf(from));
          stored.delete(from);
        }),
      remove: (path) =>
        run("remove", () => {
          // Only for its error: deleting a missing key from a map would pass silently.
          textOf(path);
          stored.delete(path);
        }),
      stat: (path) => run("stat", () => void textOf(path)),
    },

    notifications: {
      requestPermission: () => run("requestPermission", () => true),
      show: (notice) => run("show", () => void shown.push({ ...notice })),
      schedule: (notices) =>
        run("schedule", () => {
          // A notice with a known id replaces the earlier one. The copy keeps later changes by the
          // caller out.
          for (const notice of notices) scheduled.set(notice.id, { ...notice });
        }),
      pending: () => run("pending", () => [...scheduled.keys()]),
      cancel: (ids) =>
        run("cancel", () => {
          for (const id of ids) scheduled.delete(id);
        }),
      exactAllowed: () => run("exactAllowed", () => true),
      onTap: listenTo("tap"),
    },

    push: {
      requestPermission: () => run("push.requestPermission", () => true),
      register: () => run("register", () => {}),
      onToken: listenTo("token"),
      onReceived: listenTo("push"),
      onTap: listenTo("pushTap"),
    },

    links: {
      launch: () =>
        run("launch", () => {
          // Handed out once: a second call gets null, as the shell's contract asks.
          const link = waitingLink;
          waitingLink = null;
          return link;
        }),
      onOpen: listenTo("link"),
    },

    saveFile: (name, content) => run("saveFile", () => void saved.push({ name, content })),
  };
}
