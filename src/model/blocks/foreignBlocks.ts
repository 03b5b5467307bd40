import type { Block, BlockType } from "../records.ts";

/*
 * Blocks that come from outside, over the clipboard or from a stranger's template: nothing is taken that
 * would not hold as a record.
 */

type Check = (value: unknown) => boolean;
const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null && !Array.isArray(value);
const text: Check = (value) => typeof value === "string";
const number: Check = (value) => typeof value === "number" && Number.isFinite(value);
const anything: Check = () => true;
const optional =
  (check: Check): Check =>
  (value) =>
    value === undefined || check(value);
const list =
  (check: Check): Check =>
  (value) =>
    Array.isArray(value) && value.every(check);
const record =
  (fields: Record<string, Check>): Check =>
  (value) =>
    isObject(value) && Object.entries(fields).every(([name, check]) => check(value[name]));

const blocks: Check = (value) => list(isBlock)(value);
const row = record({ id: text, cells: isObject, blocks: optional(blocks) });
const written = { content: text };

const shapes: Record<BlockType, Record<string, Check>> = {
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
  code: written,
  divider: {},
  toc: {},
  breadcrumb: {},
  page: { pageId: text },
  image: { dataUrl: text, fileName: text, caption: text, alt: text, width: number, alignment: text },
  embed: { url: text, caption: text },
  file: { fileId: text, name: text, size: number, accept: text },
  equation: { expression: text },
  table: { rows: list(list(text)) },
  button: { label: text, template: blocks, actions: optional(list(isObject)) },
  columns: { columns: list(record({ id: text, blocks })) },
  view: { databaseId: text, layout: record({ id: text, view: text }) },
  database: {
    title: text,
    view: text,
    columns: list(record({ id: text, name: text, type: text })),
    rows: list(row),
    templates: optional(list(row)),
    views: optional(list(record({ id: text, view: text }))),
  },
  addon: { addon: text, kind: text, schemaVersion: number, data: anything },
};

export function isBlock(value: unknown): value is Block {
  if (!isObject(value) || !text(value.id) || typeof value.type !== "string") return false;
  if (!Object.hasOwn(shapes, value.type)) return false;
  return record({ ...shapes[value.type as BlockType], children: optional(blocks) })(value);
}
