import { nextRowNumberOf } from "../blocks/databases.ts";
import { maxColumns } from "../blocks/moveBlocks.ts";
import { activeViewIdOf, applyViews, listViews } from "../blocks/savedViews.ts";
import type { BlockOf } from "../kinds/blockKind.ts";
import { isKnownKind, kindOf } from "../kinds/blockKinds.ts";
import { mapShared } from "../mapShared.ts";
import { dropEmptyPlaceholder } from "../pageRules.ts";
import type {
  Block,
  BlockType,
  CellValue,
  Column,
  DatabaseBlock,
  LayoutColumn,
  PageComment,
  Row,
  ViewLayout,
} from "../records.ts";
import { deepEqual } from "./deepEqual.ts";
import { keepWrittenProperties } from "./deletedProperties.ts";
import { followProperties, keepChosenOptions } from "./followProperties.ts";
import { keepLinkLimits } from "./limitedLinks.ts";
import { type FieldRules, mergeFields, mergeFlatFields } from "./mergeFields.ts";
import { finderIn, keepLocal, listMergerBy, mergeIdList } from "./mergeLists.ts";
import { addonDataMerger } from "./mergeMemory.ts";
import { mergeTableRows } from "./mergeTable.ts";
import { mergeText } from "./mergeText.ts";
import { mergeWords } from "./mergeWords.ts";
import { sharedBlocks, sharedRow } from "./sharedParts.ts";

export const later = (_base: number | undefined, local: number | undefined, remote: number | undefined) =>
  Math.max(local ?? 0, remote ?? 0);

const mergeBlockList = listMergerBy<Block>(mergeBlock);

export function mergeBlockLists(base: Block[] | undefined, local: Block[], remote: Block[]): Block[] {
  return mergeBlockList(base, local, remote);
}

/** For block lists that may be missing: the last one removed stays removed. */
const mergeOptionalBlocks = (base?: Block[], local?: Block[], remote?: Block[]) =>
  local || remote ? mergeBlockList(base, local, remote) : undefined;

export const mergeComments = listMergerBy<PageComment>((before, here, there) =>
  mergeFields(before, here, there),
);

/**
 * The rule of a field with words in it. Without a common text all of both would count as written just now,
 * and stand there twice: then the local text stays.
 */
const asText =
  (merge: (base: string, local: string, remote: string) => string) =>
  <Value>(base: Value | undefined, local: Value, remote: Value): Value =>
    typeof base === "string" && typeof local === "string" && typeof remote === "string"
      ? (merge(base, local, remote) as Value)
      : local;
export const plainText = asText(mergeWords);
const inlineText = asText(mergeText);

/**
 * Lists of tags, people, related rows and files: what either side adds or takes away counts. One that is gone
 * is empty.
 */
function mergeTextLists<Value>(base: Value, local: Value, remote: Value): Value {
  const [here, there] = [local ?? [], remote ?? []];
  if (!isTextList(here) || !isTextList(there)) return local;
  return mergeIdList(isTextList(base) ? base : [], here, there) as Value;
}
const isTextList = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((item) => typeof item === "string");

/** A cell that somebody emptied, such as by undo, may be gone. */
const cellText = (base?: CellValue, local: CellValue = "", remote: CellValue = "") =>
  plainText(base, local, remote);

/** Cells of text properties merge like lines, and lists item by item; any other value is a whole. */
const rowMerger = (columns: readonly Column[]) => {
  const textColumns = columns.filter((column) => column.type === "text");
  const cellRules = Object.fromEntries(textColumns.map(({ id }) => [id, cellText]));
  return listMergerBy<Row>(
    (base, local, remote) =>
      mergeFields(base ?? sharedRow(remote, local, columns), local, remote, {
        cells: (before, here, there) => mergeFields(before, here, there, cellRules, mergeTextLists),
        blocks: mergeOptionalBlocks,
        comments: mergeComments,
        updatedAt: later,
      }),
    // A new number is no reason to keep a row that the other side deleted.
    (row, before) => deepEqual({ ...row, number: before.number }, before),
  );
};

const common = { children: mergeOptionalBlocks };
const written = { ...common, content: inlineText };

const viewRules: FieldRules<ViewLayout> = {
  name: plainText,
  filters: listMergerBy(keepLocal),
  hiddenColumnIds: mergeTextLists,
};
const mergeView = (base: ViewLayout | undefined, local: ViewLayout, remote: ViewLayout) =>
  mergeFields(base, local, remote, viewRules);

function databaseRules(block: DatabaseBlock): FieldRules<DatabaseBlock> {
  const mergeRows = rowMerger(block.columns);
  return {
    ...common,
    title: plainText,
    columns: listMergerBy<Column>((base, local, remote) =>
      mergeFields(base, local, remote, {
        options: mergeTextLists,
        optionColors: mergeFlatFields,
        renamedOptions: mergeFlatFields,
      }),
    ),
    rows: mergeRows,
    templates: mergeRows,
    filters: viewRules.filters,
    hiddenColumnIds: viewRules.hiddenColumnIds,
    views: listMergerBy(mergeView),
    // Both sides made rows: the next one must not repeat a number of either.
    nextRowNumber: later,
  };
}

const mergeAllColumns = listMergerBy<LayoutColumn>((base, local, remote) =>
  mergeFields(base, local, remote, { blocks: mergeBlockLists }),
);

