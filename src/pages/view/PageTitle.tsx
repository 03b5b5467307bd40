import { marks } from "../../editor/contract.ts";
import { isImeKey } from "../../ui/shortcuts/keyCombos.ts";

interface PageTitleProps {
  title: string;
  isLocked: boolean;
  onChange(title: string): void;
  placeholder?: string;
}

/** The title, as large as its text. Enter goes on to the first text below it. */
export function PageTitle({ title, isLocked, onChange, placeholder = "New page" }: PageTitleProps) {
  return (
    // The hidden copy of the text gives the field its height.
    <div className="page-title" data-text={title || placeholder}>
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
          if (event.key !== "Enter" || isImeKey(event.nativeEvent)) return;
          event.preventDefault();
          const page = event.currentTarget.closest(".page-document, .row-peek-body");
          page?.querySelector<HTMLElement>(`.${marks.shell} ${marks.editable}`)?.focus();
        }}
      />
    </div>
  );
}
