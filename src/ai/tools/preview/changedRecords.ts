import { holdersIn } from "../../../model/blocks/blockWalk.ts";
import { blocksToPlainText } from "../../../model/blocks/plainText.ts";
import { listViews, shownView } from "../../../model/blocks/savedViews.ts";
import { kindOf } from "../../../model/kinds/blockKinds.ts";
import { deepEqual, isPlainObject } from "../../../model/merge/deepEqual.ts";
import { diffTokens, placesAfter } from "../../../model/merge/diffTokens.ts";
import type { Block, Column, DatabaseBlock, ViewLayout } from "../../../model/records.ts";
import { splitLinks, trimLinkEnd } from "../../../model/text/links.ts";
import { blockName } from "../edit/findBlockByLine.ts";
import { isTile } from "../edit/pageTiles.ts";
import { cutSnippet } from "../toolRecords.ts";
import type { ValueChange } from "./pagePreview.ts";

/* What differs between two versions of a record. Nothing here names a field: what a later one holds is told as well. */

type Fields = Record<string, unknown>;
const idsOf = (items: readonly { id: string }[]) => new Set(items.map(({ id }) => id));
/** What ids are called, and by `field:value` what people choose from a list. */
export type Names = ReadonlyMap<string, string>;

const isItem = (value: unknown): value is Fields & { id: string } =>
  isPlainObject(value) && typeof value.id === "string";
const isNamed = (value: unknown) => isItem(value) && typeof value.name === "string";

/** A value as people can read it: names in place of ids, and none of the ids that were only made for it. */
function tell(value: unknown, names: Names, field = ""): string {
  if (typeof value === "boolean") return value ? "✓" : "";
  if (typeof value === "object" && value !== null)
    return Object.entries(value)
      .map(([key, part]) => (key === "id" ? "" : tell(part, names, key)))
      .filter(Boolean)
      .join(" ");
  return names.get(`${field}:${value}`) ?? names.get(String(value)) ?? String(value ?? "");
}

/** What differs, down to the single values; `name` is what the nearest record around them is called. */
function changedValues(
  before: unknown,
  after: unknown,
  names: Names,
  name: string,
  field?: string,
): ValueChange[] {
  if (deepEqual(before, after)) return [];
  if (Array.isArray(before) && Array.isArray(after) && [...before, ...after].every(isNamed)) {
    const old = new Map(before.map((item) => [item.id, item]));
    const now = new Set(after.map(({ id }) => id));
    return [
      ...after.flatMap((item) =>
        old.has(item.id)
          ? changedValues(old.get(item.id), item, names, item.name)
          : [{ name, from: "", to: item.name }],
      ),
      ...before.flatMap((item) => (now.has(item.id) ? [] : [{ name, from: item.name, to: "" }])),
    ];
  }
  if (isPlainObject(before) && isPlainObject(after))
    return [...new Set([...Object.keys(before), ...Object.keys(after)])]
      .filter((key) => key !== "id")
      .flatMap((key) => changedValues(before[key], after[key], names, name, key));
  const [from, to] = [tell(before, names, field), tell(after, names, field)];
  return from === to ? [] : [{ name, from, to }];
}

/** What a block holds itself. Blocks inside it are told one by one. */
function ownFields(block: Block): Fields {
  const { id: _id, children: _children, ...fields } = block as Block & Fields;
  delete fields[holdersIn(block)?.field ?? ""];
  return fields;
}

/** As texts hold links: whole, whatever signs an address hides its host behind. */
const addressPattern =
  /(?<=\]\()(?:https?:|mailto:|tel:)[^\s()]*(?:\([^\s()]*\)[^\s()]*)*|\b(?:https?:|mailto:|tel:)(?:(?!\]\()\S)+/gi;

/** The addresses in a text, or in all texts of a record. */
function addressesIn(value: unknown): string[] {
  if (typeof value === "string") return (value.match(addressPattern) ?? []).map(trimLinkEnd);
  return typeof value === "object" && value !== null ? Object.values(value).flatMap(addressesIn) : [];
}

/** A text with the addresses behind it that cannot be read in it. */
export function withAddresses(text: string, value: unknown): string {
  const read = addressesIn(text);
  return [text, ...new Set(addressesIn(value).filter((address) => !read.includes(address)))].join(" ").trim();
}

