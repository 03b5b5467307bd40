import type { DatabaseBlock } from "../../../../model/records.ts";
import type { AgendaSourceItem, ModuleConfig, ModuleKind, ModuleRoles } from "../moduleConfig.ts";
import { guessRoles } from "./moduleRoles.ts";

/** What a tile of each kind can become. */
export const relatedKinds: Readonly<Record<ModuleKind, readonly ModuleKind[]>> = {
  countdown: ["agenda", "timeline"],
  agenda: ["countdown", "timeline"],
  timeline: ["countdown", "agenda"],
  number: ["progress"],
  progress: ["number"],
  clock: [],
  habits: [],
  breakdown: [],
  spotlight: [],
  launcher: [],
};

/** Roles without those that nothing plays. */
const playedRoles = (roles: { [Role in keyof ModuleRoles]: string | undefined }): ModuleRoles =>
  Object.fromEntries(Object.entries(roles).filter(([, id]) => id !== undefined));

/** A chosen row stays behind with its database: without it the tile begins as its kind does. */
function withoutLostRow(config: ModuleConfig, database: DatabaseBlock): ModuleConfig {
  const { pinned, ...narrow } = config.narrow ?? {};
  if (!pinned || database.rows.some(({ id }) => pinned.includes(id))) return config;
  const { pick, ...options } = config.options ?? {};
  return { ...config, narrow, ...(pick === "pinned" && { options }) };
}

function connectAgenda(config: ModuleConfig, database: DatabaseBlock): ModuleConfig {
  const { date, done, repeat } = guessRoles(database);
  const before = config.source?.kind === "databases" ? config.source.items : [];
  const item: AgendaSourceItem = {
    databaseId: database.id,
    dateId: date ?? "",
    ...(done && { doneId: done }),
  };
  const items = [...before.filter(({ databaseId }) => databaseId !== database.id), item];
  return {
    ...config,
    source: { kind: "databases", items },
    roles: repeat ? { repeat } : (config.roles ?? {}),
  };
}

/** The tile over a database, ready to work as far as its properties allow. An agenda takes it in addition. */
export function connectDatabase(config: ModuleConfig, database: DatabaseBlock): ModuleConfig {
  if (config.module === "agenda") return connectAgenda(config, database);
  const roles = guessRoles(database);
  return {
    ...withoutLostRow(config, database),
    source: { kind: "database", databaseId: database.id },
    roles,
    ...(config.module === "number" && { reduce: roles.value ? "sum" : "count" }),
  };
}

/**
 * The tile as one of another kind, over the same rows. The database is the one it reads, an agenda's first, as
 * far as it is known.
 */
export function changeModuleKind(
  config: ModuleConfig,
  kind: ModuleKind,
  database?: DatabaseBlock,
): ModuleConfig {
  const { reduce: _figure, ...rest } = config;
  const changed: ModuleConfig = { ...rest, module: kind };
  const { source, roles = {} } = config;
  const guessed = database ? guessRoles(database) : {};

  if (kind === "agenda" && source?.kind === "database") {
    const { databaseId, rows } = source;
    const item: AgendaSourceItem = {
      databaseId,
      dateId: roles.date ?? guessed.date ?? "",
      ...(roles.done && { doneId: roles.done }),
      ...(rows && { rows }),
    };
    return {
      ...changed,
      source: { kind: "databases", items: [item] },
      roles: playedRoles({ repeat: roles.repeat }),
    };
  }
  const [first] = source?.kind === "databases" ? source.items : [];
  if ((kind === "countdown" || kind === "timeline") && first) {
    const { databaseId, dateId, doneId, rows } = first;
    return {
      ...(database ? withoutLostRow(changed, database) : changed),
      source: { kind: "database", databaseId, ...(rows && { rows }) },
      roles: playedRoles({ name: guessed.name, date: dateId, done: doneId, repeat: roles.repeat }),
    };
  }
  if (kind === "progress") {
    return { ...changed, roles: playedRoles({ ...roles, done: roles.done ?? guessed.done }) };
  }
  if (kind === "number") return { ...changed, reduce: roles.value ? "sum" : "count" };
  return changed;
}
