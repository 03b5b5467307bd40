import { activeViewIdOf, applyViews, listViews } from "../../../model/blocks/savedViews.ts";
import type { DatabaseBlock, ViewLayout } from "../../../model/records.ts";
import { planList, planRecord, planText, planTexts } from "../build/planValues.ts";
import { WorkspaceBuilder } from "../build/workspaceBuilder.ts";
import { BuildError, type WritingTool } from "../tool.ts";
import { buildView } from "../views/buildView.ts";
import { isPlanned } from "../views/planChoice.ts";
import { findNamed, tellApart } from "./findNamed.ts";
import { mergeViewLayout } from "./mergeViewLayout.ts";

const nameOf = ({ name }: ViewLayout) => name;
const namesOf = (tabs: readonly ViewLayout[]) => tabs.map(({ name }) => name).join(", ");

/** The tab that a call means, if there is one. */
function findTab(
  { title }: DatabaseBlock,
  tabs: readonly ViewLayout[],
  name: string,
): ViewLayout | undefined {
  const named = findNamed(tabs, name, nameOf);
  if (named.length <= 1) return named[0];
  throw new BuildError(
    `${named.length} views of "${title}" are named "${name}".${tellApart(named, ({ view }) => view)}`,
  );
}

/** Adds, changes and removes the tabs above a database. */
export const editViews: WritingTool = (workspace, args, context) => {
  const builder = new WorkspaceBuilder(workspace, context);
  const database = builder.get(args.database);
  const [plans, removed] = [planList(args.views).map(planRecord), planTexts(args.remove)];
  if (plans.length === 0 && removed.length === 0 && !isPlanned(args, "open"))
    throw new BuildError("Name at least one view to add, change or remove.");

  let tabs = listViews(database);
  const doubled: string[] = [];
  for (const name of removed) {
    const gone = findNamed(tabs, name, nameOf);
    const rest = tabs.filter((tab) => !gone.includes(tab));
    if (gone.length > 1) doubled.push(`Remove ${gone.length} views called “${name}”`);
    if (gone.length === 0)
      throw new BuildError(`"${database.title}" has no view "${name}". Its views: ${namesOf(tabs)}.`);
    tabs = rest;
  }
  for (const plan of plans) {
    const name = planText(plan, "name");
    if (!name) throw new BuildError("Every view needs a name.");
    const tab = findTab(database, tabs, name);
    const { layout } = buildView(builder, { ...plan, database: database.id }, tab);
    tabs = tab
      ? tabs.with(tabs.indexOf(tab), { ...mergeViewLayout(tab, layout, plan), name: tab.name })
      : [...tabs, layout];
  }
  if (tabs.length === 0) throw new BuildError("A database keeps at least one view.");

  const open = planText(args, "open");
  const shown = open ? findTab(database, tabs, open) : undefined;
  if (open && !shown) throw new BuildError(`There is no view "${open}" to open. Views: ${namesOf(tabs)}.`);
  builder.edit(database.id, (latest) => applyViews(latest, tabs, shown?.id ?? activeViewIdOf(latest)));
  const page = builder.pageOf(database.id);
  return builder.finish(page?.id ?? "", [
    ...doubled,
    `Views of “${database.title || "Untitled"}”: ${namesOf(tabs)}`,
  ]);
};
