interface DatedEmoji {
  emoji: string;
  /** Since when there is such an emoji. */
  emoji_version: string;
}

/** What every device has drawn for years is not tried. */
const knownVersion = 11;
const size = 16;

/**
 * Which emoji this device draws. For others its fonts have an empty box, or the parts of a joined one in a row.
 * A colour of its own tells a picture from a box, which takes the colour of the text.
 */
export function drawnEmoji<Item extends DatedEmoji>(emojis: readonly Item[]): Item[] {
  const canvas = document.createElement("canvas");
  canvas.width = canvas.height = size * 2;
  const context = canvas.getContext("2d", { willReadFrequently: true });
  if (!context) return [...emojis];
  context.font = `${size}px ${getComputedStyle(document.body).fontFamily}`;
  context.textBaseline = "top";
  context.fillStyle = "#f00";
  const widest = context.measureText("😀").width * 1.3;

  const isDrawn = (emoji: string) => {
    if (context.measureText(emoji).width > widest) return false;
    context.clearRect(0, 0, canvas.width, canvas.height);
    context.fillText(emoji, 0, 4);
    const { data } = context.getImageData(0, 0, canvas.width, canvas.height);
    for (let at = 0; at < data.length; at += 4) {
      if ((data[at + 3] ?? 0) > 200 && (data[at + 1] ?? 0) + (data[at + 2] ?? 0) > 20) return true;
    }
    return false;
  };
  return emojis.filter(({ emoji, emoji_version }) => Number(emoji_version) <= knownVersion || isDrawn(emoji));
}
