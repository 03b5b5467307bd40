import { keepLocalEntry, readLocalRecord } from "../../store/device/localEntries.ts";

export const focusLevels = ["paragraph", "section", "off"] as const;
export type FocusLevel = (typeof focusLevels)[number];

/** "norvi" keeps the colours of the interface. */
export const zenThemes = ["paper", "night", "dusk", "norvi"] as const;
export type ZenTheme = (typeof zenThemes)[number];

const textSizes = [1, 1.15, 1.3, 1.5, 1.75, 2, 2.5] as const;
export const [smallestText, largestText] = [textSizes[0], textSizes[6]];

/** How this device writes in Zen. */
export interface ZenSettings {
  focus: FocusLevel;
  theme: ZenTheme;
  /** The size of the text, as a factor. */
  zoom: number;
  /** How often the hint line has been shown. */
  hints: number;
  /** Keys sound as they are pressed. */
  typing: boolean;
}

const storageKey = "norvi.zen";

const oneOf = <Item>(items: readonly Item[], value: unknown, other: Item): Item =>
  items.find((item) => item === value) ?? other;

/** Each field that cannot be read takes its usual value. */
export function loadZenSettings(): ZenSettings {
  const { focus, theme, zoom, hints, typing } = readLocalRecord(storageKey);
  return {
    focus: oneOf(focusLevels, focus, "paragraph"),
    theme: oneOf(zenThemes, theme, "paper"),
    zoom: oneOf<number>(textSizes, zoom, 1),
    hints: typeof hints === "number" && Number.isFinite(hints) ? hints : 0,
    typing: typing === true,
  };
}

export function saveZenSettings(settings: ZenSettings): void {
  keepLocalEntry(storageKey, JSON.stringify(settings));
}

/** The item behind a value, after the last one the first again. */
export function nextInCycle<Item>(list: readonly [Item, ...Item[]], value: Item): Item {
  return list[(list.indexOf(value) + 1) % list.length] ?? list[0];
}

/** The size of text one step larger or smaller than the nearest; 0 leads back to the normal size. */
export function stepZenTextSize(size: number, step: -1 | 0 | 1): number {
  if (step === 0) return 1;
  const distances = textSizes.map((one) => Math.abs(one - size));
  const nearest = distances.indexOf(Math.min(...distances));
  return textSizes[Math.max(0, Math.min(nearest + step, textSizes.length - 1))] ?? 1;
}
