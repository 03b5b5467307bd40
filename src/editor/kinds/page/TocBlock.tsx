import type { PlainBlock } from "../../../model/records.ts";
import { plainInlineText } from "../../../model/text/inlineMarks.ts";
import { findBlockElement } from "../../../seams/blockMarks.ts";
import type { BlockKindProps } from "../../../seams/blockProps.ts";
import { markSearchTarget, scrollTo } from "../../../ui/searchTarget.ts";
import { collectHeadings, headingLevels } from "../../list/headings.ts";
import "./pageBlocks.css";

const highlightTime = 1600;

/** Scrolls to a heading and lets it stand out for a moment, like a found text. */
function showHeading(blockId: string): void {
  const heading = findBlockElement(document, blockId);
  if (!heading) return;
  scrollTo(heading, "center");
  markSearchTarget(heading, highlightTime);
}

export function TocBlock({ toc = [] }: BlockKindProps<PlainBlock>) {
  const headings = collectHeadings(toc);
  if (headings.length === 0)
    return <p className="toc-none">Add headings to this page and they will be listed here.</p>;
  return (
    <nav className="toc" aria-label="Table of contents">
      {headings.map((heading) => {
        const text = plainInlineText(heading.content).trim();
        return (
          <button
            key={heading.id}
            type="button"
            data-level={headingLevels[heading.type]}
            onClick={() => showHeading(heading.id)}
          >
            {text ? <span dir="auto">{text}</span> : "Untitled heading"}
          </button>
        );
      })}
    </nav>
  );
}
