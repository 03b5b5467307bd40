import type { Column } from "../../model/records.ts";
import { TextField } from "../../ui/fields/TextField.tsx";
import type { DatabaseView } from "../views/databaseView.ts";
import type { PropertyHost } from "./propertyHost.ts";

export interface PropertyEditorProps {
  view: PropertyHost;
  column: Column;
  /** Opens the side panel of a relation or button property (`PropertyPanel`). */
  onOpenPanel(): void;
  onClose(): void;
  /** Given by a table: there properties are sorted by, calculated, hidden, grouped by, frozen and copied, too. */
  table?: { view: DatabaseView; onShowFilters(): void };
}

/** Everything there is to set about a property; it stands in a floating menu under its name. */
export function PropertyEditor({ view, column, onClose }: PropertyEditorProps) {
  return (
    <TextField
      aria-label="Property name"
      placeholder="Property name"
      data-autofocus="select"
      value={column.name}
      onChange={({ target: { value: name } }) =>
        view.change((latest) => ({
          ...latest,
          columns: latest.columns.map((one) => (one.id === column.id ? { ...one, name } : one)),
        }))
      }
      onKeyDown={(event) => {
        if (event.key === "Enter") onClose();
      }}
    />
  );
}
