import { Check, MessageSquare, RotateCcw, Trash2 } from "lucide-react";
import { type RefObject, useEffect, useRef, useState } from "react";
import { newId } from "../../model/ids.ts";
import { currentUser } from "../../model/people.ts";
import type { PageComment, Time } from "../../model/records.ts";
import { Avatar } from "../../ui/Avatar.tsx";
import { Button } from "../../ui/Button.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import { FloatingMenu } from "../../ui/menu/FloatingMenu.tsx";
import { isImeKey } from "../../ui/shortcuts/keyCombos.ts";
import { matchesShortcut } from "../../ui/shortcuts/shortcutOverrides.ts";
import "./comments.css";

/** Sent by the editor to comment on what is selected. */
export const openCommentsEvent = "norvi:open-comments";

interface Commented {
  comments?: PageComment[];
}

export interface CommentsPanelProps<Item extends Commented> {
  /** The page or row whose comments are shown. */
  page: Item;
  onUpdate(page: Item): void;
  readOnly?: boolean;
  /** What the panel opens under; without it the panel's own button, which then always shows. */
  anchorRef?: RefObject<HTMLElement | null>;
  /** Each new number opens the panel. */
  openRequest?: number;
  shortcut?: boolean;
}

export function formatCommentTime(time: Time): string {
  return new Date(time).toLocaleString(undefined, {
    month: "short",
    day: "numeric",
    hour: "numeric",
    minute: "2-digit",
  });
}

/** The number of open comments, and the comments themselves when asked for. */
export function CommentsPanel<Item extends Commented>(props: CommentsPanelProps<Item>) {
  const { page, onUpdate, readOnly = false, anchorRef, openRequest = 0, shortcut = true } = props;
  const [isOpen, setOpen] = useState(false);
  const [answered, setAnswered] = useState(openRequest);
  const button = useRef<HTMLButtonElement>(null);
  const comments = page.comments ?? [];
  const openCount = comments.filter((comment) => !comment.resolved).length;
  if (answered !== openRequest) {
    setAnswered(openRequest);
    if (openRequest !== 0) setOpen(true);
  }

  useEffect(() => {
    if (!shortcut) return;
    const open = () => setOpen(true);
    const onKeyDown = (event: KeyboardEvent) => {
      if (!matchesShortcut(event, "comments")) return;
      event.preventDefault();
      open();
    };
    window.addEventListener("keydown", onKeyDown);
    window.addEventListener(openCommentsEvent, open);
    return () => {
      window.removeEventListener("keydown", onKeyDown);
      window.removeEventListener(openCommentsEvent, open);
    };
  }, [shortcut]);

  return (
    <>
      {(openCount > 0 || !anchorRef) && (
        <button
          ref={button}
          type="button"
          className="comments-button"
          aria-label="Comments"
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
        <FloatingMenu
          anchorRef={anchorRef ?? button}
          align="right"
          className="comments-panel"
          label="Comments"
          modal={false}
          onClose={() => setOpen(false)}
        >
          <CommentList
            comments={comments}
            readOnly={readOnly}
            onChange={(next) => onUpdate({ ...page, comments: next })}
          />
        </FloatingMenu>
      )}
    </>
  );
}

interface CommentListProps {
  comments: PageComment[];
  readOnly: boolean;
  onChange(comments: PageComment[]): void;
}

function CommentList({ comments, readOnly, onChange }: CommentListProps) {
  const [showsResolved, setShowsResolved] = useState(false);
  const shown = comments.filter((comment) => showsResolved || !comment.resolved);
  const hasResolved = comments.some((comment) => comment.resolved);
  return (
    <>
      <header>
        <h2>Comments</h2>
        {hasResolved && (
          <Button variant="quiet" onClick={() => setShowsResolved(!showsResolved)}>
            {showsResolved ? "Hide resolved" : "Show resolved"}
          </Button>
        )}
      </header>
      {shown.length === 0 && <p className="comments-empty">No open comments on this page.</p>}
      <ul>
        {shown.map((comment) => (
          <CommentEntry
            key={comment.id}
            comment={comment}
            readOnly={readOnly}
            onResolve={(resolved) =>
              onChange(comments.map((other) => (other.id === comment.id ? { ...other, resolved } : other)))
            }
            onDelete={() => onChange(comments.filter((other) => other.id !== comment.id))}
          />
        ))}
      </ul>
      {!readOnly && <CommentField onSend={(comment) => onChange([...comments, comment])} />}
    </>
  );
}

interface CommentEntryProps {
  comment: PageComment;
  readOnly: boolean;
  onResolve(resolved: boolean): void;
  onDelete(): void;
}

function CommentEntry({ comment, readOnly, onResolve, onDelete }: CommentEntryProps) {
  const { authorId, authorName, resolved = false } = comment;
  return (
    <li className={resolved ? "comment resolved" : "comment"}>
      <Avatar id={authorId} name={authorName} size={22} />
      <div className="comment-body">
        <p className="comment-head">
          <strong dir="auto">{authorName}</strong>
          <time dateTime={new Date(comment.createdAt).toISOString()}>
            {formatCommentTime(comment.createdAt)}
          </time>
        </p>
        <p className="comment-text" dir="auto">
          {comment.text}
        </p>
      </div>
      {!readOnly && (
        <div className="comment-actions">
          <IconButton
            icon={resolved ? RotateCcw : Check}
            label={resolved ? "Reopen" : "Resolve"}
            size={14}
            onClick={() => onResolve(!resolved)}
          />
          {authorId === currentUser()?.id && (
            <IconButton icon={Trash2} label="Delete comment" data-tip="Delete" size={14} onClick={onDelete} />
          )}
        </div>
      )}
    </li>
  );
}

function CommentField({ onSend }: { onSend(comment: PageComment): void }) {
  const [text, setText] = useState("");
  const author = currentUser();
  if (!author) return null;
  const submit = () => {
    const trimmed = text.trim();
    if (!trimmed) return;
    onSend({
      id: newId("comment"),
      authorId: author.id,
      authorName: author.name,
      text: trimmed,
      createdAt: Date.now(),
    });
    setText("");
  };
  return (
    <form
      className="comment-field"
      onSubmit={(event) => {
        event.preventDefault();
        submit();
      }}
    >
      <textarea
        className="text-field text-area"
        dir="auto"
        rows={2}
        data-autofocus
        placeholder="Add a comment… (Enter to send)"
        aria-label="Add a comment"
        value={text}
        onChange={(event) => setText(event.target.value)}
        onKeyDown={(event) => {
          if (event.key !== "Enter" || event.shiftKey || isImeKey(event.nativeEvent)) return;
          event.preventDefault();
          submit();
        }}
      />
      <Button type="submit" variant="primary" disabled={text.trim() === ""}>
        Send
      </Button>
    </form>
  );
}
