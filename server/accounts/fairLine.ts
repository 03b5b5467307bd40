import { ApiError } from "../frame/apiError.ts";

/** Who waits: a client address, and the person behind it as far as one is known there. */
export interface Asker {
  address: string;
  person: string;
  /** Whether nobody waits for the work any more. */
  isGone?: () => boolean;
}

/** Connections end after a minute of silence: whoever came later would wait in vain. */
const longestLine = 100;

/**
 * Lets a few pieces of work run at a time. Whoever waits comes next in turns: first between client
 * addresses, then between the people behind one, so that nobody waits for all that somebody else has sent.
 */
export class FairLine {
  #freePlaces: number;
  /** By address, then by person; what came first stands first. */
  readonly #waiting = new Map<string, Map<string, (() => void)[]>>();

  constructor(places: number) {
    this.#freePlaces = places;
  }

  async run<Result>(asker: Asker, work: () => Promise<Result>): Promise<Result> {
    if (this.#freePlaces > 0) this.#freePlaces--;
    else await new Promise<void>((begin) => this.#wait(asker, begin));
    try {
      if (asker.isGone?.()) throw new ApiError("slow_down");
      return await work();
    } finally {
      // Whoever comes next takes this place over.
      const begin = this.#takeNext();
      if (begin) begin();
      else this.#freePlaces++;
    }
  }

  #wait({ address, person }: Asker, begin: () => void): void {
    const people = this.#waiting.get(address) ?? new Map<string, (() => void)[]>();
    this.#waiting.set(address, people);
    const line = people.get(person);
    if (line && line.length >= longestLine) throw new ApiError("slow_down", 10);
    if (line) line.push(begin);
    else people.set(person, [begin]);
  }

  /** Whose turn it was goes to the end, with whatever else they have waiting. */
  #takeNext(): (() => void) | undefined {
    for (const [address, people] of this.#waiting) {
      this.#waiting.delete(address);
      for (const [person, line] of people) {
        people.delete(person);
        const begin = line.shift();
        if (line.length > 0) people.set(person, line);
        if (people.size > 0) this.#waiting.set(address, people);
        return begin;
      }
    }
    return undefined;
  }
}
