import type { FormulaBudget } from "../formulaBudget.ts";
import type { CharacterSet } from "./characterSet.ts";
import type { Instruction, Loop, Program } from "./compilePattern.ts";

/** Steps of matching that take the time of one step of a formula. */
const matchingPerStep = 8;
/** How many of them are paid for together. */
const payment = 1024;

export interface PatternMatch {
  start: number;
  end: number;
  /** What each group captured; the first is the whole match. */
  groups: readonly (string | undefined)[];
}

function isWordCharacter(text: string, at: number): boolean {
  return /\w/.test(text.charAt(at));
}

/** The characters that a match can begin with, where that is plain from the first instruction. */
function leadingCharacters(instructions: readonly Instruction[]): CharacterSet | undefined {
  const first = instructions.find(({ op }) => op !== "store");
  if (first?.op === "character" || (first?.op === "characters" && first.min > 0)) return first.set;
  return undefined;
}

/**
 * Finds the matches of one pattern in one text, by trying ways and going back as patterns are defined to.
 * Every step is paid for, so that a pattern which would take years ends in an error instead.
 */
export class PatternSearch {
  readonly #program: Program;
  readonly #text: string;
  readonly #budget: FormulaBudget;
  readonly #leading: CharacterSet | undefined;
  /** Where groups begin and end, and the counts of repetitions; -1 is nowhere. */
  readonly #registers: Int32Array;
  /** Registers with the values they had, to undo what a way that failed had changed. */
  readonly #changes: number[] = [];
  /** The ways not tried yet, four numbers each: see `#fork`. */
  readonly #forks: number[] = [];
  #unpaid = 0;

  constructor(program: Program, text: string, budget: FormulaBudget) {
    this.#program = program;
    this.#text = text;
    this.#budget = budget;
    this.#leading = leadingCharacters(program.instructions);
    this.#registers = new Int32Array(program.registers).fill(-1);
  }

  /** The first match that begins at `from` or later. */
  find(from: number): PatternMatch | null {
    const match = this.#search(from);
    this.#settle();
    return match;
  }

  #search(from: number): PatternMatch | null {
    const leading = this.#leading;
    const last = this.#program.instructions[0]?.op === "start" ? 0 : this.#text.length;
    for (let start = from; start <= last; start++) {
      this.#pay(1);
      if (leading && !(start < this.#text.length && leading(this.#text.charCodeAt(start)))) continue;
      this.#undo(0);
      const end = this.#run(0, start);
      if (end >= 0) return { start, end, groups: this.#captured(start, end) };
    }
    return null;
  }

  #captured(start: number, end: number): (string | undefined)[] {
    this.#pay(this.#program.groups);
    const groups: (string | undefined)[] = [this.#text.slice(start, end)];
    for (let group = 1; group <= this.#program.groups; group++) groups.push(this.#group(group));
    return groups;
  }

  #group(group: number): string | undefined {
    const start = this.#registers[2 * group] ?? -1;
    const end = this.#registers[2 * group + 1] ?? -1;
    return start < 0 || end < 0 ? undefined : this.#text.slice(start, end);
  }

  #pay(steps: number): void {
    this.#unpaid += steps;
    if (this.#unpaid >= payment) this.#settle();
  }

  #settle(): void {
    this.#budget.spend(Math.ceil(this.#unpaid / matchingPerStep));
    this.#unpaid = 0;
  }

  #set(register: number, value: number): void {
    this.#pay(1);
    this.#changes.push(register, this.#registers[register] ?? -1);
    this.#registers[register] = value;
  }

