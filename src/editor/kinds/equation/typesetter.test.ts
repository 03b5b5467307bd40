/*
 * Checks that renderTex escapes the source before the typesetter is loaded and gives harmless
 * markup afterwards. The loaded typesetter stays in module state, so the first test must run
 * before anything here calls loadTypesetter.
 */
import { expect, test } from "vitest";
import { loadTypesetter, renderTex } from "./typesetter.ts";

test("until the typesetter is there, the source stands for itself", async () => {
  expect(renderTex("a < b", false)).toBe("a &lt; b");
  await loadTypesetter();
  expect(renderTex("a < b", false, "mathml")).toContain("<math");
});

test.each([
  ["a fault", "\\frac{1"],
  ["a link", "\\href{javascript:alert(1)}{x}"],
  ["a picture", "\\includegraphics{https://example.com/x.png}"],
  ["a style", "\\htmlStyle{position:fixed}{x}"],
  ["markup", '<img src="x" onerror="alert(1)">'],
  ["endless growth", "\\def\\a{\\a\\a}\\a"],
  ["no text at all", undefined as unknown as string],
])("%s in a source does no harm", async (_what, source) => {
  await loadTypesetter();
  for (const output of ["htmlAndMathml", "mathml"] as const) {
    const html = renderTex(source, true, output);
    // Only real tags and attributes count: a source may still appear as escaped text, such as
    // &lt;img.
    expect(html).not.toMatch(/<(img|a|script)\b|style="[^"]*position:\s*fixed|\bsrc="/);
  }
});
