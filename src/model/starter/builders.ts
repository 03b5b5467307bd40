/*
 * Wraps the plain constructors for the starter pages and templates: English wording goes in, is
 * translated by localize, and becomes a block or a column.
 */
import { localize } from "../../i18n/localize.ts";
import type { ColorName } from "../colors.ts";
import { createColumn, createOptionColumn, type OptionPair } from "../constructors.ts";
import { createBlock } from "../kinds/textKinds.ts";
import type { Column, ColumnType, TextBlock, TextBlockType } from "../records.ts";

/** A text block whose English text is written in the interface's language. */
export function block(type: TextBlockType, text: string): TextBlock {
  return createBlock(type, localize(text));
}

export function callout(icon: string, text: string): TextBlock {
  return { ...createBlock("callout", localize(text)), calloutIcon: icon } as TextBlock;
}

export function column(name: string, type: ColumnType, width?: number): Column {
  // Without a width, or with 0, no width is passed on.
  return createColumn(localize(name), type, width ? { width } : {});
}

export function options(name: string, type: ColumnType, pairs: Record<string, ColorName>): Column {
  // Option names are translated too, so a cell has to hold the localized name, not the English
  // key.
  const translated = Object.entries(pairs).map(([option, color]): OptionPair => [localize(option), color]);
  return createOptionColumn(localize(name), type, translated);
}
