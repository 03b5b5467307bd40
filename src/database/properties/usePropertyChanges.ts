import type { Column, DatabaseBlock } from "../../model/records.ts";
import { useDatabaseEditing } from "../../seams/workspaceContexts.ts";
import { deleteProperty, updateProperty } from "../engine/properties/schemaChanges.ts";
import { abandonedPair, pairOf, withoutPair } from "../engine/relations/pairs.ts";
import type { PropertyHost } from "./propertyHost.ts";

const findColumn = ({ columns }: DatabaseBlock, id: string) => columns.find((column) => column.id === id);

/**
 * Changes a property, or deletes it. The other side of a two-way relation hears of it when it loses its pair:
 * it would write links into cells that hold something else by then.
 */
export function usePropertyChanges(view: PropertyHost, columnId: string) {
  const actions = useDatabaseEditing();

  const edit = (change: (latest: DatabaseBlock, column: Column) => DatabaseBlock) => {
    const apply = (latest: DatabaseBlock) => {
      const column = findColumn(latest, columnId);
      return column ? change(latest, column) : latest;
    };
    const before = findColumn(view.block, columnId);
    const isPaired = before && pairOf(before) !== null;
    const pair = isPaired && abandonedPair(before, findColumn(apply(view.block), columnId));
    if (!pair || pair.databaseId === view.block.id || !actions) return view.change(apply);
    actions.updateDatabases((databases) => {
      databases.update(view.block.id, apply);
      databases.update(pair.databaseId, (other) => withoutPair(other, pair.propertyId));
    });
  };

  return {
    change: (change: (column: Column) => Column) =>
      edit((latest, column) => updateProperty(latest, columnId, change(column))),
    remove: () => edit((latest) => deleteProperty(latest, columnId)),
  };
}
