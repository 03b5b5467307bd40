import { type ColorName, inlineColors } from "../colors.ts";
import { cellFormOf } from "../kinds/propertyKinds.ts";
import { mapShared } from "../mapShared.ts";
import type { CellValue, Column, DatabaseBlock, FilterRule, ViewFields } from "../records.ts";
import { mapCells } from "./mapCells.ts";

/** New options take their colours in this order. */
export const tagColorOrder = inlineColors;

/** Writes the tags of cells as their options are written: in other capitals they would count as further tags. */
export function tagSpeller({ options = [] }: Column): (cell: CellValue | undefined) => CellValue | undefined {
  const exact = new Set(options);
  const byName = new Map(options.map((option) => [option.toLowerCase(), option]));
  const spell = (tag: string) => (exact.has(tag) ? tag : (byName.get(tag.trim().toLowerCase()) ?? tag));
  return (cell) => {
    if (Array.isArray(cell)) return [...new Set(cell.map(spell))];
    return typeof cell === "string" ? spell(cell) : cell;
  };
}

/** Adds options that the property does not have yet, each in the next colour. */
export function addOptions(property: Column, texts: Iterable<string>): Column {
  const options = property.options ?? [];
  const known = new Set(options.map((option) => option.toLowerCase()));
  const added: string[] = [];
  for (const text of texts) {
    const option = text.trim();
    const name = option.toLowerCase();
    if (!option || known.has(name)) continue;
    known.add(name);
    added.push(option);
  }
  if (added.length === 0) return property;
  const nextColor = (index: number) => tagColorOrder[(options.length + index) % tagColorOrder.length];
  const colors = Object.fromEntries(added.map((option, index) => [option, nextColor(index)]));
  return {
    ...property,
    options: [...options, ...added],
    optionColors: { ...property.optionColors, ...(colors as Record<string, ColorName>) },
  };
}

/** A database with one property changed, and its cells in rows and templates with it. */
function changeOption(
  database: DatabaseBlock,
  propertyId: string,
  changeProperty: (property: Column) => Column,
  changeCell: (cell: CellValue | undefined) => CellValue | undefined,
): DatabaseBlock {
  if (!database.columns.some(({ id }) => id === propertyId)) return database;
  const { templates } = database;
  return {
    ...database,
    columns: mapShared(database.columns, (column) =>
      column.id === propertyId ? changeProperty(column) : column,
    ),
    rows: mapCells(database.rows, propertyId, changeCell),
    ...(templates && { templates: mapCells(templates, propertyId, changeCell) }),
  };
}

/** A cell in which a tag has another name, or is gone. Numbers that became tags are numbers still. */
export function changeTag(cell: CellValue | undefined, from: string, to?: string): CellValue | undefined {
  if (!Array.isArray(cell))
    return (typeof cell === "number" ? String(cell) : cell) === from ? (to ?? "") : cell;
  if (!cell.includes(from)) return cell;
  return [...new Set(cell.flatMap((tag) => (tag === from ? (to ?? []) : tag)))];
}

function withoutColor(property: Column, option: string): Record<string, ColorName> {
  const colors = Object.entries(property.optionColors ?? {});
  return Object.fromEntries(colors.filter(([name]) => name !== option));
}

type Rename = (text: string) => string;

/** Renames an option wherever the database names it: in cells, templates, filters and buttons too. */
export function renameOption(
  database: DatabaseBlock,
  propertyId: string,
  from: string,
  to: string,
): DatabaseBlock {
  const rename = (text: string) => (text === from ? to : text);
  const renamed = changeOption(
    database,
    propertyId,
    (property) => {
      const colors = property.optionColors ?? {};
      const moved = Object.hasOwn(colors, from) ? { [to]: colors[from] as ColorName } : {};
      const earlier = Object.entries(property.renamedOptions ?? {});
      return {
        ...property,
        options: [...new Set(property.options?.map(rename))],
        optionColors: { ...withoutColor(property, from), ...moved },
        renamedOptions: {
          ...Object.fromEntries(earlier.map(([old, name]) => [old, rename(name)])),
          [from]: to,
        },
      };
    },
    (cell) => changeTag(cell, from, to),
  );
  if (renamed === database) return database;
  const renameRules = <View extends ViewFields>(view: View) => renameInFilters(view, propertyId, from, to);
  const isList = renamed.columns.some(
    ({ id, type }) => id === propertyId && cellFormOf(type) === "multiselect",
  );
  const renameInList: Rename = (text) =>
    text
      .split(",")
      .map((tag) => (tag.trim() === from ? to : tag))
      .join(",");
  return renameRules({
    ...renamed,
    columns: mapShared(renamed.columns, (column) =>
      renameInButton(column, database.id, propertyId, isList ? renameInList : rename),
    ),
    ...(renamed.views && { views: mapShared(renamed.views, renameRules) }),
  });
}

/** A button that sets the option sets it as it is called now. */
function renameInButton(column: Column, databaseId: string, propertyId: string, rename: Rename): Column {
  const { button } = column;
  const actions =
    button?.actions &&
    mapShared(button.actions, (action) => {
      const isHere =
        action.kind === "editRow" || (action.kind === "editPages" && action.databaseId === databaseId);
      if (!isHere || action.columnId !== propertyId) return action;
      const value = rename(action.value);
      return value === action.value ? action : { ...action, value };
    });
  return actions === button?.actions ? column : { ...column, button: { ...button, actions } };
}

/** A view whose filters name an option as it is called now. */
export function renameInFilters<View extends { filters?: FilterRule[] }>(
  view: View,
  propertyId: string,
  from: string,
  to: string,
): View {
  const renameRule = (rule: FilterRule) =>
    rule.columnId === propertyId && rule.value === from ? { ...rule, value: to } : rule;
  const filters = view.filters && mapShared(view.filters, renameRule);
  return filters === view.filters ? view : { ...view, filters };
}

/** Removes an option, and takes it out of every cell. */
export function removeOption(database: DatabaseBlock, propertyId: string, option: string): DatabaseBlock {
  return changeOption(
    database,
    propertyId,
    (property) => ({
      ...property,
      options: (property.options ?? []).filter((name) => name !== option),
      optionColors: withoutColor(property, option),
    }),
    (cell) => changeTag(cell, option),
  );
}
