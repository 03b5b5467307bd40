/*
 * Lists the rows that selectRows gives for a database and saves the picked one as the only pinned
 * id. If the database can't be opened, there is no selection and the list holds just its
 * placeholder.
 */
import { openDatabase } from "../../../database/engine/modules/moduleNotes.ts";
import { rowNamer } from "../../../database/engine/modules/rows/rowTexts.ts";
import { selectRows } from "../../../database/engine/modules/rows/selectRows.ts";
import { Select } from "../../../ui/fields/Select.tsx";
import { withNarrow } from "../configChanges.ts";
import type { DatabaseSettings } from "./tileSettings.ts";

/** Chooses the one row that a tile shows, among those that may be seen. */
export function RecordField({ config, notes, database, change }: DatabaseSettings) {
  const entry = openDatabase(notes, database.id);
  const selection = entry && selectRows(notes, entry, new Date(), { tile: "names" });
  const nameOf = selection && rowNamer(selection, undefined);
  const rows = selection?.rows ?? [];
  const chosen = config.narrow?.pinned?.[0] ?? "";
  // A pinned id may point to a row outside the selection. The field then shows the placeholder,
  // which leaves the list once a listed row is chosen and is never saved itself.
  const isThere = rows.some(({ id }) => id === chosen);
  return (
    <Select
      label="Chosen record"
      value={isThere ? chosen : ""}
      options={[
        ...(isThere ? [] : [{ value: "", label: "Choose…" }]),
        ...rows.map((row) => ({ value: row.id, label: nameOf?.(row) ?? "", isOwnText: true })),
      ]}
      onChange={(id) => id && change(withNarrow("pinned", [id]))}
    />
  );
}
