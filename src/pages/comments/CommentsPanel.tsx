import { MessageSquare } from "lucide-react";
import { type RefObject, useEffect, useRef, useState } from "react";
import type { PageComment } from "../../model/records.ts";
import { followEvent } from "../../platform/windowEvents.ts";
import { lazyPart } from "../../ui/lazyPart.tsx";
import { matchesShortcut } from "../../ui/shortcuts/shortcutOverrides.ts";
import "./comments.css";

const CommentList = lazyPart(() => import("./CommentList.tsx").then((file) => file.CommentList), {
  takesTyping: true,
});

export interface CommentsPanelProps {
  /** The page or row; what was begun on it and not sent waits there. */
  subjectId: string;
  /** Those of a page or row. */
  comments?: PageComment[];
  onChange(comments: PageComment[]): void;
  readOnly?: boolean;
  /** What the panel opens under; without it the panel's own button, which then always shows. */
  anchorRef?: RefObject<HTMLElement | null>;
  /** Each new number opens the panel. */
  openRequest?: number;
  shortcut?: boolean;
}

/** The number of open comments, and the comments themselves when asked for. */
export function CommentsPanel({
  subjectId,
  comments = [],
  onChange,
  readOnly = false,
  anchorRef,
  openRequest = 0,
  shortcut = true,
}: CommentsPanelProps) {
  const [isOpen, setOpen] = useState(false);
  const [answered, setAnswered] = useState(openRequest);
  const button = useRef<HTMLButtonElement>(null);
  const openCount = comments.filter((comment) => !comment.resolved).length;
  if (answered !== openRequest) {
    setAnswered(openRequest);
    if (openRequest !== 0) setOpen(true);
  }

  useEffect(() => {
    if (!shortcut) return;
    const open = () => setOpen(true);
    const onKeyDown = (event: KeyboardEvent) => {
      // Keys pressed in a dialog are for the dialog; the page of a row may be one itself.
      const isInDialog =
        event.target instanceof Element && event.target.closest('[aria-modal="true"]:not(.row-peek)');
      if (isInDialog || !matchesShortcut(event, "comments")) return;
      event.preventDefault();
      open();
    };
    window.addEventListener("keydown", onKeyDown);
    const stop = followEvent("norvi:open-comments", open);
    return () => {
      window.removeEventListener("keydown", onKeyDown);
      stop();
    };
  }, [shortcut]);

  return (
    <>
      {(openCount > 0 || !anchorRef) && (
        <button
          ref={button}
          type="button"
          className="comments-button"
          aria-label={openCount > 0 ? `Comments: ${openCount}` : "Comments"}
          aria-haspopup="dialog"
          aria-expanded={isOpen}
          data-tip="Comments"
          onClick={() => setOpen(!isOpen)}
        >
          <MessageSquare size={16} aria-hidden="true" />
          {openCount > 0 && <span className="comments-count">{openCount}</span>}
        </button>
      )}
      {isOpen && (
        <CommentList
          subjectId={subjectId}
          anchorRef={anchorRef ?? button}
          comments={comments}
          readOnly={readOnly}
          onChange={onChange}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  );
}
