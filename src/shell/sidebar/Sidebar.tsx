/*
 * Draws the panel beside the page and ties its parts to one workspace. The workspace is deferred,
 * reduced to its tree pages and handed down to favorites, page tree and footer; the handlers
 * travel beside it as one actions object. Sidebar owns the TreeState that the rows read and tells
 * it of the selected page. It also takes drags that end on free space of the list, which move
 * pages to the top level.
 */
import { ChevronRight, Plus } from "lucide-react";
import { type DragEvent, type ReactNode, useDeferredValue, useLayoutEffect, useRef, useState } from "react";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { readBlockMoves } from "../../editor/blockMoveDrag.ts";
import { takeBlock } from "../../model/blocks/moveBlocks.ts";
import { ancestorsOf, topLevelPages } from "../../model/pageTree.ts";
import type { Workspace } from "../../model/records.ts";
import { PageIcon } from "../../seams/PageIcon.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import { PanelResizer } from "../../ui/PanelResizer.tsx";
import { useKept } from "../../ui/useKept.ts";
import type { TransferTarget } from "../screen/transferTargets.ts";
import { dragKind, pageDragType } from "./dragData.ts";
import { areSameFavorites, type Favorite, favoritesOf } from "./favorites.ts";
import { useOpenPageInView } from "./openPageInView.ts";
import { PageName } from "./PageName.tsx";
import { PageTree } from "./PageTree.tsx";
import type { TreeActions } from "./PageTreeItem.tsx";
import { SidebarFooter, type SidebarFooterActions } from "./SidebarFooter.tsx";
import { useStableCallbacks } from "./stableCallbacks.ts";
import type { TemplateTarget } from "./TemplatesPanel.tsx";
import { atTheEnd } from "./treeDrops.ts";
import { useTreePages } from "./treePages.ts";
import { TreeState } from "./treeState.ts";
import { WorkspaceSwitcher } from "./WorkspaceSwitcher.tsx";
import "./sidebar.css";

export interface SidebarProps extends TreeActions, SidebarFooterActions {
  workspace: Workspace;
  /** Empty while no page of this workspace is on screen. */
  selectedPageId: string;
  readOnly?: boolean;
  /** The open team workspace, for the templates that everybody there shares. */
  teamName?: string;
  /** Workspaces to which a template can be copied. */
  copyTargets?: readonly TransferTarget[];
  /** Databases whose new rows can start from a template. */
  rowTargets?: readonly TemplateTarget[];
  canOpenWindow?: boolean;
  onCreatePage(parentId: string | null, kind?: string): void;
  onOpenAddNew(): void;
  /** Pages that other workspaces share with the person. */
  sharedPages?: ReactNode;
}

/**
 * One constant for both defaults: a literal [] there would be a new array, and so a changed prop,
 * at each draw.
 */
const noTargets: readonly never[] = [];

/** The panel beside the page: workspaces, favourites, the page tree, templates and trash. */
export function Sidebar({
  workspace: newest,
  selectedPageId,
  readOnly = false,
  teamName,
  copyTargets = noTargets,
  rowTargets = noTargets,
  canOpenWindow = false,
  sharedPages,
  ...given
}: SidebarProps) {
  // The rest object given is new at every draw. Passed on as it is, it would defeat the memo of
  // each PageTreeItem.
  const actions = useStableCallbacks(given);
  // Looking through thousands of pages waits until the letter that was typed is on screen.
  const workspace = useDeferredValue(newest);

  // Typing in a page leaves these as they are, and with them everything below.
  const pages = useTreePages(workspace.pages);
  const favorites = useKept(favoritesOf(workspace), areSameFavorites);
  const above = ancestorsOf(pages, selectedPageId).map(({ id }) => id);
  // Made once and kept while the sidebar is mounted. Later selections reach it through the layout
  // effect below, before the browser paints.
  const [tree] = useState(() => new TreeState(selectedPageId, above));
  useLayoutEffect(() => tree.select(selectedPageId, above), [tree, selectedPageId, above]);
  const list = useRef<HTMLDivElement>(null);
  useOpenPageInView(list, selectedPageId, pages);
  const roots = topLevelPages({ pages, rootPageIds: workspace.rootPageIds });

  const [isRootDrop, setRootDrop] = useState(false);
  /** The pages that a drop on free space moves: a dragged page, or those that dragged links lead to. */
  const droppedPageIds = (data: DataTransfer): string[] => {
    // Dragged blocks take precedence; without them the data holds at most one page id. When that
    // type is missing, getData gives an empty string, which filter(Boolean) turns into an empty
    // list.
    const moves = readBlockMoves(data);
    if (moves.length === 0) return [data.getData(pageDragType)].filter(Boolean);
    return moves.flatMap(({ pageId, blockId }) => {
      // Looks in newest and not in the deferred workspace, which may lag behind the blocks being
      // dragged.
      const link = takeBlock(newest.pages[pageId]?.blocks ?? [], blockId)?.taken;
      // Other blocks give an empty array, which flatMap drops: of three dragged blocks with one
      // page link among them, one id is left.
      return link?.type === "page" ? link.pageId : [];
    });
  };

  return (
    <aside className="sidebar" aria-label="Workspace pages" data-read-only={readOnly || undefined}>
      <PanelResizer variable="--sidebar-width" min={200} max={480} label="Resize sidebar" />
      <WorkspaceSwitcher workspaceName={workspace.name} />
      <div
        ref={list}
        className="sidebar-scroll"
        onDragOverCapture={scrollNearEdges}
        onDragOver={(event) => {
          // The browser refuses a drop unless dragover is prevented, so drags of other kinds are
          // simply not accepted here.
          if (!dragKind(event.dataTransfer)) return;
          event.preventDefault();
          event.dataTransfer.dropEffect = "move";
          // The mark goes off in onDropCapture, which runs before a handler further down could
          // stop the event.
          setRootDrop(true);
        }}
        onDragLeave={(event) => {
          // This event also comes when the pointer passes between elements inside the list.
          // relatedTarget tells where it goes; null, as when it leaves the window, takes the mark
          // off.
          if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setRootDrop(false);
        }}
        onDropCapture={() => setRootDrop(false)}
        onDrop={(event) => {
          if (!dragKind(event.dataTransfer)) return;
          event.preventDefault();
          tree.endDrag();
          // The null parent is the top level. Several pages are moved one by one, in the order of
          // the list.
          for (const pageId of droppedPageIds(event.dataTransfer)) actions.onMovePage(pageId, null, atTheEnd);
        }}
      >
        <Favorites favorites={favorites} selectedPageId={selectedPageId} onSelect={actions.onSelect} />
        {sharedPages}
        <PagesSection isDropTarget={isRootDrop} readOnly={readOnly} actions={actions}>
          <PageTree
            roots={roots}
            pages={pages}
            tree={tree}
            actions={actions}
            canOpenWindow={canOpenWindow}
            readOnly={readOnly}
          />
        </PagesSection>
      </div>
      <SidebarFooter
        pages={pages}
        trash={workspace.trash}
        dailyTemplate={workspace.settings.dailyTemplate}
        readOnly={readOnly}
        teamName={teamName}
        copyTargets={copyTargets}
        rowTargets={rowTargets}
        actions={actions}
        canShareTemplates={given.onShareTemplate !== undefined}
        canUseForDaily={given.onUseForDaily !== undefined}
      />
    </aside>
  );
}

