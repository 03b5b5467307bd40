/*
 * Shows the field for the name of a template and a note on what new pages take from it. Each
 * keystroke is saved through `page.patch`, and Enter moves on to the title.
 */
import { isImeKey } from "../../ui/shortcuts/keyCombos.ts";
import type { RowPage } from "./useRowPage.ts";

/** The name of a row template, and what it is for. */
export function TemplateNote({ page }: { page: RowPage }) {
  const { templateName = "" } = page.row;
  const { title } = page.database;
  return (
    <div className="template-note" data-not-content>
      <input
        type="text"
        dir="auto"
        className="text-field"
        // Naming it is what comes next.
        autoFocus={templateName === ""}
        readOnly={page.readOnly}
        aria-label="Template name"
        placeholder="Template name"
        value={templateName}
        onChange={(event) => page.patch({ templateName: event.target.value })}
        onKeyDown={(event) => {
          // While an input method is composing, Enter confirms the suggested text and must not
          // leave the field.
          if (event.key !== "Enter" || isImeKey(event.nativeEvent)) return;
          event.preventDefault();
          // The title is drawn elsewhere, so it is sought through the shared body; if missing,
          // focus stays.
          const body = event.currentTarget.closest(".row-peek-body");
          body?.querySelector<HTMLElement>(".page-title-input")?.focus();
        }}
      />
      <p>{`A template for ${title || "this database"}. New pages copy the title below (leave it blank to keep theirs empty), the icon, properties and content. Dates and people can be "Today" or "Me".`}</p>
    </div>
  );
}
