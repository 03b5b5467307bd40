import type {
  AgendaSourceItem,
  ModuleConfig,
  ModuleNarrow,
  ModuleRoles,
} from "../../../database/engine/modules/moduleConfig.ts";
import { newId } from "../../../model/ids.ts";
import type { AddonBlock, DatabaseBlock } from "../../../model/records.ts";
import { type PlanRecord, planList, planText } from "../build/planValues.ts";
import type { WorkspaceBuilder } from "../build/workspaceBuilder.ts";
import { BuildError } from "../tool.ts";
import { buildFilters, buildSort } from "./buildFilters.ts";
import { type ModuleParts, moduleParts, planNumber } from "./moduleParts.ts";
import { planChoice } from "./planChoice.ts";
import { builtModules, moduleLabels, RolePicker } from "./RolePicker.ts";

/** The databases of an agenda. What the plan names are properties of the first. */
function agendaItems(own: RolePicker): AgendaSourceItem[] {
  const { builder, type, plan } = own;
  const others = planList(plan.more).map((more) => new RolePicker(builder, type, builder.get(more), {}));
  return [own, ...others].map((pick) => {
    const doneId = pick.find("done");
    return { databaseId: pick.database.id, dateId: pick.need("date"), ...(doneId && { doneId }) };
  });
}

function buildNarrow(builder: WorkspaceBuilder, database: DatabaseBlock, plan: PlanRecord): ModuleNarrow {
  const [filters, sort] = [buildFilters(builder, database, plan), buildSort(builder, database, plan)];
  return { ...(filters?.length && { filters }), ...(sort && { sort }) };
}

/** A dashboard tile that shows live what a database holds. The module is the part of the plan that tells its kind. */
export function buildModule(builder: WorkspaceBuilder, plan: PlanRecord, module: PlanRecord): AddonBlock {
  const type = planChoice(module, "type", builtModules);
  if (!type)
    throw new BuildError(
      `There is no module "${planText(module, "type")}". Modules: ${builtModules.join(", ")}.`,
    );
  if (!planText(plan, "database"))
    throw new BuildError(`Say which database the ${moduleLabels[type].label} module reads.`);
  const database = builder.get(plan.database);
  const pick = new RolePicker(builder, type, database, module);
  const { roles, reduce, options } = moduleParts[type](pick);

  const isAgenda = type === "agenda";
  const played: ModuleParts["roles"] = {
    ...(!isAgenda && { name: database.columns[0]?.id }),
    ...roles,
    ...(planText(module, "repeat") && { repeat: pick.need("repeat") }),
  };
  const limit = planNumber(module, "limit");
  const narrow: ModuleNarrow = {
    ...(!isAgenda && buildNarrow(builder, database, plan)),
    ...(limit !== undefined && { limit }),
  };
  const title = planText(plan, "name");
  const config: ModuleConfig = {
    v: 1,
    module: type,
    source: isAgenda
      ? { kind: "databases", items: agendaItems(pick) }
      : { kind: "database", databaseId: database.id },
    roles: Object.fromEntries(Object.entries(played).filter(([, id]) => id)) as ModuleRoles,
    ...(reduce && { reduce }),
    ...(Object.keys(narrow).length > 0 && { narrow }),
    ...(options && { options }),
    ...(title && { title }),
  };
  builder.counts.modules++;
  return {
    id: newId("addon"),
    type: "addon",
    addon: "modules",
    kind: "module",
    schemaVersion: 1,
    data: config,
    text: `${moduleLabels[type].label} · ${title || database.title || "Untitled"}`,
  };
}
