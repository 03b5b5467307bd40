import { localize } from "../../i18n/localize.ts";
import { mapShared } from "../mapShared.ts";
import { mergeFields } from "../merge/mergeFields.ts";
import type { Column, DatabaseBlock, ViewFields, ViewLayout } from "../records.ts";

/**
 * A database carries the settings of the view that is shown itself; its list of saved views holds those of
 * the others. `listViews` gives them all as they are now.
 */

/** True for every setting of a view, so that the compiler names a new one that was forgotten. */
const viewSettings: { readonly [Setting in keyof Required<ViewFields>]: true } = {
  view: true,
  boardColumnId: true,
  calendarColumnId: true,
  groupColumnId: true,
  chart: true,
  filters: true,
  sort: true,
  hiddenColumnIds: true,
  galleryCard: true,
  colorColumnId: true,
};
const settingNames = Object.keys(viewSettings) as (keyof ViewFields)[];

/** The settings of a view alone; one that is absent stays so. */
function viewFieldsOf(source: ViewFields): ViewFields {
  const settings = settingNames.filter((name) => source[name] !== undefined);
  return Object.fromEntries(settings.map((name) => [name, source[name]])) as unknown as ViewFields;
}

/** The database with the settings of another view in place of its own. */
function withViewFields(block: DatabaseBlock, view: ViewFields): DatabaseBlock {
  const rest: Partial<DatabaseBlock> = { ...block };
  for (const name of settingNames) delete rest[name];
  return { ...(rest as Omit<DatabaseBlock, keyof ViewFields>), ...viewFieldsOf(view) };
}

export function viewFromBlock(block: DatabaseBlock, id: string, name: string): ViewLayout {
  return { id, name, ...viewFieldsOf(block) };
}

/** The name of a view that nobody named: that of its layout. */
export function defaultViewName({ view }: DatabaseBlock): string {
  return localize(view.charAt(0).toUpperCase() + view.slice(1));
}

export function activeViewIdOf({ activeViewId, views }: DatabaseBlock): string {
  return activeViewId ?? views?.[0]?.id ?? "default";
}

/** The view that is shown, with its present settings. */
export function shownView(block: DatabaseBlock): ViewLayout {
  const id = activeViewIdOf(block);
  const name = block.views?.find((view) => view.id === id)?.name;
  return viewFromBlock(block, id, name ?? defaultViewName(block));
}

/** Every view of the database, the one shown with its present settings. There is always one. */
export function listViews(block: DatabaseBlock): ViewLayout[] {
  const { views = [] } = block;
  const shown = shownView(block);
  const isListed = views.some(({ id }) => id === shown.id);
  return isListed ? views.map((view) => (view.id === shown.id ? shown : view)) : [shown, ...views];
}

/** Shows a view: its settings become those of the database. */
export function applyView(block: DatabaseBlock, views: ViewLayout[], view: ViewLayout): DatabaseBlock {
  return { ...withViewFields(block, view), views, activeViewId: view.id };
}

/** Gives the database a list of views and shows the one with the id, else the first. */
export function applyViews(
  block: DatabaseBlock,
  views: ViewLayout[],
  id = activeViewIdOf(block),
): DatabaseBlock {
  const shown = views.find((view) => view.id === id) ?? views[0];
  return shown ? applyView(block, views, shown) : block;
}

/** The first view stands in no list until somebody names it or adds another: so long its layout names it. */
const isUnlisted = (block: DatabaseBlock, id: string): boolean =>
  id === activeViewIdOf(block) && !block.views?.some((view) => view.id === id);

/** The database as somebody sees it who is in this view, whichever one everybody is shown. */
export function showLayout(block: DatabaseBlock, view: ViewLayout): DatabaseBlock {
  return isUnlisted(block, view.id) ? withViewFields(block, view) : applyView(block, listViews(block), view);
}

