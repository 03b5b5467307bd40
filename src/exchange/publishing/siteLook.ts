import type { SiteLook } from "../../api/contract/sharing.ts";

/* How published pages look: the server writes them by these values, the editor of the look shows them. */

export const siteFontStacks: Record<SiteLook["font"], string> = {
  sans: '"IBM Plex Sans Arabic","Segoe UI",-apple-system,BlinkMacSystemFont,system-ui,sans-serif',
  serif: '"Noto Naskh Arabic",Georgia,"IBM Plex Sans Arabic",ui-serif,serif',
  rounded: 'ui-rounded,"SF Pro Rounded","Nunito","Segoe UI","IBM Plex Sans Arabic",sans-serif',
  mono: '"IBM Plex Mono",ui-monospace,"Cascadia Code",Consolas,"IBM Plex Sans Arabic",monospace',
};

/** In pixels. */
export const siteTextSizes: Record<SiteLook["size"], number> = { small: 15, medium: 17, large: 19 };

export const siteButtonRadii: Record<SiteLook["buttonShape"], string> = {
  rounded: "12px",
  pill: "999px",
  square: "4px",
};

export const siteColors = {
  light: { background: "#fbfbfd", ink: "#16171b", accent: "#0c9a63" },
  dark: { background: "#111215", ink: "#ececf1", accent: "#34d399" },
} as const;

/** Those that are offered; empty is the green of Ruvel, which differs between light and dark. */
export const siteAccentColors = [
  "",
  "#2563eb",
  "#7c3aed",
  "#db2777",
  "#ea580c",
  "#dc2626",
  "#0f766e",
  "#1f2937",
] as const;

export const plainSiteLook: SiteLook = {
  theme: "auto",
  font: "sans",
  size: "medium",
  align: "start",
  buttonShape: "rounded",
  buttonStyle: "filled",
  accent: "",
};

/** The colour of words on a filled button: "#rrggbb" gives dark or white. */
export function readableTextColor(color: string): string {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((at) => {
    const channel = Number.parseInt(color.slice(at, at + 2), 16) / 255;
    return channel <= 0.03928 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue > 0.4 ? "#111215" : "#fff";
}

/** The colours of words on a filled button, for each theme. */
export function buttonTextColor(accent: string, theme: keyof typeof siteColors): string {
  return accent ? readableTextColor(accent) : siteColors[theme].background;
}
