import type { CharacterSet } from "./characterSet.ts";
import type { PatternNode, RepeatNode } from "./parsePattern.ts";

/**
 * One step of matching. `next`, `other` and `end` are places in the program; registers hold where groups
 * begin and end, and how often and from where a repetition ran.
 */
export type Instruction =
  | { op: "character"; set: CharacterSet; step: Direction }
  /** A repeated character, the most common repetition by far, in one go. */
  | { op: "characters"; set: CharacterSet; step: Direction; min: number; max: number }
  | { op: "fork"; next: number; other: number }
  | { op: "jump"; next: number }
  | { op: "store"; register: number }
  | { op: "loop"; loop: Loop }
  /** Decides whether a repetition takes another turn, which begins at the next instruction. */
  | { op: "repeat"; loop: Loop; end: number }
  | { op: "turn"; loop: Loop }
  | { op: "turnEnd"; loop: Loop; next: number }
  | { op: "start" | "end" | "wordBoundary" | "noWordBoundary" }
  /** Tries what follows up to its "found", then goes on at `end` from where it stood. */
  | { op: "look"; negated: boolean; end: number }
  | { op: "reference"; groups: readonly number[]; step: Direction }
  | { op: "found" };

export type Direction = 1 | -1;

export interface Loop {
  min: number;
  max: number;
  greedy: boolean;
  /** Counts the turns; the next register holds where the last turn began. */
  register: number;
  firstGroup: number;
  lastGroup: number;
}

export interface Program {
  instructions: readonly Instruction[];
  groups: number;
  registers: number;
}

/** Turns a pattern's tree into the steps that match it. Group n has the registers 2n and 2n + 1. */
export function compilePattern(tree: PatternNode, groups: number): Program {
  const instructions: Instruction[] = [];
  let registers = 2 * groups + 2;

  /** Adds an instruction whose targets are known only when what follows has been added. */
  function add<Added extends Instruction>(instruction: Added): Added {
    instructions.push(instruction);
    return instruction;
  }

  function emit(node: PatternNode, step: Direction): void {
    switch (node.type) {
      case "character":
        add({ op: "character", set: node.set, step });
        return;
      case "sequence":
        // Behind the current place, text is read backwards.
        for (const item of step === 1 ? node.items : node.items.toReversed()) emit(item, step);
        return;
      case "choice":
        emitChoice(node.options, step);
        return;
      case "group": {
        const [first, last] = step === 1 ? [0, 1] : [1, 0];
        add({ op: "store", register: 2 * node.group + first });
        emit(node.inner, step);
        add({ op: "store", register: 2 * node.group + last });
        return;
      }
      case "repeat":
        emitRepeat(node, step);
        return;
      case "look": {
        const look = add({ op: "look", negated: node.negated, end: 0 });
        emit(node.inner, node.behind ? -1 : 1);
        add({ op: "found" });
        look.end = instructions.length;
        return;
      }
      case "reference":
        add({ op: "reference", groups: node.groups, step });
        return;
      case "wordBoundary":
        add({ op: node.negated ? "noWordBoundary" : "wordBoundary" });
        return;
      default:
        add({ op: node.type });
    }
  }

  function emitChoice(options: readonly PatternNode[], step: Direction): void {
    const jumps = options.map((option, index) => {
      const fork = index < options.length - 1 && add({ op: "fork", next: instructions.length + 1, other: 0 });
      emit(option, step);
      const jump = add({ op: "jump", next: 0 });
      if (fork) fork.other = instructions.length;
      return jump;
    });
    for (const jump of jumps) jump.next = instructions.length;
  }

  function emitRepeat(node: RepeatNode, step: Direction): void {
    const { inner, min, max, greedy, firstGroup, lastGroup } = node;
    if (inner.type === "character" && greedy) {
      add({ op: "characters", set: inner.set, step, min, max });
      return;
    }
    const loop = { min, max, greedy, register: registers, firstGroup, lastGroup };
    registers += 2;
    add({ op: "loop", loop });
    const next = instructions.length;
    const repeat = add({ op: "repeat", loop, end: 0 });
    add({ op: "turn", loop });
    emit(inner, step);
    add({ op: "turnEnd", loop, next });
    repeat.end = instructions.length;
  }

  emit(tree, 1);
  add({ op: "found" });
  return { instructions, groups, registers };
}
