import type { ReactNode } from "react";
import type { Page, Workspace } from "../../model/records.ts";
import type { RowOpenRequest } from "../../seams/workspaceContexts.ts";

export interface RowPlace {
  databaseId: string;
  rowId: string;
}

/** A row that is open on a page. */
export interface ShownRow extends RowPlace {
  /** It takes the place of the page. */
  isWhole: boolean;
}

/** A row to open as soon as the page that holds it is shown. */
export interface PendingPeek extends Pick<RowOpenRequest, "blockId" | "rowId" | "template"> {
  pageId: string;
}

/**
 * What shows a page gives its view. The view changes no data itself: it reports whole new pages and asks
 * for everything else. A control whose callback is missing is not shown.
 */
export interface PageViewProps {
  page: Page;
  /** What is written in its pages, this one too, may be a moment old: `page` is the newest. */
  workspace: Workspace;
  onUpdate(page: Page): void;
  onSelectPage(pageId: string): void;
  onMoveBlockToPage?(blockId: string, fromPageId: string, toPageId: string): void;
  pendingPeek?: PendingPeek | null;
  onPendingPeekOpened?(): void;
  /** Told which row is open, whenever that is another; null when none is. */
  onShowRow?(row: ShownRow | null): void;
  /** Opens the daily note of a day, today's without one. */
  onOpenDailyNote?(date?: string): void;
  /** What new daily notes start with: "", "journal", a page's id, or "new" for a new template. */
  onChooseDailyTemplate?(value: string): void;
  onOpenTemplates?(): void;
  onApplyTemplate?(templatePageId: string): void;
  onSaveAsTemplate?(): void;
  onEnterZen?(): void;
  onOpenHistory?(row?: RowPlace): void;
  /** Exports this page, or a row given as a page. */
  onExportMarkdown?(page?: Page): void;
  onPrint?(): void;
  /** What "Copy link" copies for a page that is not of the open workspace. */
  linkToPage?: string;
  onPublish?(): void;
  onShareLink?(): void;
  /** Makes a page below this one and answers its id. */
  onCreateSubpage(open: boolean, title?: string): string;
  onDelete(): void;
  onDuplicate(): void;
  onMove?(): void;
  onToggleFavorite(pageId?: string): void;
  readOnly?: boolean;
  /** Comments may be written although the page may not be edited. */
  canComment?: boolean;
  onTogglePasswordLock?(): void;
  onLockNow?(): void;
  notesUnlocked?: boolean;
  onUnlockNotes?(): void;
  onToggleRowPasswordLock?(row: RowPlace, locked: boolean): void;
  /** The place in the title bar that takes the page's toolbar. */
  toolbarSlot?: HTMLElement | null;
  /** Shown above the document. */
  banner?: ReactNode;
}
