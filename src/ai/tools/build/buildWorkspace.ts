/*
 * Turns one plan into a changed workspace: it checks the plan, makes pages and databases, links
 * them, fills in the rows and lays out the main page. The steps share one WorkspaceBuilder, which
 * holds the pages as changed so far, the way from plan keys to database ids, and the counts for
 * the summary. Their order matters, as later steps look up what earlier ones made. A fault in the
 * plan throws, so the caller gets the whole result or none.
 */
import { isTagType } from "../../../database/engine/properties/propertyTypes.ts";
import { createDatabase } from "../../../model/constructors.ts";
import { newId } from "../../../model/ids.ts";
import { createBlock } from "../../../model/kinds/textKinds.ts";
import { findPage } from "../../../model/pageMap.ts";
import { isPasswordLocked } from "../../../model/pageRules.ts";
import type { Block, Column, DatabaseBlock, Page } from "../../../model/records.ts";
import { parseBlockMarkdown } from "../../markdown/parseBlockMarkdown.ts";
import { noSuchPage } from "../edit/editablePage.ts";
import { BuildError, type WritingTool } from "../tool.ts";
import { createToolPage, sameName } from "../toolRecords.ts";
import { buildDashboard } from "../views/buildDashboard.ts";
import { planChoice } from "../views/planChoice.ts";
import { addRows } from "./addRows.ts";
import { checkFormulas } from "./checkFormulas.ts";
import { finishLinks } from "./finishLinks.ts";
import { type PlanRecord, planList, planRecord, planText } from "./planValues.ts";
import { makeColumn, refuseDoubles } from "./properties.ts";
import { type PropertyPlan, readPropertyPlan } from "./propertyPlan.ts";
import { linkRelation, linkRollup } from "./relations.ts";
import { summarizeBuild } from "./summarizeBuild.ts";
import { WorkspaceBuilder } from "./workspaceBuilder.ts";

/**
 * A subpage is recorded twice, by its own parentId and by a block like this on the parent, so code
 * that adds one must see to both.
 */
const pageLink = (pageId: string): Block => ({ id: newId("page-link"), type: "page", pageId });

interface DatabasePlan {
  /**
   * The name that relations and the dashboard of the plan use for this database; builder.keys
   * leads from it to the real id.
   */
  key: string;
  title: string;
  /**
   * Goes to the page made for the database, so it is read only when there are several.
   */
  icon: string;
  properties: PropertyPlan[];
  /** Its view and rows, which are read once the properties stand. */
  rest: PlanRecord;
}

/** Every row is named by its first property, which therefore is a text. */
function withTitleFirst(properties: PropertyPlan[]): PropertyPlan[] {
  // A text in first place stays the title whatever it is called, such as Course.
  if (properties[0]?.type === "text") return properties;
  const isName = ({ name, type }: PropertyPlan) => type === "text" && sameName(name, "Name");
  // Stage, Hours and Course become Name, Stage, Hours, Course. A text called Name further back is
  // moved to the front instead, and the filter by identity keeps it from standing twice.
  const title = properties.find(isName) ?? readPropertyPlan({ name: "Name", type: "text" });
  return [title, ...properties.filter((plan) => plan !== title)];
}

function readDatabasePlan(value: unknown): DatabasePlan {
  const plan = planRecord(value);
  const [key, title] = [planText(plan, "key"), planText(plan, "title")];
  // An entry that is null ends here too, as its key and title read as empty.
  if (!key || !title) throw new BuildError("Every database needs a key and a title.");
  const properties = withTitleFirst(planList(plan.properties).map(readPropertyPlan));
  // Comes after the title is in place, so that an added Name is compared with the planned names as
  // well.
  refuseDoubles(properties);
  return { key, title, icon: planText(plan, "icon"), properties, rest: plan };
}

/** A planned database with its properties, neither linked to others yet nor on a page. */
function makePlanDatabase({ title, properties }: DatabasePlan, builder: WorkspaceBuilder): DatabaseBlock {
  builder.counts.databases++;
  return createDatabase(
    title,
    properties.map((plan) => makeColumn(builder, plan)),
    "table",
  );
}

const firstLayouts = ["table", "board", "list", "gallery", "calendar"] as const;

