import type { Page } from "../../../model/records.ts";

/** The note that was edited last; of equal ones the first. */
export const latestOf = (notes: readonly Page[]): Page | undefined =>
  notes.reduce<Page | undefined>(
    (latest, note) => (latest && latest.updatedAt >= note.updatedAt ? latest : note),
    undefined,
  );
