import { ApiError } from "./apiError.ts";

/** Who waits, from the widest group they belong to down to themselves. */
export interface Asker {
  groups: string[];
  /** Whether nobody waits for the work any more. */
  isGone?: () => boolean;
}

/** Connections end after a minute of silence: whoever came later would wait in vain for what takes its time. */
const usualLength = 100;

/** A line made of lines, each of which has its turn after the others. */
class Line {
  readonly #groups = new Map<string, Line>();
  readonly #waiting: (() => void)[] = [];

  constructor(readonly longest: number) {}

  add([group, ...smaller]: string[], begin: () => void): void {
    if (group === undefined) {
      if (this.#waiting.length >= this.longest) throw new ApiError("slow_down", 10);
      this.#waiting.push(begin);
      return;
    }
    const line = this.#groups.get(group) ?? new Line(this.longest);
    line.add(smaller, begin);
    this.#groups.set(group, line);
  }

  takeNext(): (() => void) | undefined {
    const [first] = this.#groups;
    if (!first) return this.#waiting.shift();
    const [group, line] = first;
    const begin = line.takeNext();
    // To the end, as long as more of them wait.
    this.#groups.delete(group);
    if (line.#groups.size > 0 || line.#waiting.length > 0) this.#groups.set(group, line);
    return begin;
  }
}

/**
 * Lets a few pieces of work run at a time. Whoever waits comes next in turns, between groups and then within
 * them, so that nobody waits for all that somebody else has sent.
 */
export class FairLine {
  #freePlaces: number;
  readonly #line: Line;

  /** `longest` is how many of each smallest group may wait. */
  constructor(places: number, longest = usualLength) {
    this.#freePlaces = places;
    this.#line = new Line(longest);
  }

  async run<Result>({ groups, isGone }: Asker, work: () => Promise<Result>): Promise<Result> {
    if (this.#freePlaces > 0) this.#freePlaces--;
    else await new Promise<void>((begin) => this.#line.add(groups, begin));
    try {
      if (isGone?.()) throw new ApiError("slow_down");
      return await work();
    } finally {
      // Whoever comes next takes this place over.
      const begin = this.#line.takeNext();
      if (begin) begin();
      else this.#freePlaces++;
    }
  }
}
