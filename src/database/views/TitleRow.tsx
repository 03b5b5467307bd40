/*
 * Draws the name field of a database with its settings menu and, for a linked view, the way to its
 * source and the edit toggle. Typed text goes through useComposedText into the block's title, and
 * Enter leads on into the rows, which are found through the DOM because this row holds no
 * reference to them. The menu's entries come from the caller, who is given the function that
 * closes the menu.
 */
import { Check, Database, Ellipsis, Pencil, TableProperties } from "lucide-react";
import { type ReactNode, useRef, useState } from "react";
import { localize } from "../../i18n/localize.ts";
import { useComposedText } from "../../store/workspace/useComposedText.ts";
import { IconButton } from "../../ui/IconButton.tsx";
import { FloatingMenu } from "../../ui/menu/FloatingMenu.tsx";
import { isImeKey, isPlainKey } from "../../ui/shortcuts/keyCombos.ts";
import type { LayoutProps, LinkedFrom } from "./databaseView.ts";

interface TitleRowProps extends LayoutProps {
  /**
   * Set only for a linked view. Its presence changes the icon, the labels and the placeholder;
   * `open` and `onToggleEditing` inside it may be missing, which disables the source button or
   * leaves out the toggle.
   */
  linkedFrom?: LinkedFrom;
  /** The entries of the database menu. */
  renderMenu(close: () => void): ReactNode;
}

/** The name of a database, where its rows come from, and its menu. */
export function TitleRow({ view, linkedFrom, renderMenu }: TitleRowProps) {
  const { block, change } = view;
  const [isMenuOpen, setMenuOpen] = useState(false);
  const menuButton = useRef<HTMLButtonElement>(null);
  const closeMenu = () => setMenuOpen(false);
  // Replaces only the title on the latest block, so changes to rows or settings made while typing
  // are kept.
  const field = useComposedText(block.title, (title) => change((latest) => ({ ...latest, title })));
  const name = linkedFrom ? "Untitled view" : "Untitled database";
  return (
    <div className="database-title" data-live="title">
      {linkedFrom ? (
        <TableProperties size={18} aria-label="Linked view" role="img" />
      ) : (
        <Database size={18} aria-hidden="true" />
      )}
      <input
        {...field}
        dir="auto"
        aria-label={linkedFrom ? "Name of the view" : "Name of the database"}
        placeholder={name}
        onFocus={({ currentTarget }) => {
          // A name that nobody gave is typed over. Later: who leads here still places the caret.
          if (block.title === localize("Untitled database")) queueMicrotask(() => currentTarget.select());
        }}
        onKeyDown={(event) => {
          // A DOM element that hides the `view` prop inside this handler. The search stays within
          // this database, as a page may hold several.
          const view = event.currentTarget.closest(".database-view");
          // Takes whichever comes first in the document, a table cell or the field for a new row.
          // A layout that has neither gives nothing, and Enter then keeps its usual effect.
          const first = view?.querySelector<HTMLElement>("td[data-live-col], .new-row input");
          // An Enter that confirms a word in an input method must not leave the field, and neither
          // must one pressed with a modifier.
          if (event.key !== "Enter" || !isPlainKey(event) || isImeKey(event.nativeEvent) || !first) return;
          // Goes on in the first cell; the key itself would open that.
          event.preventDefault();
          first.focus();
        }}
      />
      {linkedFrom && (
        <button
          type="button"
          className="database-source"
          data-tip="Open the page this database lives on"
          data-navigates=""
          disabled={!linkedFrom.open}
          onClick={linkedFrom.open}
        >
          <span dir="auto">{linkedFrom.label}</span>
        </button>
      )}
      <IconButton
        ref={menuButton}
        icon={Ellipsis}
        label="Database settings"
        className="database-menu-button"
        aria-haspopup="menu"
        aria-expanded={isMenuOpen}
        onClick={() => setMenuOpen(!isMenuOpen)}
      />
      {isMenuOpen && (
        <FloatingMenu anchorRef={menuButton} align="right" label="Database settings" onClose={closeMenu}>
          {renderMenu(closeMenu)}
        </FloatingMenu>
      )}
      {/* Last, so that it stays under the pointer when it brings the others. */}
      {linkedFrom?.onToggleEditing && (
        <IconButton
          icon={linkedFrom.editing ? Check : Pencil}
          label={linkedFrom.editing ? "Done editing" : "Edit this view"}
          className="database-edit-toggle"
          aria-pressed={linkedFrom.editing}
          onClick={linkedFrom.onToggleEditing}
        />
      )}
    </div>
  );
}
