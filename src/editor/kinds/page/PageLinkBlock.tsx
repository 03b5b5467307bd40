/*
 * Draws a block that points to another page as one button with that page's icon and title, or a
 * plain notice when the page is not found.
 */
import { ArrowUpRight, FileText } from "lucide-react";
import { findPage } from "../../../model/pageMap.ts";
import type { PageLinkBlock as PageLinkRecord } from "../../../model/records.ts";
import type { BlockKindProps } from "../../../seams/blockProps.ts";
import { PageName } from "./PageName.tsx";
import "./pageBlocks.css";

export function PageLinkBlock({ block, pages, onOpenPage }: BlockKindProps<PageLinkRecord>) {
  // The name comes from the page's own record, looked up at each drawing, since the block is read
  // for the id alone.
  const page = findPage(pages, block.pageId);
  if (!page) {
    return (
      <div className="page-link missing">
        <FileText size={18} />
        <span>This page is no longer available</span>
      </div>
    );
  }
  return (
    <button type="button" className="page-link" onClick={() => onOpenPage?.(page.id)}>
      <PageName page={page} size={18} />
      <ArrowUpRight size={15} className="page-link-arrow points-along" />
    </button>
  );
}
