import { newId } from "../ids.ts";
import { blockKinds } from "../kinds/blockKinds.ts";
import { comments, type Mend, number, optional, optionalList, record, text, time } from "../kinds/shapes.ts";
import { isPlainObject } from "../merge/deepEqual.ts";
import { pageLook } from "../pageLook.ts";
import type { Block, Page, TrashEntry } from "../records.ts";

/*
 * Records that come from outside, over the clipboard, from a stranger's template or from somebody else in
 * the workspace: the interface relies on their form, so what does not hold is refused or mended.
 */

type Plain = Record<string, unknown>;

/** Lists within lists; further down everything moves up, so that no stack overflows on the way. */
const deepestList = 60;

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

const common = { id: text, type: text, children: optionalList(blocks) };
const mendByType = new Map(
  Object.entries(blockKinds).map(([type, { shape }]) => [type, record({ ...common, ...shape(blocks) })]),
);
/** Kinds of later versions are shown as texts, and keep all that they hold. */
const mendUnknown = record({ ...common, content: text });

function mendBlock(value: Plain, depth: number): unknown {
  const mend = mendByType.get(value.type as string) ?? mendUnknown;
  const block = mend(value, depth) as Plain;
  return block.id ? block : { ...block, id: newId("block") };
}

/** Whether a value is a block as it stands, of a kind that this version knows. */
export function isBlock(value: unknown): value is Block {
  return isPlainObject(value) && mendByType.has(value.type as string) && mendBlock(value, 0) === value;
}

const look = Object.entries(pageLook).map(([field, holds]): [string, Mend] => [
  field,
  (value) => (holds(value) ? value : undefined),
]);

const mendPage = record({
  ...Object.fromEntries(look),
  parentId: (value) => (typeof value === "string" ? value : null),
  title: text,
  icon: text,
  blocks,
  createdAt: time,
  updatedAt: time,
  sortOrder: optional(number),
  dailyDate: optional(text),
  comments,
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
