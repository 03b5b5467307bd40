import { ApiError } from "../frame/apiError.ts";
import { isFields } from "../sync/documentShapes.ts";

/**
 * A page as JSON text for strangers: rows of databases lose their comments, and those behind the notes
 * password also what is written in them.
 */
export function textForStrangers(page: object): string {
  try {
    return JSON.stringify(page, withoutPrivateParts);
  } catch {
    // Nested more deeply than any page: writing it runs out of stack.
    throw new ApiError("bad_request");
  }
}

function withoutPrivateParts(key: string, value: unknown): unknown {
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
