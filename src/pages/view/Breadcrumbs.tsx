/*
 * Draws the way to a page as a row of buttons and takes blocks dropped on the pages above it.
 * foldCrumbs decides which pages stand in the row and which go behind a button with a menu. The
 * row holds the id of the page under a dragged block and makes the drag handlers; the folded part
 * is handed both, so a page in the menu takes a drop just as one in the row does.
 */
import { ChevronRight, Ellipsis } from "lucide-react";
import { type DragEvent, Fragment, useEffect, useRef, useState } from "react";
import { blockMoveType, readBlockMoves } from "../../editor/blockMoveDrag.ts";
import { PageIcon } from "../../seams/PageIcon.tsx";
import { lazyPart } from "../../ui/lazyPart.tsx";
import { usePhoneLayout } from "../../ui/phoneLayout.ts";
import { type Crumb, foldCrumbs } from "./pageFacts.ts";

const HiddenCrumbs = lazyPart(() => import("./HiddenCrumbs.tsx").then((file) => file.HiddenCrumbs));

export interface BreadcrumbsProps {
  crumbs: readonly Crumb[];
  onSelectPage(pageId: string): void;
  /**
   * Left out where blocks can't be moved: then no page gets drag handlers.
   */
  onMoveBlockToPage?(blockId: string, fromPageId: string, toPageId: string): void;
}

/**
 * Asks for the type alone, since browsers don't let the data of a drag be read before the drop.
 */
const carriesBlock = (event: DragEvent) => event.dataTransfer.types.includes(blockMoveType);

/** The way to the page. Blocks can be dropped on the pages above it. */
export function Breadcrumbs({ crumbs, onSelectPage, onMoveBlockToPage }: BreadcrumbsProps) {
  const [dropId, setDropId] = useState<string | null>(null);
  // The last crumb is the page itself. An empty way has none.
  const current = crumbs.at(-1)?.id;
  const { shown, hidden, hiddenAt } = foldCrumbs(crumbs, usePhoneLayout());

  // Gives undefined without the callback and false for the current page. Both spread into an
  // element as no props at all.
  const dropHandlers = (pageId: string) =>
    onMoveBlockToPage &&
    pageId !== current && {
      onDragOver: (event: DragEvent) => {
        if (!carriesBlock(event)) return;
        // Without this the browser would not allow a drop here.
        event.preventDefault();
        event.dataTransfer.dropEffect = "move";
        setDropId(pageId);
      },
      onDragLeave: (event: DragEvent) => {
        // Moving on to the icon or title inside the same button also fires this event, so the mark
        // goes only when the pointer has left the whole element.
        if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setDropId(null);
      },
      onDrop: (event: DragEvent) => {
        event.preventDefault();
        setDropId(null);
        // One drag can carry several blocks, each with the page it comes from. Those that are on
        // this page already stay where they are.
        for (const { blockId, pageId: fromPageId } of readBlockMoves(event.dataTransfer)) {
          if (fromPageId !== pageId) onMoveBlockToPage(blockId, fromPageId, pageId);
        }
      },
    };

  // The fold comes before the crumb at hiddenAt. With two pages shown and hiddenAt 1, the row
  // reads: first page, arrow, fold, arrow, second page.
  return (
    <nav className="breadcrumbs" aria-label="Breadcrumbs">
      {shown.map(({ id, title, icon }, index) => (
        <Fragment key={id}>
          {index > 0 && <ChevronRight className="points-along" size={14} aria-hidden="true" />}
          {hidden.length > 0 && index === hiddenAt && (
            <>
              <FoldedCrumbs
                crumbs={hidden}
                dropId={dropId}
                dropHandlers={dropHandlers}
                onSelectPage={onSelectPage}
              />
              <ChevronRight className="points-along" size={14} aria-hidden="true" />
            </>
          )}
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

export interface FoldedCrumbsProps {
  crumbs: readonly Crumb[];
  dropId: string | null;
  dropHandlers(pageId: string): object | false | undefined;
  onSelectPage(pageId: string): void;
}

/** The button that stands for the middle of a long way. A dragged block opens it, too. */
function FoldedCrumbs(props: FoldedCrumbsProps) {
  const [isOpen, setOpen] = useState(false);
  // Kept apart from isOpen, because a menu opened by a drag is not modal and closes with the end
  // of the drag, not through onClose.
  const [isForDrop, setForDrop] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (!isForDrop) return;
    // Once the drop is done with; a block that moved away can no longer tell that its drag ended.
    const close = () => void setTimeout(() => setForDrop(false));
    const endings = ["dragend", "drop"];
    // Listens while the event is still on its way down, so a handler that stops it can't leave the
    // menu open. The timeout in close then lets the menu's own drop handler run first.
    for (const ending of endings) window.addEventListener(ending, close, true);
    return () => {
      for (const ending of endings) window.removeEventListener(ending, close, true);
    };
  }, [isForDrop]);
  return (
    <>
      <button
        ref={button}
        type="button"
        className="crumb crumb-fold"
        aria-label="Pages between"
        aria-haspopup="menu"
        aria-expanded={isOpen}
        data-tip="Pages between"
        onClick={() => setOpen(!isOpen)}
        onDragEnter={(event) => {
          // Dragged files or plain text don't open the menu.
          if (carriesBlock(event)) setForDrop(true);
        }}
      >
        <Ellipsis size={15} aria-hidden="true" />
      </button>
      {(isOpen || isForDrop) && (
        <HiddenCrumbs {...props} isForDrop={isForDrop} anchorRef={button} onClose={() => setOpen(false)} />
      )}
    </>
  );
}
