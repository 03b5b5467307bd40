import type { Row, Time } from "../../../model/records.ts";

/** Whose name an edit of rows carries, and its time. */
export interface Signature {
  /** Undefined where nobody is signed in. */
  userId: string | undefined;
  now: Time;
}

/** The row as somebody left it. */
export function stampRow(row: Row, { userId, now }: Signature): Row {
  const { updatedBy: _before, ...rest } = row;
  return { ...rest, updatedAt: now, ...(userId !== undefined && { updatedBy: userId }) };
}
