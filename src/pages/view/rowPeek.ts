import { useEffect, useEffectEvent, useState } from "react";
import { findDatabaseBlock } from "../../model/blocks/databases.ts";
import { titleText } from "../../model/databaseIndex.ts";
import type { DatabaseBlock, Page, Row } from "../../model/records.ts";
import type { RowOpenRequest } from "../../seams/workspaceContexts.ts";
import { ignoreSecondPress } from "../../ui/lastPress.ts";
import { prefersReducedMotion } from "../../ui/motion.ts";
import type { OpenRow } from "../row/rowPeekProps.ts";
import type { PageViewProps, ShownRow } from "./pageViewProps.ts";

const leavingTime = 200;

/** On a tablet there may be no room for a row beside the page: it takes the page's place. */
function withRoom(mode: OpenRow["mode"] = "side"): OpenRow["mode"] {
  const room = document.querySelector(".page-area")?.clientWidth ?? 0;
  return mode === "side" && room < 620 ? "full" : mode;
}

/** Holds which row is open over a page. */
export function useRowPeek({ pendingPeek, onPendingPeekOpened }: PageViewProps) {
  const [request, setRequest] = useState<OpenRow | null>(null);
  /** The page makes room for a row, and takes it back. */
  const turnInto: typeof setRequest = (next) => {
    ignoreSecondPress();
    setRequest(next);
  };

  const takePending = useEffectEvent(() => {
    if (!pendingPeek) return;
    const { blockId, rowId, template } = pendingPeek;
    turnInto((open) => ({
      blockId,
      rowId,
      template,
      mode: withRoom(open?.mode === "full" ? "full" : "side"),
    }));
    onPendingPeekOpened?.();
  });
  useEffect(() => {
    if (pendingPeek) takePending();
  }, [pendingPeek]);

  const isLeaving = request?.leaving === true;
  useEffect(() => {
    if (!isLeaving) return;
    // A row that opens meanwhile is another request and stays.
    const timer = setTimeout(() => setRequest((open) => (open?.leaving ? null : open)), leavingTime);
    return () => clearTimeout(timer);
  }, [isLeaving]);

  return {
    request,
    open: (row: RowOpenRequest) => turnInto({ ...row, mode: withRoom(row.mode) }),
    show: turnInto as (request: OpenRow) => void,
    close: () => turnInto((open) => (open && !prefersReducedMotion() ? { ...open, leaving: true } : null)),
    closeNow: () => turnInto(null),
  };
}

/** A row just made is named first, also when a template gave it a title. */
const newFor = 3000;

export const wantsTitle = (database: DatabaseBlock, row: Row): boolean =>
  titleText(database, row) === "" || Date.now() - (row.createdAt ?? 0) < newFor;

/** The database and row that a request names, while both exist. */
export function findOpenRow(
  page: Page,
  request: OpenRow | null,
): { database: DatabaseBlock; row: Row } | null {
  const database = request && findDatabaseBlock(page.blocks, request.blockId);
  const rows = request?.template ? database?.templates : database?.rows;
  const row = rows?.find((candidate) => candidate.id === request?.rowId);
  return database && row ? { database, row } : null;
}

/** Tells whoever shows the page which row is in front of the person. */
export function useTellingRow(
  { onShowRow }: Pick<PageViewProps, "onShowRow">,
  open: { database: DatabaseBlock; row: Row } | null,
  isWhole: boolean,
): void {
  const tell = useEffectEvent((row: ShownRow | null) => onShowRow?.(row));
  const [databaseId, rowId] = [open?.database.id, open?.row.id];
  useEffect(() => {
    if (databaseId === undefined || rowId === undefined) return undefined;
    tell({ databaseId, rowId, isWhole });
    return () => tell(null);
  }, [databaseId, rowId, isWhole]);
}
