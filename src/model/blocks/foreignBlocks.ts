import { newId } from "../ids.ts";
import { isPlainObject } from "../merge/deepEqual.ts";
import type { Block, BlockType, Page, TrashEntry } from "../records.ts";

/*
 * Records that come from outside, over the clipboard, from a stranger's template or from somebody else in
 * the workspace: the interface relies on their form, so what does not hold is refused or mended.
 */

/** Answers the very value when it holds, else the nearest one that does. */
type Mend = (value: unknown, depth: number) => unknown;
type Fields = Record<string, Mend>;
type Plain = Record<string, unknown>;

/** Lists within lists; further down everything moves up, so that no stack overflows on the way. */
const deepestList = 60;
const latestTime = 8.64e15;

const text: Mend = (value) =>
  typeof value === "string" ? value : typeof value === "number" ? String(value) : "";
const number: Mend = (value) => (Number.isFinite(value) ? value : 0);
const time: Mend = (value) => (Number.isFinite(value) && Math.abs(value as number) <= latestTime ? value : 0);
const object: Mend = (value) => (isPlainObject(value) ? value : {});
const anything: Mend = (value) => value;

/** For fields that may be missing: what does not hold is left out. */
const optional =
  (mend: Mend): Mend =>
  (value, depth) =>
    value === undefined || mend(value, depth) !== value ? undefined : value;
const optionalList =
  (mend: Mend): Mend =>
  (value, depth) =>
    Array.isArray(value) ? mend(value, depth) : undefined;

const list =
  (mend: Mend): Mend =>
  (value, depth) => {
    if (!Array.isArray(value)) return [];
    const mended = value.map((item) => mend(item, depth));
    return mended.every((item, index) => item === value[index]) ? value : mended;
  };

function record(fields: Fields): Mend {
  const entries = Object.entries(fields);
  return (value, depth) => {
    const given = isPlainObject(value) ? value : {};
    let mended = given;
    for (const [name, mend] of entries) {
      const next = mend(given[name], depth);
      if (next === given[name]) continue;
      if (mended === given) mended = { ...given };
      if (next === undefined) delete mended[name];
      else mended[name] = next;
    }
    return mended;
  };
}

/** A list of records; whatever else stands in it goes. */
function records(fields: Fields): Mend {
  const mendAll = list(record(fields));
  return (value, depth) => {
    const isSound = Array.isArray(value) && value.every(isPlainObject);
    return mendAll(isSound || !Array.isArray(value) ? value : value.filter(isPlainObject), depth);
  };
}

/** A block without what is nested in it, and all of that behind it. */
function unnested(block: unknown): unknown[] {
  const flat: unknown[] = [];
  const waiting = [block];
  while (waiting.length > 0) {
    const next = waiting.pop();
    if (!isPlainObject(next)) continue;
    const { children, columns, rows, ...own } = next;
    flat.push(own);
    for (const inner of [children, columns]) {
      if (!Array.isArray(inner)) continue;
      const blocksOf = (item: unknown) =>
        isPlainObject(item) && Array.isArray(item.blocks) ? item.blocks : [item];
      waiting.push(...inner.flatMap(blocksOf).reverse());
    }
  }
  return flat;
}

const blocks: Mend = (value, depth) => {
  if (!Array.isArray(value)) return [];
  const isTooDeep =
    depth >= deepestList && value.some((item) => isPlainObject(item) && (item.children || item.columns));
  const items = isTooDeep ? value.flatMap(unnested) : value;
  const sound = items.every(isPlainObject) ? items : items.filter(isPlainObject);
  const mended = sound.map((item) => mendBlock(item, depth + 1));
  return mended.length === value.length && mended.every((item, index) => item === value[index])
    ? value
    : mended;
};

const row = { id: text, cells: object, blocks: optionalList(blocks) };
const written = { content: text };

