import type { AddonTheme } from "./addonApi.ts";

/*
 * In the dark theme the picture of an add-on's block has its colours turned round. An SVG can turn parts of
 * itself back, such as photos: its first tag has this id then, which is the target of the address.
 */

export const darkId = "dark";

/** What undoes `invert(0.93) hue-rotate(180deg)`. */
export const turnedBack = "filter:hue-rotate(180deg) contrast(1.163) invert(1)";

export const previewIn = (theme: AddonTheme, url: string): string =>
  theme === "dark" ? `${url}#${darkId}` : url;
