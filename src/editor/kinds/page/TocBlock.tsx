/*
 * Lists the headings of a page as buttons, each of which leads to its heading. The blocks handed
 * in are narrowed to headings for drawing; a click then asks the context for the blocks of the
 * page and has the heading revealed, with the scroll and highlight passed along as a callback.
 */
import { use } from "react";
import type { PlainBlock } from "../../../model/records.ts";
import { contentPlainText } from "../../../model/text/contentText.ts";
import type { BlockKindProps } from "../../../seams/blockProps.ts";
import { markSearchTarget, scrollTo } from "../../../ui/searchTarget.ts";
import { collectHeadings, headingLevels } from "../../list/headings.ts";
import { revealBlock } from "../../shell/openToggles.ts";
import { PageBlocksContext } from "../../shell/shellProps.ts";
import "./pageBlocks.css";

const highlightTime = 1600;

/** Scrolls to a heading and lets it stand out for a moment, like a found text. */
function showHeading(heading: HTMLElement): void {
  scrollTo(heading, "center");
  markSearchTarget(heading, highlightTime);
}

export function TocBlock({ toc = [] }: BlockKindProps<PlainBlock>) {
  const headings = collectHeadings(toc);
  // The context holds a function, not the blocks: it is called at the click, so what is searched
  // then is not tied to this drawing.
  const blocksOfPage = use(PageBlocksContext);
  if (headings.length === 0)
    return <p className="toc-none">Add headings to this page and they will be listed here.</p>;
  return (
    <nav className="toc" aria-label="Table of contents">
      {headings.map((heading) => {
        const text = contentPlainText(heading.content);
        return (
          <button
            key={heading.id}
            type="button"
            data-level={headingLevels[heading.type]}
            onClick={() => revealBlock(blocksOfPage(), heading.id, showHeading)}
          >
            {text ? <span dir="auto">{text}</span> : "Untitled heading"}
          </button>
        );
      })}
    </nav>
  );
}
