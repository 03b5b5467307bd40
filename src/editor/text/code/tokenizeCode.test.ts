/*
 * Tests tokenizeCode from two sides. A table compares the coloured tokens of short samples; since
 * colours drops plain ones, a second test with random text makes sure that no character is lost,
 * doubled or moved.
 */
import fc from "fast-check";
import { expect, test } from "vitest";
import { highlightGrammars } from "./highlightGrammars.ts";
import { tokenizeCode } from "./tokenizeCode.ts";

/** The coloured tokens in one line: "if:keyword print:function". */
const colours = (text: string, language: string) =>
  tokenizeCode(text, language)
    .flatMap((token) => (token.kind ? [`${token.text}:${token.kind}`] : []))
    .join(" ");

// An empty expectation means that nothing is coloured. The bracket after foo is the ninth
// character behind it, one more than the tokenizer looks at. The language "constructor" is a name
// that every plain object inherits, which must not be taken for a grammar.
test.each([
  ["JavaScript", "if (x) print(x)", "if:keyword print:function"],
  ["JavaScript", "foo        (", ""],
  ["JavaScript", "a /* b\nc", "/* b\nc:comment"],
  ["JavaScript", "'a\nb'", "'a:string ':string"],
  ["JavaScript", "`c\n${d}` 0xFF 1_000.5e3", "`c\n${d}`:string 0xFF:number 1_000.5e3:number"],
  ["TypeScript", "type A = 1", "type:keyword 1:number"],
  ["js", "type A", ""],
  ["SQL", "SELECT a -- b", "SELECT:keyword -- b:comment"],
  ["Python", "none None @app.get # x", "None:keyword @app.get:meta # x:comment"],
  ["Python", '"""a\nb""" c', '"""a\nb""":string'],
  ["Shell", "echo a#b", "echo:keyword"],
  ["Shell", "ls -la $HOME ${PATH} #b", "ls:keyword -la:attr $HOME:variable ${PATH}:variable #b:comment"],
  ["JSON", '{"a": "a", "b" : true}', '"a":attr "a":string "b":attr true:keyword'],
  ["CSS", "a { color: #fff; width: 10px }", "color:attr #fff:number width:attr 10px:number"],
  ["CSS", "@media x { b:hover { top: 0 !important } }", "@media:meta top:attr 0:number !important:keyword"],
  ["HTML", '<a href="b">c</a><!-- d', '<a:tag href:attr "b":string >:tag </a:tag >:tag <!-- d:comment'],
  ["Plain text", "if (x)", ""],
  ["constructor", "if (x)", ""],
])("%s: %s", (language, text, coloured) => expect(colours(text, language)).toBe(coloured));

test("tokens joined give the text again, in every language", () => {
  // Many pieces open something that others close, so random joins produce unclosed strings,
  // comments and tags as well as complete ones.
  const pieces = [
    "if",
    " ",
    "\n",
    '"',
    "'",
    "`",
    "/*",
    "*/",
    "#",
    "$",
    "{",
    "}",
    "-x",
    "a:",
    "<a",
    ">",
    "1",
    "\\",
  ];
  const texts = fc.array(fc.constantFrom(...pieces), { maxLength: 30 }).map((parts) => parts.join(""));
  fc.assert(
    fc.property(texts, fc.constantFrom(...Object.keys(highlightGrammars)), (text, language) => {
      // Joining includes the plain tokens, which the table above cannot see.
      expect(
        tokenizeCode(text, language)
          .map((token) => token.text)
          .join(""),
      ).toBe(text);
    }),
  );
});
