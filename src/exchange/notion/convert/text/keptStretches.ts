/**
 * Takes stretches out of a text while the rest of it is rewritten, so that code, addresses and mentions come
 * through word for word. Null characters stand for them: the text must have none of its own.
 */
export class KeptStretches {
  #stretches: string[] = [];

  /** What stands for a stretch until `restore`. */
  keep(stretch: string): string {
    this.#stretches.push(this.restore(stretch));
    return `\0${this.#stretches.length - 1}\0`;
  }

  restore(text: string): string {
    return text.replace(/\0(\d+)\0/g, (_, index) => this.#stretches[Number(index)] ?? "");
  }

  /** Keeps inline code, with its fences or without. */
  keepCode(text: string, withFences = true): string {
    let result = "";
    let end = 0;
    // Lengths of fences without a second one, or the rest of the text would be searched for each of them.
    const unclosed = new Set<number>();
    for (const { 0: fence, index } of text.matchAll(/\\.|`+/gs)) {
      if (index < end || fence.startsWith("\\") || unclosed.has(fence.length)) continue;
      const codeEnd = closingFence(text, fence, index + fence.length);
      if (codeEnd === -1) {
        unclosed.add(fence.length);
        continue;
      }
      const cut = withFences ? 0 : fence.length;
      result += text.slice(end, index) + this.keep(text.slice(index + cut, codeEnd - cut));
      end = codeEnd;
    }
    return result + text.slice(end);
  }
}

/** Behind the next row of exactly as many backticks, or -1. */
function closingFence(text: string, fence: string, from: number): number {
  let at = text.indexOf(fence, from);
  while (at !== -1) {
    let end = at + fence.length;
    while (text.charAt(end) === "`") end++;
    if (end - at === fence.length) return end;
    at = text.indexOf(fence, end);
  }
  return -1;
}
