/** The characters that one place of a pattern takes, such as "a", "." or "[a-z]". */
export type CharacterSet = (codeUnit: number) => boolean;

const inside = 1;
const outside = 2;

/**
 * The set that a piece of a pattern stands for. The platform's own engine says what is in it, once for
 * each character, so that every class and escape means what it means there.
 */
export function characterSet(piece: string): CharacterSet {
  if (piece.length === 1 && piece !== ".") {
    const wanted = piece.charCodeAt(0);
    return (codeUnit) => codeUnit === wanted;
  }
  const expression = new RegExp(`^${piece}$`);
  /** What is known, in pages of 256 characters: a text seldom uses more than two. */
  const pages: Uint8Array[] = [];
  return (codeUnit) => {
    // Behind the end of a text there is no character.
    if (Number.isNaN(codeUnit)) return false;
    let page = pages[codeUnit >> 8];
    if (!page) {
      page = new Uint8Array(256);
      pages[codeUnit >> 8] = page;
    }
    const place = codeUnit & 255;
    if (page[place] === 0) page[place] = expression.test(String.fromCharCode(codeUnit)) ? inside : outside;
    return page[place] === inside;
  };
}
