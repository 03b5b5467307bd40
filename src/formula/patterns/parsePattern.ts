import { tooComplex } from "../formulaValue.ts";
import { type CharacterSet, characterSet } from "./characterSet.ts";

/** A regular expression as a tree. Groups that capture are numbered from 1. */
export type PatternNode =
  | { type: "character"; set: CharacterSet }
  | { type: "sequence"; items: readonly PatternNode[] }
  | { type: "choice"; options: readonly PatternNode[] }
  | { type: "group"; group: number; inner: PatternNode }
  | RepeatNode
  | { type: "start" }
  | { type: "end" }
  | { type: "wordBoundary"; negated: boolean }
  | { type: "look"; behind: boolean; negated: boolean; inner: PatternNode }
  | { type: "reference"; groups: readonly number[] };

export interface RepeatNode {
  type: "repeat";
  inner: PatternNode;
  min: number;
  max: number;
  greedy: boolean;
  /** The groups within, up to but without `lastGroup`: each turn forgets what they captured. */
  firstGroup: number;
  lastGroup: number;
}

export interface ParsedPattern {
  tree: PatternNode;
  groups: number;
  /** The numbers of the groups that bear a name. */
  names: ReadonlyMap<string, readonly number[]>;
}

const groupOpening = /\\.|\[(?:\\.|[^\]\\])*\]|\((?!\?)|\(\?<(?![=!])([^>]+)>/gs;
const quantifier = /(?:[*+?]|\{(\d+)(?:(,)(\d*))?\})\??/y;
const characterClass = /\[(?:\\.|[^\]\\])*\]/sy;
const lookAround = /\(\?(<?)([=!])/y;
const opening = /\((?:\?:|\?<[^>]+>)?/y;
const decimalEscape = /\\([1-9]\d*)/y;
const nameReference = /\\k<([^>]+)>/y;
const characterEscape = /\\(?:x[\da-fA-F]{2}|u[\da-fA-F]{4}|c[A-Za-z]|[0-3][0-7]{0,2}|[4-7][0-7]?|[^c])/y;

const deepestPattern = 100;

const simpleQuantifiers: Readonly<Record<string, [number, number]>> = {
  "*": [0, Number.POSITIVE_INFINITY],
  "+": [1, Number.POSITIVE_INFINITY],
  "?": [0, 1],
};

/**
 * Reads a pattern that the platform's engine accepts, with that engine's lenient readings: braces that
 * are no quantifier stand for themselves, and so do escapes without a meaning.
 */
export function parsePattern(source: string): ParsedPattern {
  const names = new Map<string, number[]>();
  let groups = 0;
  for (const [piece, name] of source.matchAll(groupOpening)) {
    if (!piece.startsWith("(")) continue;
    groups++;
    if (name) names.set(name, [...(names.get(name) ?? []), groups]);
  }

  let at = 0;
  let opened = 0;
  let nesting = 0;

  const take = (pattern: RegExp): RegExpExecArray | null => {
    pattern.lastIndex = at;
    const found = pattern.exec(source);
    if (found) at = pattern.lastIndex;
    return found;
  };

  function choice(): PatternNode {
    const options = [sequence()];
    while (source.charAt(at) === "|") {
      at++;
      options.push(sequence());
    }
    return options.length === 1 && options[0] ? options[0] : { type: "choice", options };
  }

  function sequence(): PatternNode {
    const items: PatternNode[] = [];
    while (at < source.length && !"|)".includes(source.charAt(at))) {
      const firstGroup = opened + 1;
      const inner = term();
      const repetition = take(quantifier);
      if (!repetition) {
        items.push(inner);
        continue;
      }
      const [written, least, comma, most] = repetition;
      const [min, max] = simpleQuantifiers[written.charAt(0)] ?? [
        Number(least),
        comma ? (most ? Number(most) : Number.POSITIVE_INFINITY) : Number(least),
      ];
      const greedy = written.length === 1 || !written.endsWith("?");
      items.push({ type: "repeat", inner, min, max, greedy, firstGroup, lastGroup: opened + 1 });
    }
    return items.length === 1 && items[0] ? items[0] : { type: "sequence", items };
  }

  /** What stands between an opening bracket that was taken and its closing one. */
  function bracketed(): PatternNode {
    if (++nesting > deepestPattern) throw tooComplex();
    const inner = choice();
    at++;
    nesting--;
    return inner;
  }

  function term(): PatternNode {
    switch (source.charAt(at)) {
      case "^":
        at++;
        return { type: "start" };
      case "$":
        at++;
        return { type: "end" };
      case "(":
        return group();
      case "[":
        return { type: "character", set: characterSet(take(characterClass)?.[0] ?? "") };
      case "\\":
        return escapeSequence();
      default:
        return { type: "character", set: characterSet(source.charAt(at++)) };
    }
  }

  function group(): PatternNode {
    const look = take(lookAround);
    if (look) {
      return { type: "look", behind: look[1] === "<", negated: look[2] === "!", inner: bracketed() };
    }
    const isCapturing = take(opening)?.[0] !== "(?:";
    if (!isCapturing) return bracketed();
    // Newer engines know groups with settings of their own; formulas mean the same on every device.
    if (source.charAt(at) === "?") throw new SyntaxError("Unknown kind of group");
    opened++;
    return { type: "group", group: opened, inner: bracketed() };
  }

  function escapeSequence(): PatternNode {
    const letter = source.charAt(at + 1);
    if (letter === "b" || letter === "B") {
      at += 2;
      return { type: "wordBoundary", negated: letter === "B" };
    }
    const start = at;
    const number = Number(take(decimalEscape)?.[1] ?? 0);
    if (number > 0 && number <= groups) return { type: "reference", groups: [number] };
    // A number that no group has is the code of a character.
    at = start;
    const name = names.size > 0 && take(nameReference)?.[1];
    if (name) return { type: "reference", groups: names.get(name) ?? [] };
    const piece = take(characterEscape)?.[0];
    if (piece) return { type: "character", set: characterSet(piece) };
    // "\c" without a letter: the backslash stands for itself.
    at++;
    return { type: "character", set: characterSet("\\") };
  }

  return { tree: choice(), groups, names };
}
