import { findPage } from "../../../../model/pageMap.ts";
import { isPageHidden } from "../hiddenPages.ts";
import type { ModuleConfig } from "../moduleConfig.ts";
import { type ModuleNotes, openDatabase } from "../moduleNotes.ts";

/** What the source of a tile is called; empty where it has no name, or one that must not be told. */
export function moduleSourceTitle({ source }: ModuleConfig, notes: ModuleNotes): string {
  const titleOf = (databaseId: string) => openDatabase(notes, databaseId)?.block.title ?? "";
  switch (source?.kind) {
    case "database":
      return titleOf(source.databaseId);
    case "databases":
      return source.items
        .map(({ databaseId }) => titleOf(databaseId))
        .filter(Boolean)
        .join(", ");
    case "todos": {
      const page = findPage(notes.workspace.pages, source.pageId);
      return page && !isPageHidden(notes, page) ? page.title : "";
    }
    default:
      return "";
  }
}

/**
 * The plain text of a tile's block, for search and export. It stays in the page, so that it never names what
 * needs the notes password, even while that is given.
 */
export function moduleBlockText(config: ModuleConfig, notes: ModuleNotes | null, label: string): string {
  const title = config.title || (notes ? moduleSourceTitle(config, { ...notes, notesUnlocked: false }) : "");
  return title && title !== label ? `${label} · ${title}` : label;
}
