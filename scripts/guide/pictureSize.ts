import { readFileSync } from "node:fs";

/** Pictures show the interface at twice its size, for sharp screens. */
export const pictureScale = 2;

/** The size at which a WebP picture shows the interface as it is; null when there is no such file. */
export function lifeSize(path: string): { width: number; height: number } | null {
  let bytes: Buffer;
  try {
    bytes = readFileSync(path);
  } catch {
    return null;
  }
  const form = bytes.toString("latin1", 12, 16);
  if (form !== "VP8X" && form !== "VP8 ") throw new Error(`${path} is no WebP picture of the kind kept here`);
  const [width, height] =
    form === "VP8X"
      ? [bytes.readUIntLE(24, 3) + 1, bytes.readUIntLE(27, 3) + 1]
      : [bytes.readUInt16LE(26) & 0x3fff, bytes.readUInt16LE(28) & 0x3fff];
  return { width: Math.round(width / pictureScale), height: Math.round(height / pictureScale) };
}
