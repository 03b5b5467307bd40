import type { ColorName } from "../../../model/colors.ts";
import { addOptions } from "../../../model/properties/options.ts";
import type { Column } from "../../../model/records.ts";

export {
  addOptions,
  removeOption,
  renameInFilters,
  renameOption,
  tagColorOrder,
  tagSpeller,
} from "../../../model/properties/options.ts";

const colorsByName: readonly (readonly [pattern: RegExp, color: ColorName])[] = [
  [/done|complete/, "green"],
  [/progress|review/, "blue"],
  [/block|urgent/, "red"],
];

/** The colour of an option; one without a stored colour is coloured by what it says. */
export function optionColor(property: Column, option: string): ColorName {
  const colors = property.optionColors;
  // People name options, so one may be called "constructor".
  const stored = colors && Object.hasOwn(colors, option) ? colors[option] : undefined;
  if (stored) return stored;
  const name = option.toLowerCase();
  return colorsByName.find(([pattern]) => pattern.test(name))?.[1] ?? "gray";
}

/** The option that a text names, whatever its capitals. */
export function findOption(property: Column, text: string): string | undefined {
  const name = text.toLowerCase();
  return property.options?.find((option) => option.toLowerCase() === name);
}

export const addOption = (property: Column, text: string): Column => addOptions(property, [text]);
