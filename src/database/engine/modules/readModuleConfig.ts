/*
 * Turns unknown block data into a typed tile configuration by giving each known member a small
 * reader that returns a usable value or undefined. `readFields` applies a table of such readers to
 * a record, and the readers for sources, roles, narrowing and options are nested in the table for
 * the whole configuration. `readModuleConfig` is the way in: it refuses what is no record, then
 * keeps the outcome per data object in a weak map. Data must therefore be replaced and not changed
 * in place, or the earlier reading is returned.
 */
import {
  type AgendaSourceItem,
  type ModuleConfig,
  type ModuleKind,
  type ModuleNarrow,
  type ModuleOptions,
  type ModuleRoles,
  type ModuleSource,
  moduleKinds,
  type PageChoice,
  type RowsSetting,
  roleTypes,
} from "./moduleConfig.ts";

/*
 * What stands in a block may come from anywhere: an import, a program, another version. Members of a wrong shape
 * count as missing. Members that nobody knows stay, since the next change writes the whole record back.
 */

type Fields = Readonly<Record<string, unknown>>;
/** Gives a member as it may be used, or undefined. */
type Read<Value> = (value: unknown) => Value | undefined;

/**
 * Arrays are ruled out because `typeof` calls them objects too, and roles given as `[]` must count
 * as missing.
 */
const isRecord = (value: unknown): value is Fields =>
  typeof value === "object" && value !== null && !Array.isArray(value);

/** A record whose known members are those that could be read. */
function readFields<Known extends object>(
  value: unknown,
  readers: { [Key in keyof Known]-?: Read<Known[Key]> },
) {
  if (!isRecord(value)) return undefined;
  // Works on a shallow copy, so the block's own data stays untouched while members are corrected
  // or removed.
  const fields: Record<string, unknown> = { ...value };
  for (const [name, read] of Object.entries<Read<unknown>>(readers)) {
    if (!(name in fields)) continue;
    const member = read(fields[name]);
    // Removes the key itself, so that no member set to undefined is left behind in the record.
    if (member === undefined) delete fields[name];
    else fields[name] = member;
  }
  return fields as Partial<Known>;
}

const text: Read<string> = (value) => (typeof value === "string" ? value : undefined);
/**
 * `||` also turns an empty string into undefined, so an id that is present is not empty.
 */
const id: Read<string> = (value) => text(value) || undefined;
const flag: Read<boolean> = (value) => (typeof value === "boolean" ? value : undefined);
/**
 * `Number.isFinite` does not convert, so the text "5" is refused along with NaN and the
 * infinities.
 */
const number: Read<number> = (value) => (Number.isFinite(value) ? (value as number) : undefined);
const texts: Read<string[]> = (value) =>
  Array.isArray(value) ? value.filter((item) => typeof item === "string") : undefined;

/** A whole number between two others. */
const whole =
  (least: number, most: number): Read<number> =>
  (value) => {
    const count = number(value);
    // Rounds first and limits afterwards, so the result stays within whole bounds: with 1 to 100,
    // 2.6 gives 3 and 0.2 gives 1.
    return count === undefined ? undefined : Math.min(most, Math.max(least, Math.round(count)));
  };

const itemCount = whole(1, 100);
const dayCount = whole(0, 36_600);

const rowsSetting: Read<RowsSetting> = (value) => {
  if (value === "all" || value === "as-shown") return value;
  const viewId = isRecord(value) ? id(value.viewId) : undefined;
  return viewId === undefined ? undefined : { viewId };
};

const agendaItem: Read<AgendaSourceItem> = (value) => {
  const item = readFields<AgendaSourceItem>(value, {
    databaseId: id,
    dateId: text,
    doneId: id,
    rows: rowsSetting,
  });
  // The database is what an item cannot do without. A missing date property becomes "" instead, so
  // `{ databaseId: "d", dateId: 4 }` is kept with an empty `dateId`.
  return item?.databaseId ? { ...item, databaseId: item.databaseId, dateId: item.dateId ?? "" } : undefined;
};