const shapes: Record<BlockType, Fields> = {
  paragraph: written,
  heading1: written,
  heading2: written,
  heading3: written,
  quote: written,
  bulleted: written,
  numbered: written,
  todo: written,
  toggle: written,
  callout: { ...written, calloutIcon: optional(text) },
  code: { ...written, language: optional(text) },
  divider: {},
  toc: {},
  breadcrumb: {},
  page: { pageId: text },
  image: { dataUrl: text, fileName: text, caption: text, alt: text, width: number, alignment: text },
  embed: { url: text, caption: text },
  file: { fileId: text, name: text, size: number, accept: text },
  equation: { expression: text },
  table: { rows: list(list(text)) },
  button: { label: text, template: blocks, actions: optionalList(records({})) },
  columns: { columns: records({ id: text, blocks }) },
  view: { databaseId: text, layout: record({ id: text, view: text }) },
  database: {
    title: text,
    view: text,
    columns: records({ id: text, name: text, type: text }),
    rows: records(row),
    templates: optionalList(records(row)),
    views: optionalList(records({ id: text, view: text })),
  },
  addon: { addon: text, kind: text, schemaVersion: number, data: anything },
};

const common = { id: text, type: text, children: optionalList(blocks) };
const mendByType = new Map(
  Object.entries(shapes).map(([type, fields]) => [type, record({ ...common, ...fields })]),
);
/** Kinds of later versions are shown as texts, and keep all that they hold. */
const mendUnknown = record({ ...common, ...written });

function mendBlock(value: Plain, depth: number): unknown {
  const mend = mendByType.get(value.type as string) ?? mendUnknown;
  const block = mend(value, depth) as Plain;
  return block.id ? block : { ...block, id: newId("block") };
}

/** Whether a value is a block as it stands, of a kind that this version knows. */
export function isBlock(value: unknown): value is Block {
  return isPlainObject(value) && mendByType.has(value.type as string) && mendBlock(value, 0) === value;
}

const mendPage = record({
  parentId: (value) => (typeof value === "string" ? value : null),
  title: text,
  icon: text,
  blocks,
  createdAt: time,
  updatedAt: time,
  sortOrder: optional(number),
  cover: optional(text),
  coverPosition: optional(record({ x: number, y: number })),
  iconSize: optional(number),
  iconX: optional(number),
  dailyDate: optional(text),
  comments: optionalList(records({ id: text, authorId: text, authorName: text, text, createdAt: time })),
});

/**
 * A page that somebody else stored, in a form that can be shown; the very page when it has that form, as
 * nearly always. Fields that this version does not know stay.
 */
export function soundPage(id: string, data: unknown): Page {
  const page = mendPage(data, 0) as Page;
  return page.id === id ? page : { ...page, id };
}

/** The entries of a trash that hold a page. */
export function soundTrash(trash: unknown): TrashEntry[] {
  if (!Array.isArray(trash)) return [];
  const pageId = (page: unknown) => (isPlainObject(page) && typeof page.id === "string" ? page.id : "");
  const mended = trash.flatMap((entry: unknown): TrashEntry[] => {
    if (!isPlainObject(entry) || !pageId(entry.page)) return [];
    const page = soundPage(pageId(entry.page), entry.page);
    const given = Array.isArray(entry.descendants) ? entry.descendants : [];
    const sound = given.filter(pageId).map((inner) => soundPage(pageId(inner), inner));
    const isSame = sound.length === given.length && sound.every((inner, index) => inner === given[index]);
    const fields = {
      page,
      descendants: isSame && given === entry.descendants ? given : sound,
      rootIndex: number(entry.rootIndex, 0),
      trashedAt: time(entry.trashedAt, 0),
    };
    const holds = Object.entries(fields).every(([name, value]) => entry[name] === value);
    return [(holds ? entry : { ...entry, ...fields }) as unknown as TrashEntry];
  });
  return mended.length === trash.length && mended.every((entry, index) => entry === trash[index])
    ? trash
    : mended;
}
