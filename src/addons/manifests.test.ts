/*
 * Loads the manifest of each add-on folder and expects Arabic for its name, its description and
 * its blocks' labels and descriptions.
 */
import { expect, test } from "vitest";
import { inArabic } from "../i18n/arabicDictionary.ts";
import type { AddonManifest } from "../platform/addonManifest.ts";

const manifests = import.meta.glob<AddonManifest>("./*/manifest.json", { eager: true, import: "default" });

test.each(Object.entries(manifests))("%s offers its blocks in Arabic, too", (_path, manifest) => {
  const { name, description, contributes } = manifest;
  const blocks = (contributes.blocks ?? []).flatMap((block) => [block.label, block.description]);
  // Comparing what is left over with an empty list makes a failure name the untranslated texts.
  expect([name, description, ...blocks].filter((text) => !inArabic(text))).toEqual([]);
});
