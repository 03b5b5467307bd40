import { createRequire } from "node:module";
import type { SiteLook } from "../../src/api/contract/sharing.ts";

interface Font {
  family: string;
  weight: string;
  /** Of the package that brings it. */
  file: string;
  range?: string;
}

const arabic =
  "U+0600-06FF,U+0750-077F,U+0870-088E,U+0890-0891,U+0897-08E1,U+08E3-08FF,U+200C-200E,U+2010-2011,U+FB50-FDFF,U+FE70-FEFC";
const plexArabic = (weight: number, script: "arabic" | "latin"): Font => ({
  family: "IBM Plex Sans Arabic",
  weight: String(weight),
  file: `@fontsource/ibm-plex-sans-arabic/files/ibm-plex-sans-arabic-${script}-${weight}-normal.woff2`,
  ...(script === "arabic" && { range: arabic }),
});

/** By the names under which the server hands them out. */
const fonts: Record<string, Font> = {
  "sans-400": plexArabic(400, "latin"),
  "sans-600": plexArabic(600, "latin"),
  "sans-arabic-400": plexArabic(400, "arabic"),
  "sans-arabic-600": plexArabic(600, "arabic"),
  "serif-arabic": {
    family: "Noto Naskh Arabic",
    weight: "400 700",
    file: "@fontsource-variable/noto-naskh-arabic/files/noto-naskh-arabic-arabic-wght-normal.woff2",
    range: arabic,
  },
  mono: {
    family: "IBM Plex Mono",
    weight: "400",
    file: "@fontsource/ibm-plex-mono/files/ibm-plex-mono-latin-400-normal.woff2",
  },
};

/** Readers fetch only those whose letters the page has. */
const arabicFonts = ["sans-arabic-400", "sans-arabic-600"];
const fontsOfLook: Record<SiteLook["font"], readonly string[]> = {
  sans: ["sans-400", "sans-600", ...arabicFonts, "mono"],
  serif: ["serif-arabic", "mono"],
  rounded: [...arabicFonts, "mono"],
  mono: [...arabicFonts, "mono"],
};

export function fontFaces(sitesUrl: string, look: SiteLook["font"]): string {
  return fontsOfLook[look]
    .map((name) => {
      const { family, weight, range } = fonts[name] as Font;
      const letters = range ? `;unicode-range:${range}` : "";
      return `@font-face{font-family:"${family}";font-weight:${weight};font-display:swap;src:url("${sitesUrl}/s/-/${name}.woff2") format("woff2")${letters}}`;
    })
    .join("");
}

const { resolve } = createRequire(import.meta.url);

/** Where a font lies; null when there is none of that name. */
export function fontPath(name: string): string | null {
  return Object.hasOwn(fonts, name) ? resolve((fonts[name] as Font).file) : null;
}