const pageChoices: readonly PageChoice[] = ["favorites", "recent", "today", "chosen"];

/**
 * Reads all candidate members up front, then builds a new source from those its kind uses.
 * Spreading `rows && { rows }` adds no key when the setting could not be read, so a bad `rows`
 * costs the setting and not the source.
 */
const source: Read<ModuleSource> = (value) => {
  if (!isRecord(value)) return undefined;
  const databaseId = id(value.databaseId);
  const rows = rowsSetting(value.rows);
  const pageId = id(value.pageId);
  const which = pageChoices.find((choice) => choice === value.which);
  const pageIds = texts(value.pageIds);
  switch (value.kind) {
    case "database":
      return databaseId ? { kind: "database", databaseId, ...(rows && { rows }) } : undefined;
    case "databases":
      return Array.isArray(value.items)
        ? { kind: "databases", items: value.items.map(agendaItem).filter((item) => item !== undefined) }
        : undefined;
    case "pages":
      return which && { kind: "pages", which, ...(pageIds && { pageIds }) };
    case "todos":
      return pageId ? { kind: "todos", pageId } : undefined;
    case "record":
    case "daily-notes":
      return { kind: value.kind };
    default:
      return undefined;
  }
};

/**
 * Builds its readers from the keys of `roleTypes`, so a role added there is read here as well.
 */
const roles: Read<ModuleRoles> = (value) =>
  readFields<ModuleRoles>(
    value,
    Object.fromEntries(Object.keys(roleTypes).map((role) => [role, id])) as Record<
      keyof ModuleRoles,
      Read<string>
    >,
  );

const filters: Read<NonNullable<ModuleNarrow["filters"]>> = (value) =>
  Array.isArray(value)
    ? value.flatMap((rule) => {
        const columnId = isRecord(rule) && id(rule.columnId);
        // A rule without a column cannot be applied to anything and is dropped, while its other
        // members fall back to "". `flatMap` lets one rule yield either nothing or one entry.
        if (!columnId) return [];
        const [own, operator, wanted] = [text(rule.id), text(rule.operator), text(rule.value)];
        return [{ id: own ?? "", columnId, operator: operator ?? "", value: wanted ?? "" }];
      })
    : undefined;

const narrow: Read<ModuleNarrow> = (value) =>
  readFields<ModuleNarrow>(value, {
    pinned: texts,
    limit: itemCount,
    filters,
    sort: (sort) => (isRecord(sort) ? (sort as ModuleNarrow["sort"]) : undefined),
  });

const options: Read<ModuleOptions> = (value) =>
  readFields<ModuleOptions>(value, {
    overdueDays: dayCount,
    repeat: text,
    doneValues: texts,
    target: number,
    compare: text,
    days: whole(1, 366),
    weeks: whole(1, 104),
    limit: itemCount,
    pick: text,
    props: texts,
    style: text,
    units: text,
    zone: text,
    warnDays: dayCount,
    urgentDays: dayCount,
  });

const kind: Read<ModuleKind> = (value) => moduleKinds.find((known) => known === value);

/**
 * Holds the data weakly, so an entry can be collected together with the block data it was read
 * from.
 */
const known = new WeakMap<object, ModuleConfig | null>();

function read(data: object): ModuleConfig | null {
  const config = readFields<ModuleConfig>(data, {
    v: number,
    module: kind,
    sample: flag,
    title: text,
    source,
    roles,
    reduce: text,
    narrow,
    options,
  });
  // Naming `module` again narrows its type from optional to present, which the spread alone would
  // not do.
  return config?.module ? { ...config, module: config.module } : null;
}

/**
 * The configuration in the data of a block, or null when it names no kind that there is. The same data gives the
 * same object.
 */
export function readModuleConfig(data: unknown): ModuleConfig | null {
  if (!isRecord(data)) return null;
  const config = known.get(data) ?? read(data);
  known.set(data, config);
  return config;
}
