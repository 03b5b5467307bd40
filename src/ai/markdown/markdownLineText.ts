const markers = [
  /^#{1,3}\s+/,
  /^[-*]\s+\[[ xX]\]\s+/,
  /^[-*+]\s+/,
  /^\d+[.)]\s+/,
  /^>\s?/,
  /^<callout(?:\s[^>]*)?>/,
  /^<details>\s*<summary>/,
];

/** The text that a printed line stands for: models name a block by the line they read. */
export function markdownLineText(line: string): string {
  const text = line.trim();
  const marker = markers.find((pattern) => pattern.test(text));
  return (marker ? text.replace(marker, "") : text).replace(/<\/(?:callout|summary)>$/, "").trim();
}
