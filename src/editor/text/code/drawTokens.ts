/*
 * Redraws coloured code by keeping the nodes of equal tokens at the front and the back and
 * rebuilding those between. The element must hold exactly one child node for each drawn token,
 * since token indexes serve as child indexes.
 */
import type { CodeToken } from "./tokenizeCode.ts";

function tokenNode({ text, kind }: CodeToken): Node {
  if (!kind) return new Text(text);
  const element = document.createElement("span");
  element.className = `tok-${kind}`;
  element.textContent = text;
  return element;
}

const isSame = (a: CodeToken | undefined, b: CodeToken | undefined) =>
  a?.text === b?.text && a?.kind === b?.kind;

/** Shows tokens in an element that shows others, and touches only those that differ. */
export function drawTokens(
  element: Element,
  drawn: readonly CodeToken[],
  tokens: readonly CodeToken[],
): void {
  const shorter = Math.min(drawn.length, tokens.length);
  let start = 0;
  while (start < shorter && isSame(drawn[start], tokens[start])) start++;
  let end = 0;
  // Going no further than shorter - start keeps a token from counting twice: from [a] to [a, a],
  // start is 1 and end stays 0.
  while (end < shorter - start && isSame(drawn.at(-1 - end), tokens.at(-1 - end))) end++;

  // Looked up before the removal shifts the indexes; null makes the insertion append.
  const following = element.childNodes[drawn.length - end] ?? null;
  for (let count = drawn.length - end - start; count > 0; count--) element.childNodes[start]?.remove();
  const fresh = document.createDocumentFragment();
  for (const token of tokens.slice(start, tokens.length - end)) fresh.append(tokenNode(token));
  element.insertBefore(fresh, following);
}
