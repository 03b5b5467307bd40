import type {
  ModuleConfig,
  ModuleKind,
  ModuleNarrow,
  ModuleOptions,
  ModuleRole,
  ModuleRoles,
  ModuleSource,
} from "../../database/engine/modules/moduleConfig.ts";
import { type ModuleNotes, openDatabase } from "../../database/engine/modules/moduleNotes.ts";
import { guessRoles } from "../../database/engine/modules/sources/moduleRoles.ts";

/** A change to a tile. It works on the newest configuration: somebody else may have changed it meanwhile. */
export type ConfigChange = (config: ModuleConfig) => ModuleConfig;

/** A member that is not set is left out. */
function withMember<Fields extends object, Key extends keyof Fields>(
  fields: Fields | undefined,
  key: Key,
  value: Fields[Key] | "",
): Fields {
  const { [key]: _before, ...others } = fields ?? ({} as Fields);
  return (value === "" || value === undefined ? others : { ...others, [key]: value }) as Fields;
}

export const withOption =
  <Key extends keyof ModuleOptions>(key: Key, value: ModuleOptions[Key] | ""): ConfigChange =>
  (config) => ({ ...config, options: withMember<ModuleOptions, Key>(config.options, key, value) });

export const withRole =
  (role: ModuleRole, columnId: string | undefined): ConfigChange =>
  (config) => ({ ...config, roles: withMember<ModuleRoles, ModuleRole>(config.roles, role, columnId) });

export const withNarrow =
  <Key extends keyof ModuleNarrow>(key: Key, value: ModuleNarrow[Key]): ConfigChange =>
  (config) => ({ ...config, narrow: withMember<ModuleNarrow, Key>(config.narrow, key, value) });

export const withTitle =
  (title: string): ConfigChange =>
  (config) =>
    withMember<ModuleConfig, "title">(config, "title", title);

export const withReduce =
  (reduce: string): ConfigChange =>
  (config) => ({ ...config, reduce });

export const withSource =
  (source: ModuleSource, roles?: ModuleRoles): ConfigChange =>
  (config) => ({ ...config, source, ...(roles && { roles }) });

/** One change after another. */
export const inTurn =
  (...changes: readonly ConfigChange[]): ConfigChange =>
  (config) =>
    changes.reduce((now, change) => change(now), config);

/** The tile as one about the row on whose page it stands. */
export function connectRecord(notes: ModuleNotes, databaseId: string): ConfigChange {
  const entry = openDatabase(notes, databaseId);
  return withSource({ kind: "record" }, entry ? guessRoles(entry.block) : {});
}

/** The kinds that can be about one row and nothing else. */
export const readsRecord = (kind: ModuleKind): boolean => kind === "countdown" || kind === "spotlight";

export const connectDailyNotes: ConfigChange = withSource({ kind: "daily-notes" }, {});
