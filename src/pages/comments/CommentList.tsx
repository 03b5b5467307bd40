/*
 * Shows the comments of one subject in a floating panel and turns what the person does into a new
 * array for onChange. The comments themselves are not kept here: resolving, deleting and sending
 * each derive the next array from the comments prop, and the result shows once the parent passes
 * it back. Entries and the field know nothing of the list; they report through callbacks that
 * CommentList joins to the whole array. Only the switch for resolved comments and the unsent text
 * live outside that round trip.
 */
import { Check, RotateCcw, Trash2 } from "lucide-react";
import { type RefObject, useLayoutEffect, useRef, useState } from "react";
import { newId } from "../../model/ids.ts";
import { currentUser, type Person } from "../../model/people.ts";
import type { PageComment, Time } from "../../model/records.ts";
import { useUnsentText } from "../../store/device/useUnsentText.ts";
import { Avatar } from "../../ui/Avatar.tsx";
import { Button } from "../../ui/Button.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import { FloatingMenu } from "../../ui/menu/FloatingMenu.tsx";
import { isImeKey } from "../../ui/shortcuts/keyCombos.ts";
import "./comments.css";

/**
 * An undefined locale means the one of the runtime, and the time is given in the local time zone.
 * The year is not shown; the time element around it carries the full ISO date.
 */
function formatCommentTime(time: Time): string {
  return new Date(time).toLocaleString(undefined, {
    month: "short",
    day: "numeric",
    hour: "numeric",
    minute: "2-digit",
  });
}

interface CommentListProps {
  subjectId: string;
  /** What the list hangs from. */
  anchorRef: RefObject<HTMLElement | null>;
  comments: PageComment[];
  readOnly: boolean;
  /**
   * Takes the whole next list, including resolved comments that are hidden at the moment, so build
   * it from comments and not from shown.
   */
  onChange(comments: PageComment[]): void;
  onClose(): void;
}

/** The comments of a page or row, with a field for the next one. */
export function CommentList({
  subjectId,
  anchorRef,
  comments,
  readOnly,
  onChange,
  onClose,
}: CommentListProps) {
  const [showsResolved, setShowsResolved] = useState(false);
  const author = currentUser();
  // A comment without a resolved value counts as open. With one resolved and two open comments,
  // two are listed until the switch is turned on, then three.
  const shown = comments.filter((comment) => showsResolved || !comment.resolved);
  // Looks at all comments and not at the listed ones, so the switch also stays while it is needed
  // to hide them again.
  const hasResolved = comments.some((comment) => comment.resolved);
  return (
    <FloatingMenu
      anchorRef={anchorRef}
      align="right"
      className="comments-panel"
      label="Comments"
      role="dialog"
      modal={false}
      onClose={onClose}
    >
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
      {!readOnly && author && (
        <CommentField
          author={author}
          subjectId={subjectId}
          onSend={(comment) => onChange([...comments, comment])}
        />
      )}
    </FloatingMenu>
  );
}

interface CommentEntryProps {
  comment: PageComment;
  readOnly: boolean;
  onResolve(resolved: boolean): void;
  onDelete(): void;
}

/**
 * Resolving and reopening are offered to whoever may edit, deleting only to the person whose id is
 * on the comment.
 */
function CommentEntry({ comment, readOnly, onResolve, onDelete }: CommentEntryProps) {
  // Comments sent from CommentField carry no resolved value; the default makes the first press
  // report true.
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

interface CommentFieldProps {
  author: Person;
  subjectId: string;
  onSend(comment: PageComment): void;
}

function CommentField({ author, subjectId, onSend }: CommentFieldProps) {
  // The key holds both the author and the subject, so a text begun on one page does not turn up on
  // another or for another person.
  const [text, setText] = useUnsentText(`comment ${author.id} ${subjectId}`);
  // What was begun earlier goes on at its end.
  const field = useRef<HTMLTextAreaElement>(null);
  // Runs once, after the textarea is mounted with its text and before the browser paints. Running
  // it on each change would throw the caret to the end during edits in the middle.
  useLayoutEffect(() => {
    const end = field.current?.value.length ?? 0;
    field.current?.setSelectionRange(end, end);
  }, []);
  const submit = () => {
    const trimmed = text.trim();
    // Enter calls submit directly and so passes by the disabled Send button; this check stops a
    // text of nothing but spaces.
    if (!trimmed) return;
    onSend({
      id: newId("comment"),
      authorId: author.id,
      authorName: author.name,
      text: trimmed,
      createdAt: Date.now(),
    });
    // Comes after onSend, so the text is still there if that call throws.
    setText("");
  };
  return (
    <form
      className="comment-field"
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load the page anew.
        event.preventDefault();
        submit();
      }}
    >
      <textarea
        ref={field}
        className="text-field text-area"
        dir="auto"
        rows={2}
        data-autofocus
        placeholder="Add a comment… (Enter to send)"
        aria-label="Add a comment"
        value={text}
        onChange={(event) => setText(event.target.value)}
        onKeyDown={(event) => {
          // Shift+Enter stays a line break, and an Enter that belongs to an input method is left
          // to it instead of sending a half-written word.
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
