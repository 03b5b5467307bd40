import { marks } from "../../editor/contract.ts";
import { focusBlock } from "../../editor/text/caret.ts";
import { isImeKey } from "../../ui/shortcuts/keyCombos.ts";

interface PageTitleProps {
  id?: string;
  title: string;
  isLocked: boolean;
  onChange(title: string): void;
  placeholder?: string;
}

/** The title, as large as its text. Enter, and the down arrow at its end, go on to the first text below it. */
export function PageTitle({ id, title, isLocked, onChange, placeholder = "New page" }: PageTitleProps) {
  return (
    // The hidden copy of the text gives the field its height.
    <div id={id} role="heading" aria-level={1} className="page-title" data-text={title || placeholder}>
      <textarea
        className="page-title-input"
        data-live="page-title"
        rows={1}
        dir="auto"
        spellCheck
        placeholder={placeholder}
        aria-label="Page title"
        value={title}
        readOnly={isLocked}
        onChange={(event) => onChange(event.target.value.replace(/\s*\n\s*/g, " "))}
        onKeyDown={(event) => {
          const { selectionStart, value } = event.currentTarget;
          const leadsOn =
            event.key === "Enter" || (event.key === "ArrowDown" && selectionStart === value.length);
          if (!leadsOn || isImeKey(event.nativeEvent)) return;
          event.preventDefault();
          const page = event.currentTarget.closest(".page-document, .row-peek-body");
          const first = page?.querySelector(`.${marks.shell} ${marks.editable}`);
          const id = first?.closest<HTMLElement>(`.${marks.shell}`)?.dataset.blockId;
          if (id) focusBlock(id, 0, () => true);
        }}
      />
    </div>
  );
}