/** Where a text leads: names such as "a.example.com" are links, too. */
const targetsIn = (text: string) => [
  ...addressesIn(text),
  ...splitLinks(text).flatMap(({ href }) => href ?? []),
];

/** Whether a text leads somewhere that the one before did not. */
export function bringsAddress(to: string, from = ""): boolean {
  const known = targetsIn(from);
  return targetsIn(to).some((address) => !known.includes(address));
}

/** What people read in a block, and the addresses behind it. */
export function readableText(block: Block): string {
  const fields = ownFields(block);
  const hidden = Object.values(fields).filter(
    (value): value is Block[] =>
      Array.isArray(value) && value.every((item) => isItem(item) && "type" in item),
  );
  const words = [...kindOf(block).lines(block, () => []), ...hidden.flatMap(blocksToPlainText)];
  return withAddresses(words.filter(Boolean).join("\n").trim(), fields);
}

/** How a database is set up. Its rows and the types of its properties are told elsewhere. */
function settingsOf(
  database: DatabaseBlock,
  columns: readonly Column[],
  views: readonly ViewLayout[],
): Fields {
  const fields = ownFields(database);
  const shown = shownView(database);
  // The view that is shown stands among its tabs.
  for (const key of [...Object.keys(shown), "nextRowNumber"]) delete fields[key];
  return {
    ...fields,
    activeViewId: shown.name,
    views,
    columns: columns.map(({ type: _type, ...rest }) => rest),
  };
}

/** What changed in a block that stays: its text, and all that cannot be read in it. */
export function changedBlock(before: Block, after: Block, names: Names): ValueChange[] {
  const name = cutSnippet(cardText(after, names)) || tell(after.type, names, "type");
  if (before.type === "database" && after.type === "database") {
    const [known, left] = [idsOf(before.columns), idsOf(listViews(after))];
    // New properties and tabs that go have lines of their own.
    const views = listViews(before).filter(({ id }) => left.has(id));
    const columns = after.columns.filter(({ id }) => known.has(id));
    return changedValues(
      settingsOf(before, before.columns, views),
      settingsOf(after, columns, listViews(after)),
      names,
      name,
    );
  }
  const [was, now] = [ownFields(before), ownFields(after)];
  if (isTile(after)) return changedValues(was, now, names, name);
  const [from, to] = [readableText(before), readableText(after)];
  const isRead = (key: string) =>
    before.type === after.type
      ? readableText({ ...before, [key]: now[key] } as Block) !== from
      : key === "content";
  const hidden = Object.keys({ ...was, ...now }).filter((key) => was[key] !== now[key] && !isRead(key));
  return [
    ...(from === to ? [] : [{ from, to }]),
    ...hidden.flatMap((key) => changedValues(was[key], now[key], names, name, key)),
  ];
}

/** What a card calls a block; nothing for an empty line, and for what only holds others. */
export function cardText(block: Block, names: Names): string {
  const { holdsText, lists } = kindOf(block);
  const hasOwnName = block.type === "database" || isTile(block);
  const text = hasOwnName ? blockName(block) : readableText(block);
  return text || (!hasOwnName && (holdsText || lists) ? "" : tell(block.type, names, "type"));
}

/** The lists of a page by what holds them. */
function listsIn(blocks: readonly Block[], holder = "", lists = new Map<string, readonly Block[]>()) {
  lists.set(holder, blocks);
  for (const block of blocks) {
    if (block.children) listsIn(block.children, block.id, lists);
    if (block.type === "columns")
      for (const { id, blocks: inner } of block.columns) listsIn(inner, id, lists);
  }
  return lists;
}

/** The blocks that stand elsewhere now. What is inside one of them goes along. */
export function movedBlocks(before: readonly Block[], after: readonly Block[]): Block[] {
  const was = listsIn(before);
  const holders = new Map([...was].flatMap(([holder, list]) => list.map(({ id }) => [id, holder])));
  return [...listsIn(after)].flatMap(([holder, list]) => {
    const known = list.filter(({ id }) => holders.has(id));
    const stayed = known.flatMap(({ id }) => (holders.get(id) === holder ? [id] : []));
    const ids = new Set(stayed);
    const old = (was.get(holder) ?? []).flatMap(({ id }) => (ids.has(id) ? [id] : []));
    const places = placesAfter(old.length, diffTokens(old, stayed));
    const inPlace = new Set(old.filter((_id, at) => places[at] !== -1));
    return known.filter(({ id }) => !inPlace.has(id));
  });
}
