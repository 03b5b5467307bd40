/*
 * Changes one database in a fixed order: its name, its properties, then its rows, after which
 * links are settled and formulas tried. The steps work on one WorkspaceBuilder, and the summary is
 * put together from what they recorded there.
 */
import type { WritingTool } from "../tool.ts";
import { sameName } from "../toolRecords.ts";
import { addRows } from "./addRows.ts";
import { checkFormulas } from "./checkFormulas.ts";
import { finishLinks } from "./finishLinks.ts";
import { planList, planText } from "./planValues.ts";
import { addColumns } from "./properties.ts";
import { readPropertyPlan } from "./propertyPlan.ts";
import { summarizeBuild } from "./summarizeBuild.ts";
import { WorkspaceBuilder } from "./workspaceBuilder.ts";

/** Gives a database a new name; the page that was called the same goes with it. */
function rename(builder: WorkspaceBuilder, databaseId: string, title: string): string[] {
  const { title: before } = builder.get(databaseId);
  // A title that is missing or the same leaves the page alone too.
  if (!title || title === before) return [];
  builder.edit(databaseId, (database) => ({ ...database, title }));
  const page = builder.pageOf(databaseId);
  // Compares with the title from before the edit: page "items " follows Items to Goods, while a
  // page with a name of its own keeps it.
  if (page && sameName(page.title, before)) builder.editPage(page.id, (current) => ({ ...current, title }));
  return [`Rename “${before || "Untitled"}” to “${title}”`];
}

/** Grows or reshapes a database that is there: its name, properties and rows. */
export const extendDatabase: WritingTool = (workspace, args, context) => {
  const builder = new WorkspaceBuilder(workspace, context);
  // The id is taken first, because a reference by title would no longer find the database once it
  // is renamed.
  const { id } = builder.get(args.database);
  const renamed = rename(builder, id, planText(args, "title"));
  // Comes before the rows, so that they can fill properties added in the same call.
  addColumns(builder, id, planList(args.properties).map(readPropertyPlan));
  addRows(builder, id, planList(args.rows));
  finishLinks(builder);
  checkFormulas(builder);
  const { changed } = builder;
  return builder.finish(builder.pageOf(id)?.id ?? "", [
    ...renamed,
    ...summarizeBuild(builder, 0),
    ...(changed.length > 0 ? [`Changed properties: ${changed.join(", ")}`] : []),
  ]);
};
