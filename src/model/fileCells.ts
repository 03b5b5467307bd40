import type { CellValue, ColumnType, MediaRef } from "./records.ts";

/** A file in a cell or block: a copy in the desktop shell's cache, in a file store, or both. */
export interface FileAttachment {
  /** Empty when the file lives only in a file store. */
  fileId: string;
  ref?: MediaRef;
  name: string;
  size: number;
}

function readAttachment(value: unknown): FileAttachment | null {
  if (typeof value !== "object" || value === null) return null;
  const { fileId, ref, name, size } = value as Record<string, unknown>;
  if (typeof name !== "string" || typeof fileId !== "string") return null;
  if (ref !== undefined && typeof ref !== "string") return null;
  return { fileId, ...(ref !== undefined && { ref }), name, size: typeof size === "number" ? size : 0 };
}

function parseEntry(entry: unknown): FileAttachment | null {
  if (typeof entry !== "string") return null;
  try {
    return readAttachment(JSON.parse(entry));
  } catch {
    return null;
  }
}

export function parseFileCells(cell: unknown): FileAttachment[] {
  if (!Array.isArray(cell)) return [];
  return cell.map(parseEntry).filter((attachment) => attachment !== null);
}

export function serializeFileCells(attachments: readonly FileAttachment[]): string[] {
  return attachments.map(({ fileId, ref, name, size }) =>
    JSON.stringify({ fileId, ...(ref !== undefined && { ref }), name, size }),
  );
}

/** The text of a cell for lists and search. */
export function cellText(type: ColumnType, value: CellValue | undefined): string {
  if (type === "files")
    return parseFileCells(value)
      .map((file) => file.name)
      .join(", ");
  if (Array.isArray(value)) return value.join(", ");
  return value === undefined || value === null ? "" : String(value);
}

/**
 * A copy of any part of a workspace in which every attachment, in cells and in file blocks, went
 * through a function: references change when pages move between workspaces.
 */
export function mapAttachments<Value>(
  value: Value,
  change: (attachment: FileAttachment) => FileAttachment,
): Value {
  const walk = (part: unknown): unknown => {
    if (typeof part === "string") {
      const attachment = part.startsWith('{"fileId"') ? parseEntry(part) : null;
      return attachment ? serializeFileCells([change(attachment)])[0] : part;
    }
    if (Array.isArray(part)) return part.map(walk);
    if (typeof part !== "object" || part === null) return part;

    const copy = Object.fromEntries(Object.entries(part).map(([key, inner]) => [key, walk(inner)]));
    if (copy.type !== "file" || typeof copy.fileId !== "string") return copy;
    const changed = change({
      fileId: copy.fileId,
      ...(typeof copy.ref === "string" && { ref: copy.ref }),
      name: typeof copy.name === "string" ? copy.name : "",
      size: typeof copy.size === "number" ? copy.size : 0,
    });
    const { ref: _oldRef, ...rest } = copy;
    return { ...rest, fileId: changed.fileId, ...(changed.ref !== undefined && { ref: changed.ref }) };
  };
  return walk(value) as Value;
}

export function listAttachments(value: unknown): FileAttachment[] {
  const found: FileAttachment[] = [];
  mapAttachments(value, (attachment) => {
    found.push(attachment);
    return attachment;
  });
  return found;
}