/** The height of the strips at the ends of the list in which a drag scrolls it. */
const scrollStrip = 48;

/**
 * Runs in the capture phase, so it works over the rows too, whatever they do with the event. The
 * browser repeats dragover while the pointer rests, which keeps the list moving.
 */
function scrollNearEdges(event: DragEvent<HTMLElement>): void {
  const list = event.currentTarget;
  const { top, bottom } = list.getBoundingClientRect();
  const fromTop = event.clientY - top;
  const fromBottom = bottom - event.clientY;
  // The step grows towards the edge: 18 pixels from it gives (48 - 18) / 3 = 10 pixels an event,
  // and the edge itself gives 16.
  const step = (distance: number) => Math.ceil((scrollStrip - distance) / 3);
  // The browser keeps scrollTop within its range. In a list lower than two strips, the upper strip
  // wins where they overlap.
  if (fromTop < scrollStrip) list.scrollTop -= step(fromTop);
  else if (fromBottom < scrollStrip) list.scrollTop += step(fromBottom);
}

function Favorites({
  favorites,
  selectedPageId,
  onSelect,
}: {
  favorites: readonly Favorite[];
  selectedPageId: string;
  onSelect(id: string): void;
}) {
  // Without favorites the heading goes as well, so no empty section is left.
  if (favorites.length === 0) return null;
  return (
    <section className="sidebar-section" aria-label="Favorites">
      <h2 className="sidebar-caption">Favorites</h2>
      {favorites.map(({ id, title, icon }) => (
        <button
          key={id}
          type="button"
          className="sidebar-entry"
          aria-current={id === selectedPageId ? "page" : undefined}
          onClick={() => onSelect(id)}
        >
          <PageIcon icon={icon} />
          <PageName title={title} className="tree-title" />
        </button>
      ))}
    </section>
  );
}

function PagesSection({
  isDropTarget,
  readOnly,
  actions,
  children,
}: {
  isDropTarget: boolean;
  readOnly: boolean;
  actions: Pick<SidebarProps, "onCreatePage" | "onOpenAddNew">;
  children: ReactNode;
}) {
  const { activeTeam } = useAccount();
  // Folding takes the tree out of the document, but its TreeState belongs to Sidebar and is still
  // there when the section unfolds.
  const [isOpen, setOpen] = useState(true);
  // With no team open, or with the personal one, the heading says "Private".
  const isShared = activeTeam !== null && activeTeam.kind !== "personal";
  return (
    <section className="sidebar-section" data-drop-target={isDropTarget || undefined}>
      <div className="sidebar-head">
        <button
          type="button"
          className="sidebar-caption"
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
        >
          {isShared ? "Shared" : "Private"}
          <ChevronRight size={12} className="points-along" aria-hidden="true" />
        </button>
        {!readOnly && (
          <IconButton icon={Plus} label="Add a page" onClick={() => actions.onCreatePage(null)} />
        )}
      </div>
      {isOpen && (
        <>
          {children}
          {!readOnly && (
            <button type="button" className="sidebar-entry sidebar-add" onClick={actions.onOpenAddNew}>
              <Plus size={16} aria-hidden="true" />
              <span>Add new</span>
            </button>
          )}
        </>
      )}
    </section>
  );
}
