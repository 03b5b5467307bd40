/*
 * Gives the help entries for joining, cutting, searching, replacing and padding text, which
 * formulaFunctionReference.ts shows as the group "Text". Each description doubles as a key of the
 * Arabic dictionary, and each example is evaluated by the reference test. Of the properties read
 * here only "Tags" holds a list in that test; the others hold the text "12".
 */
import type { FunctionText } from "./functionText.ts";

/**
 * An example need not find anything, since false and unchanged text are not null: "12" fails the
 * pattern of test(), and replace() leaves it as it is for want of "Copy of ". The padStart()
 * example turns "12" into "0012". Patterns use classes such as [0-9] instead of backslash
 * shorthands; a formula text has escapes of its own, in which "\x" reads as "x", so a backslash
 * may not reach the regular expression as written.
 */
export const textFunctionTexts: readonly FunctionText[] = [
  {
    signature: "concat(a, b, …)",
    description: "Joins texts into one text, or lists into one list.",
    example: 'concat(prop("First name"), " ", prop("Last name"))',
  },
  {
    signature: "join(list, separator)",
    description: "The items of a list as one text, with the separator between them.",
    example: 'join(prop("Tags"), " · ")',
  },
  {
    signature: "split(text, separator)",
    description: "Cuts text into a list wherever the separator stands.",
    example: 'split(prop("Keywords"), ",")',
  },
  {
    signature: "substring(text, start, end?)",
    description: "The part of a text from one position up to another, counted from 0.",
    example: 'substring(prop("Code"), 0, 3)',
  },
  {
    signature: "contains(text, search)",
    description: "True when the text holds the search text.",
    example: 'contains(prop("Name"), "draft")',
  },
  {
    signature: "test(text, pattern)",
    description: "True when a regular expression matches somewhere in the text.",
    example: 'test(prop("Code"), "^[A-Z]+-[0-9]+$")',
  },
  {
    signature: "match(text, pattern)",
    description: "Every part of the text that a regular expression matches, as a list.",
    example: 'match(prop("Notes"), "[0-9]+")',
  },
  {
    signature: "replace(text, pattern, with)",
    description: "Replaces the first match of a regular expression.",
    example: 'replace(prop("Name"), "^Copy of ", "")',
  },
  {
    signature: "replaceAll(text, pattern, with)",
    description: "Replaces every match of a regular expression.",
    example: 'replaceAll(prop("Phone"), "[^0-9]", "")',
  },
  {
    signature: "lower(text)",
    description: "The text in lower case.",
    example: 'lower(prop("Email"))',
  },
  {
    signature: "upper(text)",
    description: "The text in upper case.",
    example: 'upper(prop("Code"))',
  },
  {
    signature: "trim(text)",
    description: "The text without spaces at its start and end.",
    example: 'trim(prop("Name"))',
  },
  {
    signature: "repeat(text, times)",
    description: "The text repeated a number of times.",
    example: 'repeat("⭐", prop("Rating"))',
  },
  {
    signature: "padStart(text, length, pad)",
    description: "Fills the start of the text until it has the given length.",
    example: 'padStart(prop("Number"), 4, "0")',
  },
  {
    signature: "padEnd(text, length, pad)",
    description: "Fills the end of the text until it has the given length.",
    example: 'padEnd(prop("Name"), 20, ".")',
  },
  {
    signature: "link(label, url)",
    description: "The label of a link (shown as plain text in Ruvel).",
    example: 'link("Website", prop("URL"))',
  },
  {
    signature: "style(text, styles…)",
    description: "Styles text (shown as plain text in Ruvel).",
    example: 'style("Hi", "b")',
  },
  {
    signature: "unstyle(text)",
    description: "The text without styles.",
    example: 'unstyle(prop("Name"))',
  },
];
