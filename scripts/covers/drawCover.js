import { createCanvas, height, width } from "./canvas.js";
import { createNoise, createRandom } from "./random.js";

/** Paints the cover of an id: the picture and its small form as base64 WebP. */
export async function drawCover(id) {
  const { paint } = await import(`./paintings/${id}.js`);
  const random = createRandom(id);
  const ctx = createCanvas();
  const finished = paint({ ctx, random, ...createNoise(random) }) ?? ctx;
  return finish(finished.canvas);
}

/** Cuts the middle out of a picture given as a data URL. */
export async function cutCover(dataUrl) {
  const picture = await createImageBitmap(await (await fetch(dataUrl)).blob());
  const ctx = createCanvas();
  ctx.imageSmoothingQuality = "high";
  const scale = Math.max(width / picture.width, height / picture.height);
  const [wide, tall] = [picture.width * scale, picture.height * scale];
  ctx.drawImage(picture, (width - wide) / 2, (height - tall) / 2, wide, tall);
  return finish(ctx.canvas);
}

async function finish(canvas) {
  const thumb = createCanvas(360, 120);
  thumb.imageSmoothingQuality = "high";
  const cut = width / 3;
  thumb.drawImage(canvas, 0, (height - cut) / 2, width, cut, 0, 0, 360, 120);
  return { "": await encode(canvas, 118), "-thumb": await encode(thumb.canvas, 7.8) };
}

/** As good as the size allows. */
async function encode(canvas, kilobytes) {
  for (let quality = 0.9; ; quality -= 0.05) {
    const blob = await canvas.convertToBlob({ type: "image/webp", quality });
    if (blob.size > kilobytes * 1024 && quality > 0.1) continue;
    const bytes = new Uint8Array(await blob.arrayBuffer());
    let text = "";
    for (let start = 0; start < bytes.length; start += 8192)
      text += String.fromCharCode(...bytes.subarray(start, start + 8192));
    return btoa(text);
  }
}
