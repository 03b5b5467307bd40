/** The nine named colours of texts, backgrounds, options and bars, in the order menus show them. */
export const colorPalette = [
  { value: "gray", label: "Gray" },
  { value: "brown", label: "Brown" },
  { value: "orange", label: "Orange" },
  { value: "yellow", label: "Yellow" },
  { value: "green", label: "Green" },
  { value: "blue", label: "Blue" },
  { value: "purple", label: "Purple" },
  { value: "pink", label: "Pink" },
  { value: "red", label: "Red" },
] as const;

export type ColorName = (typeof colorPalette)[number]["value"];

export const inlineColors: readonly ColorName[] = colorPalette.map((color) => color.value);
