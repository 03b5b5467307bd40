import type { TextSegment } from "../cards/noteCards.ts";

interface CardTextProps {
  segments: readonly TextSegment[];
  /** Whether what was hidden is shown. */
  revealed: boolean;
}

export function CardText({ segments, revealed }: CardTextProps) {
  return segments.map(({ text, gap }, at) => {
    // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of one text never change places
    if (!gap) return <span key={at}>{text}</span>;
    return revealed ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: as above
      <mark key={at}>{text}</mark>
    ) : (
      // biome-ignore lint/suspicious/noArrayIndexKey: as above
      <span key={at} className="study-gap">
        {"\u2003…\u2003"}
      </span>
    );
  });
}
