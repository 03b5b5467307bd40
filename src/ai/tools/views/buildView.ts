import { isTagType } from "../../../database/engine/properties/propertyTypes.ts";
import { newId } from "../../../model/ids.ts";
import type {
  ChartSettings,
  DatabaseBlock,
  DatabaseLayout,
  ViewBlock,
  ViewFields,
} from "../../../model/records.ts";
import { type PlanRecord, planList, planRecord, planText } from "../build/planValues.ts";
import type { WorkspaceBuilder } from "../build/workspaceBuilder.ts";
import { BuildError } from "../tool.ts";
import { buildFilters, buildSort } from "./buildFilters.ts";
import { isPlanned, planChoice } from "./planChoice.ts";

export const viewLayouts = ["table", "board", "list", "gallery", "calendar", "chart"] as const;
export const chartTypes = ["bar", "line", "donut", "number"] as const;
export const chartFunctions = ["count", "sum", "average", "median", "min", "max"] as const;
export const dateBuckets = ["day", "week", "month", "year"] as const;

function plannedLayout(plan: PlanRecord, saved: DatabaseLayout = "table"): DatabaseLayout {
  const name = planText(plan, "view");
  if (!name) return isPlanned(plan, "chart") ? "chart" : saved;
  const layout = planChoice(plan, "view", viewLayouts);
  if (layout) return layout;
  throw new BuildError(`There is no view "${name}". Views: ${viewLayouts.join(", ")}.`);
}

/** Where each layout keeps the property that a plan groups by. The others group by none. */
const groupingFields: { readonly [Layout in DatabaseLayout]?: keyof ViewFields } = {
  board: "boardColumnId",
  calendar: "calendarColumnId",
  table: "groupColumnId",
};

/** Finds the property that a field of a plan names, if it names any. */
type FindId = (plan: PlanRecord, field: string) => string | undefined;

/** A chart as planned. What the plan leaves out is as it was in the chart that is there. */
function buildChart(plan: PlanRecord, idOf: FindId, saved: ChartSettings = {}): ChartSettings {
  const groupColumnId = isPlanned(plan, "groupBy") ? idOf(plan, "groupBy") : saved.groupColumnId;
  const valueColumnId = isPlanned(plan, "measure") ? idOf(plan, "measure") : saved.valueColumnId;
  const dateBucket = planChoice(plan, "dateBucket", dateBuckets) ?? saved.dateBucket;
  const savedFunction = saved.valueColumnId ? saved.fn : undefined;
  return {
    type: planChoice(plan, "type", chartTypes) ?? saved.type ?? "bar",
    ...(groupColumnId && { groupColumnId }),
    ...(dateBucket && { dateBucket }),
    ...(valueColumnId && { valueColumnId }),
    fn: valueColumnId ? (planChoice(plan, "function", chartFunctions) ?? savedFunction ?? "sum") : "count",
  };
}

function colorColumn(builder: WorkspaceBuilder, database: DatabaseBlock, plan: PlanRecord): string {
  const { id, name, type } = builder.column(database, plan.colorBy);
  if (isTagType(type)) return id;
  throw new BuildError(
    `Events are coloured by a select, status or multiselect property; "${name}" is a ${type}.`,
  );
}

/** A live view of a database, as a model planned it: a new one, or `saved` with changes. */
export function buildView(builder: WorkspaceBuilder, plan: PlanRecord, saved?: ViewFields): ViewBlock {
  if (isPlanned(plan, "module"))
    throw new BuildError(
      "Modules go on dashboard pages (add_dashboard, build_workspace's dashboard), not in a database's view tabs.",
    );
  const database = builder.get(plan.database);
  const idOf: FindId = (source, field) =>
    planText(source, field) ? builder.column(database, source[field]).id : undefined;
  const view = plannedLayout(plan, saved?.view);
  const [groupedBy, groupingField] = [idOf(plan, "groupBy"), groupingFields[view]];
  const [filters, sort] = [buildFilters(builder, database, plan), buildSort(builder, database, plan)];
  const shown = isPlanned(plan, "properties")
    ? planList(plan.properties).map((name) => builder.column(database, name).id)
    : undefined;
  const hidden = shown && database.columns.slice(1).filter(({ id }) => !shown.includes(id));
  builder.counts.views++;
  return {
    id: newId("view"),
    type: "view",
    databaseId: database.id,
    layout: {
      id: newId("view"),
      name: isPlanned(plan, "name") ? planText(plan, "name") : database.title,
      view,
      ...(groupedBy && groupingField && { [groupingField]: groupedBy }),
      ...(isPlanned(plan, "chart") && { chart: buildChart(planRecord(plan.chart), idOf, saved?.chart) }),
      ...(filters && { filters }),
      ...(sort && { sort }),
      ...(hidden && { hiddenColumnIds: hidden.map(({ id }) => id) }),
      ...(isPlanned(plan, "cardCover") && { galleryCard: plan.cardCover === true ? "cover" : "content" }),
      ...(planText(plan, "colorBy") && { colorColumnId: colorColumn(builder, database, plan) }),
    },
  };
}
