import { applyView, viewFromBlock } from "../../../model/blocks/savedViews.ts";
import { deepEqual } from "../../../model/merge/deepEqual.ts";
import type { DatabaseBlock, ViewLayout } from "../../../model/records.ts";

/** What belongs to the database and not to one view of it. */
const dataFields = [
  ...(["rows", "columns", "frozenColumnId", "nextRowNumber"] as const),
  ...(["openIn", "templates", "defaultTemplateId"] as const),
];

const composed = new WeakMap<ViewLayout, { source: DatabaseBlock; block: DatabaseBlock }>();

/**
 * The database as a linked view shows it: its data in a layout of the view's own. While neither changes this
 * is the same object, so that nothing is worked out anew.
 */
export function linkedDatabase(source: DatabaseBlock, layout: ViewLayout): DatabaseBlock {
  const known = composed.get(layout);
  if (known?.source === source) return known.block;
  const galleryCard = layout.galleryCard ?? source.galleryCard;
  const { views: _views, activeViewId: _id, ...shown } = applyView(source, [], layout);
  const block = { ...shown, title: layout.name, ...(galleryCard && { galleryCard }) };
  composed.set(layout, { source, block });
  return block;
}

/** The layout after an edit of what `linkedDatabase` gave; the same one when the edit concerned the data. */
export function changedLayout(layout: ViewLayout, before: DatabaseBlock, after: DatabaseBlock): ViewLayout {
  const [old, next] = [before, after].map((block) => viewFromBlock(block, layout.id, block.title));
  return !next || deepEqual(old, next) ? layout : next;
}

/**
 * The database itself after such an edit. Only what the edit changed is taken over: by now the rest may be
 * newer there.
 */
export function changedSource(
  source: DatabaseBlock,
  before: DatabaseBlock,
  after: DatabaseBlock,
): DatabaseBlock {
  const changed = dataFields.filter((field) => before[field] !== after[field]);
  if (changed.length === 0) return source;
  const result = { ...source, ...Object.fromEntries(changed.map((field) => [field, after[field]])) };
  for (const field of changed) if (result[field] === undefined) delete result[field];
  return result;
}
