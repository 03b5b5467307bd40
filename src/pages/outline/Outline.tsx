import { type RefObject, useEffect, useState } from "react";
import { type HeadingBlock, headingLevels } from "../../editor/list/headings.ts";
import { revealBlock } from "../../editor/shell/openToggles.ts";
import type { Block } from "../../model/records.ts";
import { contentPlainText } from "../../model/text/contentText.ts";
import { findBlockElement } from "../../seams/blockMarks.ts";
import { markSearchTarget, scrollTo } from "../../ui/searchTarget.ts";
import "./outline.css";

/** How far below the top of the page a heading counts as reached. */
const referenceLine = 120;

/**
 * Whether a heading stands above a line. Browsers skip runs of blocks far off the screen: measuring what is in
 * them would lay them out, at every frame while somebody scrolls.
 */
function isAbove(line: number, heading: Element): boolean {
  const run = heading.closest(".page-document > .block-editor > .block-run")?.getBoundingClientRect();
  if (run && run.top > line) return false;
  return (run && run.bottom <= line) || heading.getBoundingClientRect().top <= line;
}

function findActive(ids: readonly string[], scroll: HTMLElement): string | undefined {
  const line = scroll.getBoundingClientRect().top + referenceLine;
  let active = ids[0];
  for (const id of ids) {
    const element = findBlockElement(scroll, id);
    if (element && isAbove(line, element)) active = id;
  }
  return active;
}

interface OutlineProps {
  headings: readonly HeadingBlock[];
  blocksRef: RefObject<readonly Block[]>;
  /** The scroll area that holds the blocks. */
  scrollRef: RefObject<HTMLElement | null>;
}

/** The headings of a page, and which of them is being read. */
export function Outline({ headings, blocksRef, scrollRef }: OutlineProps) {
  const [active, setActive] = useState(headings[0]?.id);
  const idText = headings.map((heading) => heading.id).join("\n");

  useEffect(() => {
    const scroll = scrollRef.current;
    if (!scroll) return;
    const ids = idText.split("\n");
    let frame = 0;
    const update = () => {
      frame = 0;
      setActive(findActive(ids, scroll));
    };
    const onScroll = () => {
      if (frame === 0) frame = requestAnimationFrame(update);
    };
    update();
    scroll.addEventListener("scroll", onScroll, { passive: true });
    return () => {
      cancelAnimationFrame(frame);
      scroll.removeEventListener("scroll", onScroll);
    };
  }, [idText, scrollRef]);

  const jump = (id: string) =>
    revealBlock(blocksRef.current, id, (element) => {
      scrollTo(element, "start");
      markSearchTarget(element);
    });

  return (
    <div className="page-outline">
      <div className="outline-rail" aria-hidden="true">
        {headings.map(({ id, type }) => (
          <span key={id} className={id === active ? "active" : undefined} data-level={headingLevels[type]} />
        ))}
      </div>
      <nav aria-label="On this page">
        {headings.map(({ id, type, content }) => {
          const text = contentPlainText(content);
          return (
            <button
              key={id}
              type="button"
              aria-current={id === active ? "location" : undefined}
              data-level={headingLevels[type]}
              onClick={() => jump(id)}
            >
              <span dir={text ? "auto" : undefined}>{text || "Untitled heading"}</span>
            </button>
          );
        })}
      </nav>
    </div>
  );
}
