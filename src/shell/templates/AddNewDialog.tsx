/*
 * Draws a searchable dialog of the things a new page can start from. The typed text is folded once
 * per render and filters both the built-in catalog and the workspace's own template pages. The
 * filtered catalog is then split into plain cards at the top and ready-made ones at the bottom,
 * with the own templates between them. A click on a card, or Enter in the search field, closes the
 * dialog and then reports the choice to the caller. The typed text is the only state; the lists
 * are worked out anew from it and the props.
 */
import { FileText, Search, Table2, X } from "lucide-react";
import { useState } from "react";
import { isTouchFirst } from "../../editor/shell/touchFirst.ts";
import { localize } from "../../i18n/localize.ts";
import type { Page } from "../../model/records.ts";
import { foldedText } from "../../model/searchFolding.ts";
import { type TemplateKind, templateCaptions, templateCatalog } from "../../model/starter/templates.ts";
import { PageIcon } from "../../seams/PageIcon.tsx";
import { Dialog } from "../../ui/dialog/Dialog.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import { isImeKey } from "../../ui/shortcuts/keyCombos.ts";
import "./addNewDialog.css";

interface AddNewDialogProps {
  title: string;
  onPick(kind: TemplateKind): void;
  onClose(): void;
  /** The template pages of the workspace, which in a team are everybody's. */
  mine: readonly Page[];
  /**
   * Changes only the heading above the own templates, not which of them are listed.
   */
  isTeam: boolean;
  onPickMine(pageId: string): void;
  /** Most ready-made pages hold a database. */
  hasDatabases: boolean;
}

/**
 * The keys decide which catalog kinds are drawn as plain cards. Their label and icon come from
 * here, while the search still looks at the catalog's label and description.
 */
const basicKinds = { page: ["Empty page", FileText], database: ["Empty database", Table2] } as const;
const isBasic = (kind: TemplateKind): kind is keyof typeof basicKinds => kind in basicKinds;
/**
 * A template without a time of use is ranked by its last edit instead.
 */
const usedAt = (page: Page) => page.templateUsedAt ?? page.updatedAt;

/** Everything a new page can begin as: empty, ready-made, or one of the person's own templates. */
export function AddNewDialog({
  title,
  onPick,
  onClose,
  mine,
  isTeam,
  onPickMine,
  hasDatabases,
}: AddNewDialogProps) {
  const [typed, setTyped] = useState("");
  // Spaces around the text don't count, and query and candidates are folded alike before they are
  // compared. An empty query is contained in every text, so it filters nothing out.
  const query = foldedText(typed.trim());
  // People search in the language that they read.
  const matches = (text: string) => [text, localize(text)].some((form) => foldedText(form).includes(query));
  // Without databases only the "page" kind can remain, and it has to match the search like the
  // others.
  const kinds = templateCatalog.filter(
    ({ kind, label, description }) =>
      (kind === "page" || hasDatabases) && (matches(label) || matches(description)),
  );
  // Untitled pages are found by the word that stands in for their title. The filter returns a new
  // array, so the sort leaves the readonly prop as it was; the latest used comes first.
  const templates = mine
    .filter((page) => matches(page.title || "Untitled"))
    .sort((a, b) => usedAt(b) - usedAt(a));
  // The dialog is closed before the choice is reported, so closing cannot undo what the caller
  // then puts on screen. The same order holds for own templates.
  const pick = (kind: TemplateKind) => {
    onClose();
    onPick(kind);
  };
  const pickMine = (page: Page) => {
    onClose();
    onPickMine(page.id);
  };
  // With a search text, an own template wins over the catalog, though the plain cards stand above
  // it. Without one, Enter takes the first catalog kind even when there are own templates. When
  // nothing matches, it does nothing.
  const pickFirst = () => {
    const [template] = templates;
    const [first] = kinds;
    if (query && template) pickMine(template);
    else if (first) pick(first.kind);
  };
  const readyMade = kinds.filter(({ kind }) => !isBasic(kind));

  return (
    <Dialog bare title={title} width={720} className="add-new" onClose={onClose}>
      <header className="add-new-head">
        <h2>{title}</h2>
        <div className="add-new-search">
          <Search size={16} />
          <input
            data-autofocus={!isTouchFirst() || undefined}
            dir="auto"
            value={typed}
            placeholder="Search templates"
            aria-label="Search templates"
            onChange={(event) => setTyped(event.currentTarget.value)}
            onKeyDown={(event) => {
              // An Enter that belongs to an input method only confirms the composed characters and
              // must not pick a template.
              if (event.key !== "Enter" || isImeKey(event.nativeEvent)) return;
              event.preventDefault();
              pickFirst();
            }}
          />
        </div>
        <IconButton icon={X} label="Close" onClick={onClose} />
      </header>
      {/* A keyboard on the screen would cover half of the choices before anybody wants to type. */}
      <div className="add-new-body" tabIndex={-1} data-autofocus={isTouchFirst() || undefined}>
        <div className="add-new-basic">
          {kinds.map(({ kind }) => {
            // Ready-made kinds are skipped here and drawn further down. The check also narrows the
            // type, which the lookup in the next line needs.
            if (!isBasic(kind)) return null;
            const [label, Icon] = basicKinds[kind];
            return (
              <button type="button" key={kind} className="add-new-card" onClick={() => pick(kind)}>
                <Icon size={18} />
                {label}
              </button>
            );
          })}
        </div>
        {templates.length > 0 && (
          <section>
            <h3>{isTeam ? "Workspace templates" : "My templates"}</h3>
            <div className="add-new-grid">
              {templates.map((page) => (
                <button type="button" key={page.id} className="add-new-card" onClick={() => pickMine(page)}>
                  <PageIcon icon={page.icon} size={18} />
                  <span dir="auto" data-empty-title={page.title ? undefined : true}>
                    {page.title || "Untitled"}
                  </span>
                </button>
              ))}
            </div>
          </section>
        )}
        {readyMade.length > 0 && (
          <section>
            <h3>Templates</h3>
            <div className="add-new-grid">
              {readyMade.map(({ kind, label, description, icon }) => (
                <button type="button" key={kind} className="add-new-card" onClick={() => pick(kind)}>
                  <PageIcon icon={icon} size={18} />
                  <span>
                    <strong>{label}</strong>
                    <span>{description}</span>
                    {templateCaptions[kind] && <small>{templateCaptions[kind].caption}</small>}
                  </span>
                </button>
              ))}
            </div>
          </section>
        )}
        {kinds.length + templates.length === 0 && (
          <p className="form-note">{`No templates match “${typed}”.`}</p>
        )}
      </div>
    </Dialog>
  );
}
