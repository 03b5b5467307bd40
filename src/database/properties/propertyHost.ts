import type { Column } from "../../model/records.ts";
import { updateProperty } from "../engine/properties/schemaChanges.ts";
import type { DatabaseView } from "../views/databaseView.ts";

/** What the menus and panels of a property need of the view around them; the page of a row makes a small one. */
export type PropertyHost = Pick<DatabaseView, "block" | "databases" | "change">;

/** Changes a property as it is by then, and its cells with it when it becomes another type. */
export function changeProperty(
  view: Pick<PropertyHost, "change">,
  columnId: string,
  change: (column: Column) => Column,
): void {
  view.change((latest) => {
    const column = latest.columns.find(({ id }) => id === columnId);
    return column ? updateProperty(latest, columnId, change(column)) : latest;
  });
}
