import { localize } from "../../../../i18n/localize.ts";
import type { RowSelection } from "../rows/selectRows.ts";

/** Stands for a chosen row behind the notes password, and says no more than that there is one. */
export const lockedRow = ({ database, pageId }: RowSelection, rowId: string) => ({
  rowId,
  databaseId: database.id,
  pageId,
  name: localize("Locked"),
  locked: true as const,
});
