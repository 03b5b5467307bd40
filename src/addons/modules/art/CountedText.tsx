import { localize } from "../../../i18n/localize.ts";

/**
 * "12 days" with its number in large type. It is translated as a whole, since the number decides on the words
 * around it: Arabic says "2 days" in one.
 */
export function CountedText({ count, unit }: { count: string; unit: string }) {
  const text = localize(`${count} ${unit}`);
  const start = text.indexOf(count);
  if (start === -1) return text;
  const [before, after] = [text.slice(0, start), text.slice(start + count.length)];
  return (
    <>
      {before && <span className="tile-unit">{before}</span>}
      {count}
      {after && <span className="tile-unit">{after}</span>}
    </>
  );
}
