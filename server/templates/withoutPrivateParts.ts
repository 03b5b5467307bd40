import { isFields } from "../sync/documentShapes.ts";

/**
 * Writes a page for strangers, as the replacer of `JSON.stringify`: rows of databases lose their comments,
 * and those behind the notes password also what is written in them.
 */
export function withoutPrivateParts(key: string, value: unknown): unknown {
  if (!Array.isArray(value) || (key !== "rows" && key !== "templates")) return value;
  return value.map((row) => {
    // The rows of simple tables are lists of texts.
    if (!isFields(row)) return row;
    const { comments: _comments, ...shown } = row;
    if (!row.passwordLocked) return shown;
    const { blocks: _blocks, ...titleOnly } = shown;
    return titleOnly;
  });
}
