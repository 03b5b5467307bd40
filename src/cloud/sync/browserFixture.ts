/*
 * Replaces storage, `navigator.locks` and `setTimeout` in the Node.js process. A lock request
 * joins a queue, from which the first one whose name is free is granted; when its callback ends,
 * the queue is searched again. Whatever runs in the process shares this one store and queue.
 */
import { vi } from "vitest";

/*
 * What the tabs of one browser share, for tests in Node.js; `fake-indexeddb/auto` brings the database.
 */

class Entries {
  getItem(key: string): string | null {
    return (this as unknown as Record<string, string>)[key] ?? null;
  }
  setItem(key: string, text: string): void {
    Object.assign(this, { [key]: text });
  }
  removeItem(key: string): void {
    Reflect.deleteProperty(this, key);
  }
}

interface Waiting {
  name: string;
  run(): Promise<unknown>;
}

class Locks {
  readonly #held = new Map<string, () => void>();
  #pending: Waiting[] = [];

  request(name: string, ...rest: [LockOptions, () => unknown] | [() => unknown]): Promise<unknown> {
    const run = rest.at(-1) as () => unknown;
    const { signal, steal } = (rest.length > 1 ? rest[0] : {}) as LockOptions;
    return new Promise((resolve, reject) => {
      const lose = () => reject(new DOMException("", "AbortError"));
      const waiting: Waiting = {
        name,
        run: async () => {
          this.#held.set(name, lose);
          try {
            resolve(await run());
          } catch (error) {
            reject(error);
          }
          // After a steal the old callback still runs to its end; by then the name belongs to the
          // thief, whose entry must stay.
          if (this.#held.get(name) === lose) this.#held.delete(name);
          this.#next();
        },
      };
      signal?.addEventListener("abort", () => {
        this.#pending = this.#pending.filter((other) => other !== waiting);
        lose();
      });
      if (steal) {
        this.#held.get(name)?.();
        this.#held.delete(name);
        this.#pending.unshift(waiting);
      } else this.#pending.push(waiting);
      // Deferred, so that no callback starts inside `request` itself.
      queueMicrotask(() => this.#next());
    });
  }

  #next(): void {
    const free = this.#pending.find(({ name }) => !this.#held.has(name));
    if (!free) return;
    this.#pending = this.#pending.filter((waiting) => waiting !== free);
    void free.run();
    // `run` marks its name as held before its first await, so this search already skips it and
    // grants other names.
    this.#next();
  }

  async query(): Promise<LockManagerSnapshot> {
    const named = (names: Iterable<string>) => Array.from(names, (name) => ({ name }));
    return { held: named(this.#held.keys()), pending: named(this.#pending.map(({ name }) => name)) };
  }
}

/** Gives this process local storage and locks, as a new browser has them, and a clock that runs so much faster. */
export function startBrowser(speed: number): void {
  vi.stubGlobal("localStorage", new Entries());
  vi.stubGlobal("navigator", { locks: new Locks() });
  // Taken before the stub is set, which would otherwise call itself. At speed 10 a delay of 2000
  // takes 200 ms.
  const { setTimeout: wait } = globalThis;
  vi.stubGlobal("setTimeout", (run: () => void, delay = 0) => wait(run, delay / speed));
}
