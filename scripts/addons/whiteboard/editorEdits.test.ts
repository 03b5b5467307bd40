import { readFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { expect, test } from "vitest";
import { editEditor } from "./editorEdits.ts";

const editor = resolve(import.meta.dirname, "../../../node_modules/@excalidraw/excalidraw/dist/prod");
const read = (file: string) => readFileSync(join(editor, file), "utf8");

test("every edit finds its place in the installed editor", () => {
  const fonts = editEditor("chunk-K2UTITRG.js", read("chunk-K2UTITRG.js"));
  expect(fonts).toContain("./fonts/Arabic/Marhey-Arabic.woff2");
  expect(fonts).toMatch(/if\([\w$]+\(([\w$]+)\)\|\|\/\\p\{Script=Arabic\}\/u\.test\(\1\)\)/);
  const interfaceCode = editEditor("index.js", read("index.js"));
  expect(interfaceCode).not.toContain("document.documentElement.lang=");
  expect(interfaceCode.match(/\.\/locales\/[\w-]+\.json":/g)).toHaveLength(2);
});

test("an edit whose place has moved fails, and says what for", () => {
  expect(() => editEditor("index.js", "another version")).toThrow("leave the language");
});
