import { type RefObject, useLayoutEffect, useRef } from "react";
import { collectHeadings, type HeadingBlock } from "../../editor/list/headings.ts";
import { isSameList } from "../../model/merge/mergeLists.ts";
import type { Block } from "../../model/records.ts";
import { lazyPart } from "../../ui/lazyPart.tsx";
import { useKept } from "../../ui/useKept.ts";

const Outline = lazyPart(() => import("./Outline.tsx").then((file) => file.Outline), {
  texts: "page",
});

interface PageOutlineProps {
  blocks: readonly Block[];
  /** The scroll area that holds the blocks. */
  scrollRef: RefObject<HTMLElement | null>;
}

/** The headings of a page at its edge. It is drawn again only when one of them changes. */
export function PageOutline({ blocks, scrollRef }: PageOutlineProps) {
  const headings = useKept<HeadingBlock[]>(collectHeadings(blocks), isSameList);
  // A press needs the newest blocks, which must not draw the headings anew at each letter.
  const blocksRef = useRef(blocks);
  useLayoutEffect(() => {
    blocksRef.current = blocks;
  });
  if (headings.length < 2) return null;
  return <Outline headings={headings} blocksRef={blocksRef} scrollRef={scrollRef} />;
}
