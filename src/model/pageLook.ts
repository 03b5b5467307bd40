import { isPlainObject } from "./merge/deepEqual.ts";
import type { Page, PageLook } from "./records.ts";

/** What a page looks like, beside its title, icon and content. Its icon has a size and a place only here. */
type Look = Omit<PageLook, "icon" | "passwordLocked"> & Pick<Page, "iconSize" | "iconX">;
/** The part of it that the page of a row has too. */
type RowLook = Omit<Look, "iconSize" | "iconX">;

const isText = (value: unknown) => typeof value === "string";
const isSwitch = (value: unknown) => typeof value === "boolean";
const isPosition = (value: unknown) =>
  isPlainObject(value) && Number.isFinite(value.x) && Number.isFinite(value.y);

const rowLook: Record<keyof RowLook, (value: unknown) => boolean> = {
  cover: isText,
  coverPosition: isPosition,
  smallText: isSwitch,
  fullWidth: isSwitch,
  outline: isSwitch,
};

/**
 * Every field of a look, and which values it may have when it comes from outside. Copies, templates and
 * rows take a page's look from here: a new field only has to be added to this list.
 */
export const pageLook: Readonly<Record<keyof Look, (value: unknown) => boolean>> = {
  ...rowLook,
  iconSize: Number.isFinite,
  iconX: Number.isFinite,
};

function pick<Fields>(record: object, fields: Record<string, (value: unknown) => boolean>): Fields {
  const entries = Object.entries(record).filter(
    ([key, value]) => Object.hasOwn(fields, key) && fields[key]?.(value),
  );
  return Object.fromEntries(entries) as Fields;
}

/** How a page looks, also one from outside; what it leaves open, or says in another form, is absent. */
export const lookOf = (page: object): Look => pick<Look>(page, pageLook);

/** What of a page's look the page of a row can have. */
export const rowLookOf = (page: object): RowLook => pick<RowLook>(page, rowLook);

/** A record without its look, ready for another one. */
export function withoutLook<Item extends object>(record: Item): Omit<Item, keyof Look> {
  return Object.fromEntries(Object.entries(record).filter(([key]) => !Object.hasOwn(pageLook, key))) as Omit<
    Item,
    keyof Look
  >;
}
