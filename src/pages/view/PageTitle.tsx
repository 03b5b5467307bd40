import { type KeyboardEvent, useState } from "react";
import { isInEdgeLine } from "../../editor/text/caret.ts";
import { focusBlockNow } from "../../editor/text/focusBlock.ts";
import { useLineDirection } from "../../editor/text/useLineDirection.ts";
import { marks } from "../../seams/blockMarks.ts";
import { useComposedText } from "../../store/workspace/useComposedText.ts";
import { isImeKey, isPlainKey } from "../../ui/shortcuts/keyCombos.ts";

/** A database has a name of its own to write. */
const databaseName = '[data-live="title"] > input';

interface PageTitleProps {
  id?: string;
  title: string;
  isLocked: boolean;
  onChange(title: string): void;
  placeholder?: string;
}

/** A word longer than any line, such as text that somebody pasted without its spaces. */
const endlessWord = /\S{300}/;

/** Whether the caret has no line of the title below it. */
function isInLastLine(title: HTMLTextAreaElement): boolean {
  const hasOneLine = title.scrollHeight < 2 * Number.parseFloat(getComputedStyle(title).lineHeight);
  return hasOneLine || title.selectionStart === title.value.length;
}

/** The arrow up in the first line of a page's text leads to its title. */
export function leadToTitle(event: KeyboardEvent<HTMLElement>): void {
  const { target, currentTarget: page } = event;
  if (event.key !== "ArrowUp" || event.defaultPrevented || event.shiftKey || event.ctrlKey || event.metaKey)
    return;
  const isFirst =
    target instanceof HTMLElement && target === page.querySelector(`.${marks.shell} ${marks.editable}`);
  const title = page.querySelector<HTMLTextAreaElement>(".page-title-input");
  if (!isFirst || !title || isImeKey(event.nativeEvent) || !isInEdgeLine(target, -1)) return;
  event.preventDefault();
  title.focus();
  title.setSelectionRange(title.value.length, title.value.length);
}

/** Goes on to the first text below a title. */
function leadIntoText(title: Element): void {
  const page = title.closest(".page-document, .row-peek-body");
  const first = page?.querySelector<HTMLElement>(`.${marks.shell} :is(${marks.editable}, ${databaseName})`);
  const id = first?.closest<HTMLElement>(`.${marks.shell}`)?.dataset.blockId;
  if (first?.matches(databaseName)) first.focus();
  else if (id) focusBlockNow(id, 0);
}

/** The title, as large as its text. Enter, and the down arrow in its last line, go on to the first text below it. */
export function PageTitle({ id, title, isLocked, onChange, placeholder = "New page" }: PageTitleProps) {
  const [hasCaret, setCaret] = useState(false);
  const direction = useLineDirection(title, hasCaret);
  // A page whose name is only blanks could not be found or pressed in any list: it has none.
  const field = useComposedText(title, (text) =>
    onChange(text.replace(/\s*\n\s*/g, " ").replace(/^\s+$/, "")),
  );
  return (
    // The hidden copy of the text gives the field its height.
    <div
      id={id}
      role="heading"
      aria-level={1}
      className={endlessWord.test(title) ? "page-title is-endless" : "page-title"}
      data-text={field.value || placeholder}
    >
      <textarea
        {...field}
        className="page-title-input"
        data-live="page-title"
        rows={1}
        // A title without letters, such as a day, has no direction of its own: it follows the interface.
        dir={direction ?? (/\p{L}/u.test(title) ? "auto" : undefined)}
        onFocus={() => setCaret(true)}
        onBlur={() => setCaret(false)}
        spellCheck
        placeholder={placeholder}
        aria-label="Page title"
        readOnly={isLocked}
        onChange={(event) => {
          // Some keyboards on the screen tell of Enter only as an edit.
          if ((event.nativeEvent as InputEvent).inputType === "insertLineBreak") leadIntoText(event.target);
          else field.onChange(event);
        }}
        onKeyDown={(event) => {
          const leadsOn =
            event.key === "Enter" || (event.key === "ArrowDown" && isInLastLine(event.currentTarget));
          if (!leadsOn || !isPlainKey(event) || isImeKey(event.nativeEvent)) return;
          event.preventDefault();
          leadIntoText(event.currentTarget);
        }}
      />
    </div>
  );
}
