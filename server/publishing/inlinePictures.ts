/** A picture that stands in a page as a data address. */
export interface InlinePicture {
  /** What follows "image/". */
  type: string;
  base64: string;
}

const pictureStart = /^data:image\/([a-z0-9.+-]{1,50});base64,/i;

export function readPicture(address: string): InlinePicture | null {
  const [start = "", type = ""] = pictureStart.exec(address.slice(0, 100)) ?? [];
  return start ? { type: type.toLowerCase(), base64: address.slice(start.length) } : null;
}

/** Letters that are decoded between two pauses. */
const stretch = 256 * 1024;

/** The bytes of a picture in pieces, each of which can be written as base64 by itself. */
export function* pictureBytes({ base64 }: InlinePicture): Generator<undefined, Buffer[]> {
  const pieces: Buffer[] = [];
  let rest = "";
  for (let at = 0; at < base64.length; at += stretch) {
    const letters = rest + base64.slice(at, at + stretch).replace(/[^\w+/-]+/g, "");
    const whole = letters.length - (letters.length % 4);
    pieces.push(Buffer.from(letters.slice(0, whole), "base64"));
    rest = letters.slice(whole);
    yield;
  }
  return rest ? [...pieces, Buffer.from(rest, "base64")] : pieces;
}