/** Where both sides added a column, and these are too many now, the last one holds what stands in the others. */
function mergeColumns(base: LayoutColumn[] | undefined, local: LayoutColumn[], remote: LayoutColumn[]) {
  const merged = mergeAllColumns(base, local, remote);
  const [last, ...others] = merged.slice(Math.max(maxColumns, local.length, remote.length) - 1);
  if (!last || others.length === 0) return merged;
  const blocks = [last, ...others].flatMap((column) => dropEmptyPlaceholder(column.blocks));
  return [
    ...merged.slice(0, -others.length - 1),
    { ...last, blocks: blocks.length > 0 ? blocks : last.blocks },
  ];
}

/**
 * What happens to the fields of a block that both sides changed. A field that is not named is a whole, of
 * which the local value stays: name every field that holds words, or records of its own.
 */
const blockRules: {
  readonly [Type in BlockType]:
    | FieldRules<BlockOf<Type>>
    | ((block: BlockOf<Type>) => FieldRules<BlockOf<Type>>);
} = {
  paragraph: written,
  heading1: written,
  heading2: written,
  heading3: written,
  quote: written,
  bulleted: written,
  numbered: written,
  todo: written,
  toggle: written,
  callout: written,
  code: { ...common, content: plainText },
  page: common,
  image: { ...common, caption: plainText, alt: plainText },
  embed: { ...common, caption: plainText },
  file: { ...common, transcript: plainText },
  // A formula that broke can be mended, a lost one cannot.
  equation: { ...common, expression: plainText },
  table: { ...common, rows: mergeTableRows },
  button: { ...common, label: plainText, template: mergeBlockLists },
  columns: { ...common, columns: mergeColumns },
  view: { ...common, layout: mergeView },
  database: databaseRules,
  addon: (block) => ({ ...common, data: addonDataMerger(block), files: mergeFlatFields }),
  divider: common,
  toc: common,
  breadcrumb: common,
};

/** Kinds that this version does not know have the rules of texts. */
function rulesFor(block: Block): FieldRules<Block> {
  const rules = (isKnownKind(block.type) ? blockRules[block.type] : written) as
    | FieldRules<Block>
    | ((block: Block) => FieldRules<Block>);
  return typeof rules === "function" ? rules(block) : rules;
}

const isDatabase = (block: Block | undefined): block is DatabaseBlock => block?.type === "database";

const withListedViews = (database: DatabaseBlock): DatabaseBlock => ({
  ...database,
  views: listViews(database),
  activeViewId: activeViewIdOf(database),
});

/**
 * A database holds the settings of the view that is shown itself. Where the versions show different ones, those are put
 * into their views first: otherwise a filter of one view would end in another.
 */
function mergeDatabases(
  base: DatabaseBlock | undefined,
  local: DatabaseBlock,
  remote: DatabaseBlock,
): DatabaseBlock {
  const rules = databaseRules(remote);
  const isOneView = new Set([base ?? local, local, remote].map(activeViewIdOf)).size === 1;
  if (isOneView) return mergeFields(base, local, remote, rules);
  const [here, there] = [withListedViews(local), withListedViews(remote)];
  const merged = mergeFields(base && withListedViews(base), here, there, rules);
  if (merged === here) return local;
  return merged === there ? remote : applyViews(merged, merged.views ?? []);
}

/** Where both sides gave new rows the same numbers, those that only the local side knows get the next ones. */
function numberApart(merged: DatabaseBlock, remote: DatabaseBlock): DatabaseBlock {
  if (merged.rows === remote.rows) return merged;
  const there = finderIn(remote.rows);
  const isKnown = ({ id, number }: Row) => {
    const row = there(id);
    return row !== undefined && row.number === number;
  };
  if (merged.rows.every(isKnown)) return merged;
  const taken = new Set(merged.rows.flatMap((row) => (isKnown(row) ? (row.number ?? []) : [])));
  let next = nextRowNumberOf(merged);
  const rows = mapShared(merged.rows, (row) => {
    if (isKnown(row) || row.number === undefined) return row;
    if (taken.has(row.number)) return { ...row, number: next++ };
    taken.add(row.number);
    return row;
  });
  return rows === merged.rows ? merged : { ...merged, rows, nextRowNumber: next };
}

/**
 * Merges a block that both sides changed, or brought back each for itself. A text that one side turned into another
 * kind of text keeps the words of both; any other change of kind keeps the local block whole.
 */
export function mergeBlock(known: Block | undefined, local: Block, remote: Block): Block {
  const base = known ?? sharedBlocks([remote], [local])[0];
  const versions = base ? [base, local, remote] : [local, remote];
  const isSameKind = versions.every((version) => version.type === local.type);
  const isText = ({ type }: Block) => isKnownKind(type) && kindOf({ type }).holdsText;
  if (!isSameKind && !versions.every(isText)) return local;
  if (isDatabase(local) && isDatabase(remote)) {
    if (!isDatabase(base)) return numberApart(mergeDatabases(undefined, local, remote), remote);
    const [before, here, there] = followProperties(base, local, remote);
    const merged = numberApart(mergeDatabases(before, here, there), there);
    const whole = keepWrittenProperties(merged, before, here, there);
    const settled = keepLinkLimits(keepChosenOptions(whole, [here, there]), here, there);
    return [remote, local].find((side) => deepEqual(settled, side)) ?? settled;
  }
  const result = base?.type === local.type ? remote : local;
  return mergeFields(base, local, remote, rulesFor(result));
}
