/*
 * Connects relations and rollups, once they stand in their database, with what they refer to.
 * `linkRelation` points a column to its target and, for a two-way relation, finds or makes a
 * column there, so that each of the two holds the other's id. `linkRollup` reads the target that a
 * relation was given, so it has to run after it. Databases are replaced by edits, not altered,
 * which is why edits work on the `latest` one they are handed.
 */
import { rollupFunctions } from "../../../database/engine/calculations/calculationMenu.ts";
import { setRelationCells } from "../../../database/engine/relations/setRelationCell.ts";
import { idList } from "../../../model/databaseIndex.ts";
import { newId } from "../../../model/ids.ts";
import { mapShared } from "../../../model/mapShared.ts";
import { freeName } from "../../../model/properties/freeName.ts";
import type { Column, DatabaseBlock } from "../../../model/records.ts";
import { BuildError } from "../tool.ts";
import type { PropertyPlan } from "./propertyPlan.ts";
import type { WorkspaceBuilder } from "./workspaceBuilder.ts";

const withSettings = (
  database: DatabaseBlock,
  columnId: string,
  settings: Partial<Column>,
): DatabaseBlock => ({
  ...database,
  columns: mapShared(database.columns, (column) =>
    column.id === columnId ? { ...column, ...settings } : column,
  ),
});

/** The relation that leads back and belongs to no other property; made when there is none. */
function findOrMakePair(
  builder: WorkspaceBuilder,
  own: DatabaseBlock,
  targetId: string,
  column: Column,
  name: string,
): Column {
  const target = builder.get(targetId);
  // A relation paired with another property is passed over, as taking it would leave that one
  // pointing at a column that no longer points back. The planned reverse name plays no part in the
  // search; it only names a column that is made.
  const found = target.columns.find(
    ({ type, relationDatabaseId, relationPairColumnId: pair }) =>
      type === "relation" && relationDatabaseId === own.id && (!pair || pair === column.id),
  );
  // A found column keeps its id, name and width, and so its cells; only the two fields that lead
  // back are set.
  const pair: Column = {
    ...(found ?? {
      id: newId("col"),
      name: freeName(target.columns, name || own.title.trim() || "Related"),
      type: "relation",
      width: 220,
    }),
    relationDatabaseId: own.id,
    relationPairColumnId: column.id,
  };
  // A column that already led back to this one is no news, so only a fresh pairing is reported.
  if (found && !found.relationPairColumnId)
    builder.joined.push(
      `“${found.name}” in “${target.title || "Untitled"}” becomes the other side of “${column.name}”`,
    );
  builder.edit(targetId, (latest) =>
    found ? withSettings(latest, pair.id, pair) : { ...latest, columns: [...latest.columns, pair] },
  );
  return pair;
}

/** Lets the other side know of the links that a relation held before it was paired. */
function mirrorLinksOf(
  { edits, context }: WorkspaceBuilder,
  { id, rows }: DatabaseBlock,
  propertyId: string,
): void {
  const links = rows
    .map((row) => [row.id, idList(row.cells[propertyId])] as const)
    .filter(([, ids]) => ids.length > 0);
  setRelationCells(edits, { databaseId: id, propertyId }, new Map(links), context.by, true);
}

/** Connects a planned relation, which stands in its database already, with the database that it links to. */
export function linkRelation(builder: WorkspaceBuilder, databaseId: string, plan: PropertyPlan): void {
  const { name, relation } = plan;
  if (!relation) return;
  if (!relation.database) throw new BuildError(`Relation "${name}" needs the database that it links to.`);
  const own = builder.get(databaseId);
  const target = builder.get(relation.database);
  const column = builder.column(own, name);
  // A relation within its own database gets no second column. Unless it is limited to one row,
  // `finishLinks` then enters its links on both rows under the one property.
  const isPaired = relation.twoWay && target.id !== own.id;
  const pair = isPaired ? findOrMakePair(builder, own, target.id, column, relation.reverseName) : undefined;
  builder.edit(own.id, (latest) =>
    withSettings(latest, column.id, {
      relationDatabaseId: target.id,
      ...(pair && { relationPairColumnId: pair.id }),
      ...(relation.isLimited && { relationLimit: "one" }),
    }),
  );
  // Comes last, when both columns name each other. `target` was read before the pairing, which
  // does no harm: a pair just made has no cells in it, and one that was found has the links it
  // held.
  if (pair) mirrorLinksOf(builder, target, pair.id);
  builder.counts.relations++;
}

const functionNames: readonly string[] = rollupFunctions.map(({ fn }) => fn);

/** Lets a planned rollup follow its relation. */
export function linkRollup(
  builder: WorkspaceBuilder,
  databaseId: string,
  { name, rollup }: PropertyPlan,
): void {
  if (!rollup) return;
  const own = builder.get(databaseId);
  const relation = builder.column(own, rollup.relation);
  // A relation without a target is refused as well, since the rolled-up property is looked up in
  // the database that it leads to.
  if (relation.type !== "relation" || !relation.relationDatabaseId)
    throw new BuildError(
      `Rollup "${name}" must follow a relation property; "${relation.name}" is a ${relation.type}.`,
    );
  if (!functionNames.includes(rollup.fn))
    throw new BuildError(
      `Rollup "${name}" has an unknown function "${rollup.fn}". There are: ${functionNames.join(", ")}.`,
    );
  const target = builder.column(builder.get(relation.relationDatabaseId), rollup.property);
  builder.edit(own.id, (latest) =>
    withSettings(latest, builder.column(latest, name).id, {
      rollup: { relationColumnId: relation.id, targetColumnId: target.id, fn: rollup.fn },
    }),
  );
  builder.counts.rollups++;
}
