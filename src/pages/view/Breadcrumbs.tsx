import { ChevronRight } from "lucide-react";
import { type DragEvent, Fragment, useState } from "react";
import { blockMoveType, readBlockMoveDrag } from "../../editor/blockMoveDrag.ts";
import { PageIcon } from "../../store/files/PageIcon.tsx";
import type { Crumb } from "./pageFacts.ts";

export interface BreadcrumbsProps {
  crumbs: readonly Crumb[];
  onSelectPage(pageId: string): void;
  onMoveBlockToPage?(blockId: string, fromPageId: string, toPageId: string): void;
}

/** The way to the page. Blocks can be dropped on the pages above it. */
export function Breadcrumbs({ crumbs, onSelectPage, onMoveBlockToPage }: BreadcrumbsProps) {
  const [dropId, setDropId] = useState<string | null>(null);
  const current = crumbs.at(-1)?.id;

  const dropHandlers = (pageId: string) =>
    onMoveBlockToPage &&
    pageId !== current && {
      onDragOver: (event: DragEvent) => {
        if (!event.dataTransfer.types.includes(blockMoveType)) return;
        event.preventDefault();
        event.dataTransfer.dropEffect = "move";
        setDropId(pageId);
      },
      onDragLeave: () => setDropId(null),
      onDrop: (event: DragEvent) => {
        event.preventDefault();
        setDropId(null);
        const moved = readBlockMoveDrag(event.dataTransfer);
        if (moved && moved.pageId !== pageId) onMoveBlockToPage(moved.blockId, moved.pageId, pageId);
      },
    };

  return (
    <nav className="breadcrumbs" aria-label="Breadcrumbs">
      {crumbs.map(({ id, title, icon }, index) => (
        <Fragment key={id}>
          {index > 0 && <ChevronRight className="points-along" size={14} aria-hidden="true" />}
          <button
            type="button"
            className={dropId === id ? "crumb drop-target" : "crumb"}
            aria-current={id === current ? "page" : undefined}
            title={title || "Untitled"}
            translate={title ? "no" : undefined}
            onClick={() => onSelectPage(id)}
            {...dropHandlers(id)}
          >
            <PageIcon icon={icon} size={15} />
            <span className="crumb-title" dir={title ? "auto" : undefined}>
              {title || "Untitled"}
            </span>
          </button>
        </Fragment>
      ))}
    </nav>
  );
}
