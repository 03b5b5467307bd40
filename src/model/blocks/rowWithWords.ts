import { titleText } from "../databaseIndex.ts";
import { kindOf } from "../kinds/blockKinds.ts";
import type { Block } from "../records.ts";
import { foldedText } from "../searchFolding.ts";
import { findDatabaseBlock } from "./databases.ts";
import { blockSearchEntries } from "./plainText.ts";

/**
 * Where in a database the words of a search stand: in the title or on the page of a row, which opens then.
 * Nothing when another cell or the name of the database comes first: the table itself shows those.
 */
export function findRowWithWords(
  blocks: readonly Block[],
  databaseId: string,
  query: string,
): { rowId: string; blockId?: string } | null {
  const database = findDatabaseBlock(blocks, databaseId);
  const words = foldedText(query.trim());
  if (!database || !words) return null;
  const holds = (text: string) => foldedText(text).includes(words);
  const [name, ...rows] = kindOf(database).searchParts(database);
  if (name?.texts.some((text) => text && holds(text))) return null;
  for (const [index, { texts, blocks: inner = [] }] of rows.entries()) {
    const row = database.rows[index];
    if (!row) break;
    if (holds(texts.join(" · "))) return holds(titleText(database, row)) ? { rowId: row.id } : null;
    const entry = blockSearchEntries(inner).find(({ text }) => holds(text));
    if (entry) return { rowId: row.id, blockId: entry.blockId };
  }
  return null;
}
