import { desktopFailures } from "../../src/platform/desktopFailures.ts";
import type { Call, FilePlace, PageEnd, PageEvents } from "./wire.ts";

/** The function that the program puts into the page. */
declare global {
  interface Window {
    ruvelCall?: (call: string) => void;
  }
}

type Listener = (...args: never[]) => void;

interface Waiting {
  resolve(value: unknown): void;
  reject(error: Error): void;
  files: Blob[];
  field?: HTMLInputElement;
}

/** As the text of a call, more than this would hold up the page; the program can read it while the page goes on. */
const longestText = 200_000;
const serverKey = "norvi-server-url";

/** The page's end of the line to the program. */
export class Line {
  readonly #call: (call: string) => void;
  readonly #waiting = new Map<number, Waiting>();
  readonly #listeners = new Map<string, Set<Listener>>();
  /** What came before anybody listened. */
  readonly #unheard = new Map<string, unknown[][]>();
  #count = 0;
  readonly closing = new Set<() => Promise<unknown>>();

  constructor(call: (call: string) => void) {
    this.#call = call;
  }

  ask(op: string, args: unknown[]): Promise<unknown> {
    const id = ++this.#count;
    const files: Blob[] = [];
    const place = (_name: string, value: unknown) =>
      value instanceof Blob ? ({ file: files.push(value) - 1 } satisfies FilePlace) : value;
    let text = JSON.stringify({ id, op, args } satisfies Call, place);
    if (text.length > longestText) {
      const whole = files.push(new Blob([text])) - 1;
      text = JSON.stringify({ id, op: "", args: [{ file: whole }] } satisfies Call);
    }
    return new Promise((resolve, reject) => {
      this.#waiting.set(id, { resolve, reject, files });
      this.#call(text);
    });
  }

  /**
   * For calls that need no answer, also in the last moment of a page: they have left it when this returns. `text` is
   * one more argument, for a long one.
   */
  tell(op: string, args: unknown[], text?: string): void {
    const call = JSON.stringify({ id: 0, op, args } satisfies Call);
    this.#call(text === undefined ? call : `${call}\n${text}`);
  }

  on<Event extends keyof PageEvents>(event: Event, callback: (...args: PageEvents[Event]) => void) {
    const listeners = this.#listeners.get(event) ?? new Set();
    const listener = callback as unknown as Listener;
    this.#listeners.set(event, listeners.add(listener));
    const unheard = this.#unheard.get(event) ?? [];
    this.#unheard.delete(event);
    for (const args of unheard) queueMicrotask(() => callback(...(args as PageEvents[Event])));
    return () => void listeners.delete(listener);
  }

  /** What the program calls. */
  readonly end: PageEnd = {
    answer: (id, value, error) => {
      const waiting = this.#waiting.get(id);
      this.#waiting.delete(id);
      if (error !== undefined) waiting?.reject(failure(error));
      else waiting?.resolve(withFiles(value, waiting.field?.files));
    },
    hear: (event, args) => {
      const listeners = this.#listeners.get(event);
      if (listeners?.size) for (const listener of listeners) listener(...(args as never[]));
      else this.#unheard.set(event, [...(this.#unheard.get(event) ?? []), args]);
    },
    takeFile: (call, file) => this.#waiting.get(call)?.files[file],
    fieldFor: (call) => {
      const field = document.createElement("input");
      field.type = "file";
      field.multiple = true;
      const waiting = this.#waiting.get(call);
      if (waiting) waiting.field = field;
      return field;
    },
    server: () => localStorage.getItem(serverKey),
    prepareClosing: async () => {
      await Promise.allSettled(Array.from(this.closing, (prepare) => prepare()));
    },
  };
}

/** A full disk goes by the name that it has in browsers. */
function failure(message: string): Error {
  const error = new Error(message);
  if (message === desktopFailures.fullDisk.message) error.name = "QuotaExceededError";
  return error;
}

function withFiles(value: unknown, files: FileList | null | undefined): unknown {
  if (!files?.length || typeof value !== "object" || value === null) return value;
  if ("file" in value) return files[Number(value.file)];
  for (const [name, part] of Object.entries(value)) Object.assign(value, { [name]: withFiles(part, files) });
  return value;
}

export function setServer({ address, always }: { address: string; always: boolean }): void {
  if (always || !localStorage.getItem(serverKey)) localStorage.setItem(serverKey, address);
}
