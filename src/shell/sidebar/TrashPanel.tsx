/*
 * Draws the deleted pages with a search field, and lets a person restore one, delete one for good
 * or empty the whole trash. The entries come from the caller; the query, the number of rows drawn
 * and the pending question are kept here. The query narrows the entries first and the row limit
 * cuts the result afterwards, so a match far down the list is still found. Restoring acts at once,
 * while both ways of deleting pass through a confirm dialog.
 */
import { Trash2, Undo2 } from "lucide-react";
import { useState } from "react";
import type { TrashEntry } from "../../model/records.ts";
import { foldedText } from "../../model/searchFolding.ts";
import { PageIcon } from "../../seams/PageIcon.tsx";
import { Button } from "../../ui/Button.tsx";
import { ConfirmDialog } from "../../ui/dialog/ConfirmDialog.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import { FooterPanel } from "./FooterPanel.tsx";
import { PageName } from "./PageName.tsx";
import { timeAgoShort } from "./timeAgoShort.ts";

/**
 * onDeleteForever and onEmptyTrash are called from the confirm dialogs alone; the buttons in the
 * list merely set the pending question.
 */
export interface TrashActions {
  onRestorePage(pageId: string): void;
  onDeleteForever(pageId: string): void;
  onEmptyTrash(): void;
}

/**
 * Search and dialog share this title, so a page without one is found by typing "untitled" and is
 * named that way in the question.
 */
const titleOf = ({ page }: TrashEntry) => page.title || "Untitled";

/** When a page was deleted, and how many went with it. */
function TrashedHint({ trashedAt, descendants }: TrashEntry) {
  const count = descendants.length;
  return (
    <span className="field-hint">
      <span>{timeAgoShort(trashedAt)}</span>
      {count > 0 && <span>{count === 1 ? ` · with ${count} subpage` : ` · with ${count} subpages`}</span>}
    </span>
  );
}

/** How many are drawn at first, and again whenever the list is scrolled near its end. */
const rowsAtOnce = 50;

/** Deleted pages, to find, bring back or delete for good. */
export function TrashPanel({
  trash,
  actions,
  onClose,
}: {
  trash: readonly TrashEntry[];
  actions: TrashActions;
  onClose(): void;
}) {
  const [query, setQuery] = useState("");
  // Grows by rowsAtOnce and is not set back when the query changes.
  const [most, setMost] = useState(rowsAtOnce);
  // Holds the one open question: a single entry, "everything" for the whole trash, or null for
  // none. One value for both dialogs means they cannot be open together.
  const [deleting, setDeleting] = useState<TrashEntry | "everything" | null>(null);
  // Query and titles go through the same folding, or they would not compare alike. Spaces around
  // the query are dropped, so " REPORT " finds "Monthly report".
  const wanted = foldedText(query.trim());
  const found = trash.filter((entry) => foldedText(titleOf(entry)).includes(wanted));
  return (
    <FooterPanel label="Trash" onClose={onClose}>
      <input
        type="search"
        dir="auto"
        className="text-field"
        data-autofocus
        aria-label="Search pages in Trash"
        placeholder="Search pages in Trash"
        value={query}
        onChange={(event) => setQuery(event.target.value)}
      />
      <ul
        className="footer-panel-list"
        onScroll={({ currentTarget: { scrollTop, clientHeight, scrollHeight } }) => {
          // True once less than one list height remains below the visible part. With a height of
          // 400 and 2000 of content, 1201 + 800 exceeds 2000, so rows are added at 1201 but not
          // yet at 1200. The first condition stops the growth when all matches are drawn.
          if (found.length > most && scrollTop + 2 * clientHeight > scrollHeight) setMost(most + rowsAtOnce);
        }}
      >
        {found.slice(0, most).map((entry) => (
          <li key={entry.page.id} className="footer-panel-row">
            <PageIcon icon={entry.page.icon} />
            <span className="footer-panel-text">
              <PageName title={entry.page.title} className="tree-title" />
              <TrashedHint {...entry} />
            </span>
            <IconButton icon={Undo2} label="Restore" onClick={() => actions.onRestorePage(entry.page.id)} />
            <IconButton icon={Trash2} label="Delete forever" onClick={() => setDeleting(entry)} />
          </li>
        ))}
      </ul>
      <div role="status">
        {found.length === 0 && (
          <p className="footer-panel-empty">
            {trash.length > 0 ? "No pages match" : "Deleted pages appear here"}
          </p>
        )}
      </div>
      {trash.length > 0 && (
        <Button variant="quiet" icon={Trash2} onClick={() => setDeleting("everything")}>
          Empty Trash
        </Button>
      )}
      {deleting === "everything" && (
        <ConfirmDialog
          title="Permanently delete every page in Trash?"
          action="Empty Trash"
          isDangerous
          onConfirm={actions.onEmptyTrash}
          onClose={() => setDeleting(null)}
        />
      )}
      {deleting && deleting !== "everything" && (
        <ConfirmDialog
          title={`Delete “${titleOf(deleting)}” forever?`}
          message="This cannot be undone."
          action="Delete forever"
          isDangerous
          onConfirm={() => actions.onDeleteForever(deleting.page.id)}
          onClose={() => setDeleting(null)}
        />
      )}
    </FooterPanel>
  );
}
