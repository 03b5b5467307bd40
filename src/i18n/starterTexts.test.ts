/*
 * Builds the starter workspaces, templates and journal blocks with a recording lookup in place,
 * and expects a translation for each English text they ask for.
 */
import { afterEach, expect, test } from "vitest";
import { journalTemplateBlocks } from "../model/operations/dailyNotes.ts";
import { createStarterWorkspace } from "../model/starter/starterWorkspace.ts";
import { createFromTemplate, templateCatalog } from "../model/starter/templates.ts";
import { inArabic } from "./arabicDictionary.ts";
import { setTranslation } from "./localize.ts";

// The lookup is state of the module, so the one that finds nothing is put back.
afterEach(() => setTranslation(() => undefined));

test("a person who reads Arabic meets starter pages and templates in Arabic", () => {
  const missing = new Set<string>();
  setTranslation((text) => {
    const translation = inArabic(text);
    // Texts without a Latin letter, such as plain numbers, need no translation.
    if (translation === undefined && /[A-Za-z]/.test(text)) missing.add(text);
    return translation;
  });
  const starter = createStarterWorkspace();
  // The result is dropped: building it is enough to record its texts.
  createStarterWorkspace({ isShared: true });
  for (const { kind } of templateCatalog) createFromTemplate(kind, null);
  journalTemplateBlocks();
  expect([...missing]).toEqual([]);
  expect(starter.pages.page_home?.title).toBe("أهلاً بك في Ruvel");
});
