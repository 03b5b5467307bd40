import type { Bytes } from "../../../model/bytes.ts";
import type { ImportNotionExport, ImportOptions, ImportResult } from "../importTypes.ts";
import { readExportFiles } from "./exportFiles.ts";
import { ExportPlacement } from "./exportPlacement.ts";

/** The import in steps of a page each: between them the interface can have its turn, or the person cancel. */
export function* importInSteps(
  texts: ReadonlyMap<string, Bytes>,
  options: ImportOptions = {},
): Generator<void, ImportResult> {
  const files = readExportFiles(texts, options);
  if (files.pages.size + files.tables.size === 0)
    throw new Error("No Notion pages or databases found. Export from Notion as “Markdown & CSV”.");
  return yield* new ExportPlacement(files).run(options);
}

export const importNotionExport: ImportNotionExport = (texts, options) => {
  const steps = importInSteps(texts, options);
  for (;;) {
    const step = steps.next();
    if (step.done) return step.value;
  }
};
