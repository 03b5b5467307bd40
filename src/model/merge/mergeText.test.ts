import fc from "fast-check";
import { describe, expect, test } from "vitest";
import { plainInlineText } from "../text/inlineMarks.ts";
import { toggleInlineMark } from "../text/markedText.ts";
import { mergeText } from "./mergeText.ts";

test.each([
  // Apart from each other, word by word.
  ["hello world", "hello brave world", "hello world!", "hello brave world!"],
  ["one two three", "zero one two three four", "one two and three", "zero one two and three four"],
  ["I recieve mail", "I receive mail", "I recieved mail", "I received mail"],
  ["a😀b", "a😁b", "a😀bc", "a😁bc"],
  // At one place.
  ["Agenda:", "Agenda: budget for spring", "Agenda: new chairs", "Agenda: budget for spring new chairs"],
  ["Buy ", "Buy milk", "Buy bread", "Buy milk bread"],
  ["Buy ", "Buy milk", "Buy mi", "Buy milk"],
  ["买", "买牛奶", "买面包", "买牛奶面包"],
  ["Buy milk", "Buy mil", "Buy milk!", "Buy mil!"],
  ["Agenda", "the Agenda", "newAgenda", "the newAgenda"],
  ["an a", "an apple", "an apricot", "an apple apricot"],
  ["Agenda: bud", "Agenda: budget", "Agenda: bud new chairs", "Agenda: budget new chairs"],
  // The same words.
  ["hello world", "hello earth", "hello moon", "hello earth"],
  ["cat", "bat", "car", "bat"],
  ["the quick fox", "my old dog sleeps", "a cat ran off today", "my old dog sleeps a cat ran off today"],
  ["a b c d", "a d", "a b x c d", "a x d"],
  ["same", "same", "other", "other"],
  // Marks, links and mentions.
  ["hello world", "**hello world**", "hello brave world", "**hello brave world**"],
  ["hello world", "**hello world**", "**hello** world", "**hello world**"],
  ["**hello world** x", "**hello** x", "**hello world** big x", "**hello** big x"],
  ["a b c", "[a b](https://x.y) c", "a [b c](https://z.y)", "a [b](https://x.y) c"],
  ["", "**milk**", "**bread**", "**milk** **bread**"],
  ["*a* b", "*a* b c", "x *a* b", "x *a* b c"],
  ["hi @[user:u1.ab|Ann]", "ho @[user:u1.ab|Ann]", "hi @[user:u2.ab|Bob]", "ho @[user:u2.ab|Bob]"],
])("text %s: here %s, there %s → %s", (base, local, remote, merged) => {
  expect(mergeText(base, local, remote)).toBe(merged);
  expect(mergeText(base, merged, remote)).toBe(merged);
  expect(mergeText(base, local, merged)).toBe(merged);
});

describe("random edits of one line", () => {
  const step = fc.record({ at: fc.nat(12), what: fc.constantFrom("add", "add", "remove", "mark") });
  type Step = typeof step extends fc.Arbitrary<infer Item> ? Item : never;

  /** Adds and removes whole words, and formats them. Only a word that both replace may lose one of its heirs. */
  function edit(
    text: string,
    steps: Step[],
    side: string,
    removable: string,
  ): { text: string; written: string[] } {
    const written: string[] = [];
    for (const [number, { at, what }] of steps.entries()) {
      const starts = Array.from(text.matchAll(/(?<=^|\s)\S+/g), (match) => [match.index, match[0]] as const);
      const [start, word] = starts[at % Math.max(1, starts.length)] ?? [0, ""];
      if (what === "add") {
        const added = `${side}${number}`;
        written.push(added);
        text =
          start === 0 || at % 2
            ? `${text} ${added}`.trim()
            : `${text.slice(0, start)}${added} ${text.slice(start)}`;
      } else if (what === "remove" && removable.includes(word)) {
        text = (text.slice(0, start) + text.slice(start + word.length + 1)).trimEnd();
      } else if (what === "mark") {
        text = toggleInlineMark(text, start, start + word.length, at % 2 ? "bold" : "italic")?.text ?? text;
      }
    }
    return { text, written };
  }
  const wordsOf = (text: string) => plainInlineText(text).split(/\s+/).filter(Boolean);

  test("keep every written word once and whole, and merging again changes nothing", {
    timeout: 600_000,
  }, () => {
    fc.assert(
      fc.property(fc.array(step, { maxLength: 8 }), fc.array(step, { maxLength: 8 }), (here, there) => {
        const base = "a b c d e f g";
        const [local, remote] = [edit(base, here, "L", "aceg"), edit(base, there, "R", "bdf")];
        const merged = mergeText(base, local.text, remote.text);
        const words = wordsOf(merged);
        for (const word of [...local.written, ...remote.written]) {
          expect(words.filter((other) => other === word)).toEqual([word]);
        }
        for (const word of wordsOf(base)) {
          const isKept = wordsOf(local.text).includes(word) && wordsOf(remote.text).includes(word);
          expect(words.filter((other) => other === word)).toEqual(isKept ? [word] : []);
        }
        expect(mergeText(base, merged, remote.text)).toBe(merged);
        expect(mergeText(base, local.text, merged)).toBe(merged);
      }),
      { numRuns: Number(process.env.MERGE_RUNS ?? 500) },
    );
  });
});

test("long texts without blanks merge at once", () => {
  const text = "abcdefghij".repeat(4000);
  const [begun, ended] = [`x${text}`, text.replace("jab", "j-ab") + "y".repeat(30)];
  const start = performance.now();
  expect(mergeText(text, begun, ended)).toBe(`x${ended}`);
  expect(performance.now() - start).toBeLessThan(1000);
});
