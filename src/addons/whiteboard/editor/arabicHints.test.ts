/*
 * Checks that each hint shipped with Excalidraw reaches the reader in Arabic, through its own
 * translation or the whiteboard dictionary.
 */
import { readdirSync } from "node:fs";
import { resolve } from "node:path";
import { expect, test } from "vitest";
import { whiteboardTexts } from "../../../i18n/arabic/addonTexts/whiteboard.ts";
import { Dictionary } from "../../../i18n/dictionary.ts";

const locales = resolve("node_modules/@excalidraw/excalidraw/dist/prod/locales");

/** The hints that the editor brings along in a language. */
async function hintsIn(language: string): Promise<[name: string, text: string][]> {
  const file = readdirSync(locales).find((name) => name.startsWith(`${language}-`));
  const { hints } = (await import(`${locales}/${file}`)) as { hints: Record<string, string> };
  return Object.entries(hints);
}

test("every hint above a drawing reads Arabic in the Arabic interface", async () => {
  const { lookup } = new Dictionary(whiteboardTexts);
  const own = new Map(await hintsIn("ar-SA"));
  const english = (await hintsIn("en")).flatMap(([name, text]) => {
    // An empty translation counts as missing, hence `||`. The English text then gets its
    // placeholders filled before the lookup: "CtrlOrCmd" becomes "Ctrl".
    const shown = own.get(name) || text.replace("{{arrowShortcut}}", "A").replace("CtrlOrCmd", "Ctrl");
    // One Arabic letter is enough to pass; failing texts are collected, so the assertion lists
    // them.
    return /[\u0600-\u06ff]/.test(lookup(shown) ?? shown) ? [] : [shown];
  });
  expect(english).toEqual([]);
});
