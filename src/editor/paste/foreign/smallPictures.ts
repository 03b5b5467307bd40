const emojiText =
  /^(?:\p{Extended_Pictographic}|\p{Regional_Indicator}|\p{Emoji_Modifier}|[#*\d]\uFE0F?\u20E3|[\u200D\uFE0F])+$/u;
/** Files of emoji are named after their characters: "1f469-200d-1f4bb.png". */
const emojiFile = /emoji.*\/((?:[\da-f]{4,5}-)*[\da-f]{4,5})(?:@\dx)?\.\w+(?:[?#]|$)/i;
const largestIcon = 32;

function sizeOf(picture: Element, side: "width" | "height"): number {
  const [, styled] =
    new RegExp(`(?:^|;)\\s*${side}:\\s*([\\d.]+)px`).exec(picture.getAttribute("style") ?? "") ?? [];
  return Number.parseFloat(styled ?? picture.getAttribute(side) ?? "");
}

/** The text that a small picture stands for within a sentence; null for a picture to look at. */
function textOf(picture: Element): string | null {
  const label = picture.getAttribute("alt")?.trim() ?? "";
  if (emojiText.test(label)) return label;
  const [, codes = ""] = emojiFile.exec(picture.getAttribute("src")?.slice(0, 500) ?? "") ?? [];
  const named = String.fromCodePoint(...codes.split("-").map((code) => Number.parseInt(code, 16) || 0));
  if (emojiText.test(named)) return named;
  const isIcon = sizeOf(picture, "width") <= largestIcon && sizeOf(picture, "height") <= largestIcon;
  if (!isIcon) return null;
  return /^:[\w+-]+:$/.test(label) ? label : "";
}

/** Emoji and icons that pages draw as pictures: they belong into the text, or are mere decoration. */
export function writeSmallPictures(body: Element): void {
  const pictures = body.querySelectorAll("img");
  const isAlone = pictures.length === 1 && !body.textContent?.trim();
  for (const picture of pictures) {
    const text = textOf(picture);
    // Somebody who copies one icon wants that icon.
    if (text || (text === "" && !isAlone)) picture.replaceWith(text);
  }
}
