/*
 * Checks where `placeInParts` puts the caret when a line has become several, even if the parts
 * were reworded as well. In the table | marks the caret and " / " separates the lines.
 */
import { expect, test } from "vitest";
import { placeInParts } from "./followSplit.ts";

/** A line with its caret, the lines it has become, and where the caret is then. */
test.each([
  ["one two thr|", "one / two thr", "one / two thr|"],
  ["one tw|o three", "one / two three", "one / tw|o three"],
  ["on|e two", "one / two", "on|e / two"],
  // Both parts were changed, too.
  ["one two thr|", "one and a half / all two thr here", "one and a half / all two thr| here"],
  ["one| two three", "first one here / two three", "first one| here / two three"],
  ["one two thr|", "one / two / thr and more", "one / two / thr| and more"],
  ["one |two", "one / new two", "one / new |two"],
  ["one two|", "one two / something new", "one two| / something new"],
  ["one|", "other / words", null],
])("%s has become %s", (line, parts, expected) => {
  // The mark's index is the caret's offset, since the mark itself is taken out of the line before
  // the call.
  const caret = line.indexOf("|");
  const texts = parts.split(" / ");
  const place = placeInParts(line.replace("|", ""), texts, caret);
  const shown = texts.map((text, part) =>
    part === place?.part ? `${text.slice(0, place.at)}|${text.slice(place.at)}` : text,
  );
  // Without a place `place` itself is compared, so the function has to return null there;
  // undefined would fail.
  expect(place && shown.join(" / ")).toBe(expected);
});