  #undo(changes: number): void {
    while (this.#changes.length > changes) {
      const value = this.#changes.pop() ?? -1;
      this.#registers[this.#changes.pop() ?? 0] = value;
    }
  }

  /**
   * Remembers another way: where it goes on, in program and text. With `spare` characters of a run that it
   * may give back, there are as many ways more; below zero the run was read backwards.
   */
  #fork(next: number, at: number, spare = 0): void {
    this.#pay(1);
    this.#forks.push(next, at, this.#changes.length, spare);
  }

  /** Gives characters of a run back until what follows can begin there, and remembers to give back more. */
  #giveBack(next: number, end: number, spare: number): number {
    const step = Math.sign(spare);
    const follower = this.#program.instructions[next];
    let at = end;
    let left = spare;
    if (follower?.op === "character") {
      const before = step === 1 ? 0 : 1;
      while (left !== 0 && !follower.set(this.#text.charCodeAt(at - before))) {
        at -= step;
        left -= step;
      }
      this.#pay(Math.abs(spare - left) >> 2);
    }
    if (left !== 0) this.#fork(next, at - step, left - step);
    return at;
  }

  /** Follows the program from one of its instructions; gives where the match ends, or -1 without one. */
  #run(entry: number, position: number): number {
    const text = this.#text;
    const oldestFork = this.#forks.length;
    const changes = this.#changes.length;
    let next = entry;
    let at = position;
    for (;;) {
      this.#pay(1);
      // Every way through a program ends at its "found".
      const instruction = this.#program.instructions[next++] as Instruction;
      let fits = true;
      switch (instruction.op) {
        case "character":
          fits = instruction.set(text.charCodeAt(instruction.step === 1 ? at : at - 1));
          at += instruction.step;
          break;
        case "characters": {
          const { set, step, min, max } = instruction;
          const before = step === 1 ? 0 : 1;
          let count = 0;
          while (count < max && set(text.charCodeAt(at - before))) {
            at += step;
            count++;
          }
          this.#pay(count >> 2);
          fits = count >= min;
          if (count > min) at = this.#giveBack(next, at, (count - min) * step);
          break;
        }
        case "fork":
          this.#fork(instruction.other, at);
          next = instruction.next;
          break;
        case "jump":
          next = instruction.next;
          break;
        case "store":
          this.#set(instruction.register, at);
          break;
        case "loop":
          this.#set(instruction.loop.register, 0);
          break;
        case "repeat": {
          const { register, min, max, greedy } = instruction.loop;
          const turns = this.#registers[register] ?? 0;
          if (turns < min) break;
          if (turns < max) this.#fork(greedy ? instruction.end : next, at);
          if (turns >= max || !greedy) next = instruction.end;
          break;
        }
        case "turn":
          this.#startTurn(instruction.loop, at);
          break;
        case "turnEnd": {
          const { register, min } = instruction.loop;
          const turns = this.#registers[register] ?? 0;
          // A turn that took nothing could be repeated for ever.
          fits = turns < min || at !== this.#registers[register + 1];
          this.#set(register, turns + 1);
          next = instruction.next;
          break;
        }
        case "start":
          fits = at === 0;
          break;
        case "end":
          fits = at === text.length;
          break;
        case "wordBoundary":
        case "noWordBoundary": {
          const isBoundary = isWordCharacter(text, at - 1) !== isWordCharacter(text, at);
          fits = isBoundary === (instruction.op === "wordBoundary");
          break;
        }
        case "look":
          fits = this.#run(next, at) >= 0 !== instruction.negated;
          next = instruction.end;
          break;
        case "reference": {
          const captured = instruction.groups.map((group) => this.#group(group)).find(Boolean) ?? "";
          this.#pay(captured.length >> 2);
          const start = instruction.step === 1 ? at : at - captured.length;
          fits = start >= 0 && text.startsWith(captured, start);
          at += captured.length * instruction.step;
          break;
        }
        case "found":
          this.#forks.length = oldestFork;
          return at;
      }
      if (fits) continue;

      if (this.#forks.length === oldestFork) {
        this.#undo(changes);
        return -1;
      }
      const spare = this.#forks.pop() ?? 0;
      this.#undo(this.#forks.pop() ?? 0);
      at = this.#forks.pop() ?? 0;
      next = this.#forks.pop() ?? 0;
      if (spare !== 0) at = this.#giveBack(next, at, spare);
    }
  }

  #startTurn(loop: Loop, at: number): void {
    this.#set(loop.register + 1, at);
    for (let register = 2 * loop.firstGroup; register < 2 * loop.lastGroup; register++) {
      if (this.#registers[register] !== -1) this.#set(register, -1);
    }
  }
}
