import { colorPalette } from "../../model/colors.ts";

/** The colours that a callout can have. */
export const calloutColors = colorPalette.map(({ value }) => value);

/** What a callout without an icon shows. */
export const defaultCalloutIcon = "💡";

/** The value of the first attribute of that name. The name is one of ours, never a text from outside. */
export function readTagAttribute(attributes: string, name: string): string | undefined {
  return new RegExp(`(?<![\\w-])${name}="([^"]*)"`).exec(attributes)?.[1];
}

/** Models like to write the title of a callout or toggle as a heading. */
export function stripHeadingMarks(text: string): string {
  return text.trim().replace(/^#{1,6}\s+/, "");
}
