/* The picture that chats show for a link: made here, so that the server needs no drawing of its own. */

const previewImageWidth = 1200;
const previewImageHeight = 630;

type Stop = readonly [at: number, color: string];
/**
 * Used when a cover yields fewer than two stops, as an empty one does.
 */
const defaultPreviewGradient: readonly Stop[] = [
  [0, "#10b981"],
  [0.5, "#06b6d4"],
  [1, "#6366f1"],
];

/**
 * Tells addresses from other values: a cover that fails this is read as a gradient, an icon that
 * fails it is drawn as text.
 */
const isPreviewPicture = (value: string) => /^(?:data:image\/|https:)/i.test(value);

async function loadPreviewPicture(address: string): Promise<HTMLImageElement> {
  const picture = new Image();
  // Has to be set before src. Without it, a picture from another origin would taint the canvas and
  // toDataURL would throw.
  picture.crossOrigin = "anonymous";
  picture.src = address;
  try {
    // Rejects when loading or decoding fails; once it resolves, naturalWidth and naturalHeight are
    // known.
    await picture.decode();
  } catch {
    throw new Error("Could not load a picture for the link preview");
  }
  return picture;
}

interface Area {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Fills an area with the middle of a picture. */
function drawPictureCover(
  context: CanvasRenderingContext2D,
  picture: HTMLImageElement,
  { x, y, width, height }: Area,
): void {
  // The larger ratio leaves no gap, and what sticks out is cut evenly on both sides. A 1000 × 1000
  // picture in 1200 × 630 gets scale 1.2, so a part of 1000 × 525 is taken, starting at top 237.5.
  const scale = Math.max(width / picture.naturalWidth, height / picture.naturalHeight);
  const [partWidth, partHeight] = [width / scale, height / scale];
  const left = (picture.naturalWidth - partWidth) / 2;
  const top = (picture.naturalHeight - partHeight) / 2;
  context.drawImage(picture, left, top, partWidth, partHeight, x, y, width, height);
}

/** The angle in degrees and the stops of a gradient as style sheets write it. */
export function readGradient(cover: string): { angle: number; stops: readonly Stop[] } {
  // Reads only an angle in deg, so "to right" falls back to 120.
  const angle = Number(/(-?\d+(?:\.\d+)?)deg/.exec(cover)?.[1] ?? 120);
  // Takes hex colours followed by a percentage: "#10b981 50%" becomes [0.5, "#10b981"]. Positions
  // are held between 0 and 1 because addColorStop throws outside that range.
  const stops = Array.from(
    cover.matchAll(/(#[0-9a-f]{3,8})\s+(-?\d+(?:\.\d+)?)%/gi),
    ([, color = "", percent]): Stop => [Math.min(1, Math.max(0, Number(percent) / 100)), color],
  );
  return { angle, stops: stops.length >= 2 ? stops : defaultPreviewGradient };
}

function coverGradient(context: CanvasRenderingContext2D, cover: string): CanvasGradient {
  const { angle, stops } = readGradient(cover);
  // As in CSS, 0 degrees points up and angles turn clockwise; canvas y grows downwards, hence the
  // minus. At 90 degrees the direction is (1, 0), half is 600, and the line runs from (0, 315) to
  // (1200, 315).
  const [dx, dy] = [Math.sin((angle * Math.PI) / 180), -Math.cos((angle * Math.PI) / 180)];
  const half = (Math.abs(previewImageWidth * dx) + Math.abs(previewImageHeight * dy)) / 2;
  const [x, y] = [previewImageWidth / 2, previewImageHeight / 2];
  const gradient = context.createLinearGradient(x - dx * half, y - dy * half, x + dx * half, y + dy * half);
  for (const [at, color] of stops) gradient.addColorStop(at, color);
  return gradient;
}

const whole: Area = { x: 0, y: 0, width: previewImageWidth, height: previewImageHeight };
const tile: Area = { x: 500, y: 130, width: 200, height: 200 };

async function drawIcon(context: CanvasRenderingContext2D, icon: string): Promise<void> {
  const picture = isPreviewPicture(icon) ? await loadPreviewPicture(icon) : null;
  context.save();
  context.beginPath();
  context.roundRect(tile.x, tile.y, tile.width, tile.height, 48);
  context.fillStyle = "#fff";
  context.shadowColor = "rgb(0 0 0 / 0.28)";
  context.shadowBlur = 40;
  context.shadowOffsetY = 12;
  context.fill();
  // The white tile alone casts the shadow. The path is still the tile, so clip keeps the icon
  // within its round corners.
  context.shadowColor = "transparent";
  context.clip();
  if (picture) drawPictureCover(context, picture, tile);
  else {
    context.fillStyle = "#000";
    context.font = '128px "Segoe UI Emoji", "Apple Color Emoji", "Noto Color Emoji", sans-serif';
    context.textBaseline = "middle";
    context.fillText(icon, previewImageWidth / 2, 238);
  }
  // Drops the clip and the shadow settings; with the clip left on, the title would be cut to the
  // tile.
  context.restore();
}

const widestTitle = previewImageWidth - 160;

function drawTitle(context: CanvasRenderingContext2D, title: string, hasIcon: boolean): void {
  let size = 76;
  const setSize = () => {
    context.font = `800 ${size}px system-ui, -apple-system, "Segoe UI", "IBM Plex Sans Arabic", sans-serif`;
  };
  const isTooWide = (text: string) => context.measureText(text).width > widestTitle;
  setSize();
  // Shrinks from 76 in steps of 4, down to 44 at the least, before any letters are cut.
  while (size > 44 && isTooWide(title)) {
    size -= 4;
    setSize();
  }
  let text = title;
  // By whole characters: half an emoji is a broken sign.
  const letters = Array.from(title);
  // Measures with the ellipsis included, and stops at one letter even if that is still too wide.
  while (letters.length > 1 && isTooWide(text)) {
    letters.pop();
    text = `${letters.join("").trimEnd()}…`;
  }
  context.fillStyle = "#fff";
  context.shadowColor = "rgb(0 0 0 / 0.4)";
  context.shadowBlur = 24;
  // Without an icon the baseline lies a third of the letter size below the middle: 315 + 76 / 3,
  // about 340.
  context.fillText(text, previewImageWidth / 2, hasIcon ? 450 : previewImageHeight / 2 + size / 3);
}

/** A JPEG as a `data:` address, or an empty text when it cannot be made. */
export async function drawSocialPreview(title: string, icon: string, cover: string): Promise<string> {
  // Errors from loading, drawing or encoding all end in the catch, so a failed preview does not
  // stop the publishing.
  try {
    const canvas = document.createElement("canvas");
    canvas.width = previewImageWidth;
    canvas.height = previewImageHeight;
    const context = canvas.getContext("2d");
    if (!context) return "";
    context.textAlign = "center";
    if (isPreviewPicture(cover)) drawPictureCover(context, await loadPreviewPicture(cover), whole);
    else {
      context.fillStyle = coverGradient(context, cover);
      context.fillRect(0, 0, previewImageWidth, previewImageHeight);
    }
    // Darkens from 189 downwards, so that the white title stands out on light covers.
    const shade = context.createLinearGradient(0, 0.3 * previewImageHeight, 0, previewImageHeight);
    shade.addColorStop(0, "rgb(0 0 0 / 0)");
    shade.addColorStop(1, "rgb(0 0 0 / 0.55)");
    context.fillStyle = shade;
    context.fillRect(0, 0, previewImageWidth, previewImageHeight);
    if (icon) await drawIcon(context, icon);
    drawTitle(context, title || "Untitled", icon !== "");
    return canvas.toDataURL("image/jpeg", 0.8);
  } catch {
    return "";
  }
}