/**
 * Makes an edit over the database as `showLayout` gives it. It reaches this view and the rows; everybody else stays in
 * the view that they are shown, unless the edit chooses another.
 */
export function changeInView(
  block: DatabaseBlock,
  view: ViewLayout,
  edit: (latest: DatabaseBlock) => DatabaseBlock,
): DatabaseBlock {
  const before = showLayout(block, view);
  const after = edit(before);
  if (after === before) return block;
  if (isUnlisted(block, view.id) && isUnlisted(after, view.id)) {
    return withViewFields(after, mergeFields(view, shownView(after), shownView(block)));
  }
  const stored = listViews(block);
  const views = listViews(after).flatMap((one) => {
    if (one.id !== view.id) return one;
    // Others may have changed this view as well, or deleted it.
    const latest = stored.find(({ id }) => id === one.id);
    return latest ? mergeFields(view, one, latest) : [];
  });
  const chosen = activeViewIdOf(after);
  return applyViews(after, views, chosen === view.id ? activeViewIdOf(block) : chosen);
}

export function selectView(block: DatabaseBlock, id: string): DatabaseBlock {
  const views = listViews(block);
  const view = views.find((one) => one.id === id);
  return view && id !== activeViewIdOf(block) ? applyView(block, views, view) : block;
}

/** Adds a plain table of all properties, and shows it. */
export function addView(block: DatabaseBlock, id: string): DatabaseBlock {
  const views = listViews(block);
  const view: ViewLayout = { id, name: localize(`View ${views.length + 1}`), view: "table" };
  return applyView(block, [...views, view], view);
}

export function renameView(block: DatabaseBlock, id: string, name: string): DatabaseBlock {
  const listed = listViews(block);
  const views = mapShared(listed, (view) =>
    view.id === id && view.name !== name ? { ...view, name } : view,
  );
  return views === listed ? block : { ...block, views };
}

/** Puts a view in the place of another: behind it when it came from the left, else before it. */
export function moveView(block: DatabaseBlock, draggedId: string, targetId: string): DatabaseBlock {
  const views = listViews(block);
  const from = views.findIndex(({ id }) => id === draggedId);
  const to = views.findIndex(({ id }) => id === targetId);
  const dragged = views[from];
  if (!dragged || to === -1 || from === to) return block;
  const moved = views.toSpliced(from, 1).toSpliced(to, 0, dragged);
  return { ...block, views: moved, activeViewId: activeViewIdOf(block) };
}

/** Deletes a view. When it was shown, the one to its left is; the last one stays. */
export function deleteView(block: DatabaseBlock, id: string): DatabaseBlock {
  const views = listViews(block);
  const index = views.findIndex((view) => view.id === id);
  if (index === -1 || views.length < 2) return block;
  const rest = views.toSpliced(index, 1);
  const next = rest[Math.max(0, index - 1)];
  return id === activeViewIdOf(block) && next ? applyView(block, rest, next) : { ...block, views: rest };
}

/** Whether a view leaves a property out. While it has no list of its own, the property's own flag counts. */
export function isColumnHidden(
  { hiddenColumnIds }: Pick<ViewFields, "hiddenColumnIds">,
  property: Column,
): boolean {
  return hiddenColumnIds ? hiddenColumnIds.includes(property.id) : Boolean(property.hidden);
}

export function setColumnHidden(block: DatabaseBlock, propertyId: string, hidden: boolean): DatabaseBlock {
  const before = block.columns.filter((column) => isColumnHidden(block, column)).map(({ id }) => id);
  if (before.includes(propertyId) === hidden) return block;
  const hiddenColumnIds = hidden ? [...before, propertyId] : before.filter((id) => id !== propertyId);
  return { ...block, hiddenColumnIds };
}

/** The title property, which always shows, and behind it every other that the view shows. */
export function shownProperties(block: DatabaseBlock): Column[] {
  return block.columns.filter((column, index) => index === 0 || !isColumnHidden(block, column));
}
