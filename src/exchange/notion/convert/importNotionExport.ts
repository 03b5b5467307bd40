import type { ImportNotionExport } from "../importTypes.ts";
import { readExportFiles } from "./exportFiles.ts";
import { NotionImport } from "./notionImport.ts";

export const importNotionExport: ImportNotionExport = (texts, options = {}) => {
  const files = readExportFiles(texts, options);
  if (files.pages.size + files.tables.size === 0)
    throw new Error("No Notion pages or databases found. Export from Notion as “Markdown & CSV”.");
  return new NotionImport(files).run(options);
};