/** Opens a database in its planned layout. */
function chooseView(builder: WorkspaceBuilder, { key, rest }: DatabasePlan): void {
  const view = planChoice(rest, "view", firstLayouts) ?? "table";
  // Databases are made as tables, so there is nothing to edit, and a groupBy isn't looked up.
  if (view === "table") return;
  const database = builder.get(key);
  const named = planText(rest, "groupBy");
  const fits = ({ type }: Column) => (view === "board" ? isTagType(type) : type === "date");
  // A named property goes before the first that fits, and an unknown name throws. When none fits,
  // id is undefined and the layout is set without a property for it.
  const { id } = (named ? builder.column(database, named) : database.columns.find(fits)) ?? {};
  builder.edit(key, (latest) => ({
    ...latest,
    view,
    ...(id && view === "board" && { boardColumnId: id }),
    ...(id && view === "calendar" && { calendarColumnId: id }),
    ...(view === "gallery" && database.rows.some(({ cover }) => cover) && { galleryCard: "cover" as const }),
  }));
}

/** Puts the databases on their pages: a single one on the main page, several on a page each. Answers the pages made. */
function placeDatabases(builder: WorkspaceBuilder, main: Page, plans: readonly DatabasePlan[]): Page[] {
  const made = plans.map((plan) => ({ plan, database: makePlanDatabase(plan, builder) }));
  // All keys must be known before the first relation is linked, since a plan may point to a
  // database further down.
  for (const { plan, database } of made) builder.keys.set(plan.key, database.id);
  const [only] = made;
  // Answering no pages means that no links follow and that the summary counts the main page alone.
  // A plan without databases skips this and adds just the main page below.
  if (made.length === 1 && only) {
    builder.addPage({ ...main, blocks: [...main.blocks, only.database] });
    return [];
  }
  builder.addPage(main);
  const pages = made.map(({ plan, database }) => createToolPage(plan.title, plan.icon, main.id, [database]));
  for (const page of pages) builder.addPage(page);
  return pages;
}

/** Makes a whole system from one plan: a main page, databases that know each other, their rows and a dashboard. */
export const buildWorkspace: WritingTool = (workspace, plan, context) => {
  const title = planText(plan, "title");
  if (!title) throw new BuildError("The plan needs a title.");
  const parent = findPage(workspace.pages, planText(plan, "parentPageId"));
  // The lock may also lie on a page above the parent. An unknown id passes, as parent is then
  // undefined and the main page goes to the root.
  if (parent && isPasswordLocked(workspace.pages, parent)) throw new BuildError(noSuchPage);
  const plans = planList(plan.databases).map(readDatabasePlan);
  // A key is double when its first place lies before this one: for a, b, a the third entry finds
  // 0, which is less than 2.
  const double = plans.find(({ key }, index) => plans.findIndex((one) => one.key === key) < index);
  if (double) throw new BuildError(`Two databases share the key "${double.key}".`);

  const builder = new WorkspaceBuilder(workspace, context);
  const intro = parseBlockMarkdown(planText(plan, "intro"));
  const main = createToolPage(title, planText(plan, "icon"), parent?.id ?? null, intro);
  const pages = placeDatabases(builder, main, plans);
  // Relations of all databases come before any rollup, because linking one may add its other side
  // to another database, and a rollup may follow just that side.
  for (const { key, properties } of plans)
    for (const property of properties) linkRelation(builder, key, property);
  for (const { key, properties } of plans)
    for (const property of properties) linkRollup(builder, key, property);
  // A row may name rows of a database that is filled later, so the links are settled only once all
  // rows stand.
  for (const { key, rest } of plans) addRows(builder, key, planList(rest.rows));
  finishLinks(builder);
  checkFormulas(builder);
  // Needs the rows, as a gallery looks for covers among them.
  for (const one of plans) chooseView(builder, one);

  const dashboard = buildDashboard(builder, planRecord(plan.dashboard));
  builder.editPage(main.id, (page) => {
    // A single database is already in page.blocks, so the dashboard comes below it.
    const blocks = [...page.blocks, ...dashboard, ...pages.map(({ id }) => pageLink(id))];
    return {
      ...page,
      blocks: blocks.length > 0 ? blocks : [createBlock()],
      ...(dashboard.length > 0 && { fullWidth: true }),
    };
  });
  if (parent)
    builder.editPage(parent.id, (page) => ({ ...page, blocks: [...page.blocks, pageLink(main.id)] }));
  const summary = summarizeBuild(builder, pages.length + 1);
  return { ...builder.finish(main.id, summary), databaseIds: Object.fromEntries(builder.keys) };
};
