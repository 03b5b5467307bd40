/*
 * Draws the sheet of shortcuts in a dialog. One hook gives the list and the overrides; entries
 * that have bindings but none that works here are dropped, and the rest are grouped and drawn row
 * by row. The footer button closes the sheet and asks the account context for the settings at
 * their shortcuts section.
 */
import { Fragment } from "react";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { Button } from "../../ui/Button.tsx";
import { Dialog } from "../../ui/dialog/Dialog.tsx";
import { shortcutBindings } from "../../ui/shortcuts/shortcutOverrides.ts";
import { shortcutText, workingBindings } from "../../ui/shortcuts/shortcutText.ts";
import { groupShortcuts, useShortcutList } from "./shortcutList.ts";
import "./shortcuts.css";

/** A sheet with every shortcut and its keys. */
export function ShortcutsDialog({ onClose }: { onClose(): void }) {
  const { list, overrides } = useShortcutList();
  const { openDialog } = useAccount();
  // One whose keys the browser keeps for itself would only be tried in vain.
  const shown = list.filter(
    (entry) =>
      workingBindings(entry, overrides).length > 0 || shortcutBindings(entry, overrides).length === 0,
  );
  return (
    <Dialog
      title="Keyboard shortcuts"
      width={760}
      className="shortcut-dialog"
      onClose={onClose}
      footer={
        <Button
          onClick={() => {
            onClose();
            openDialog({ kind: "settings", section: "shortcuts" });
          }}
        >
          Change shortcuts
        </Button>
      }
    >
      <p className="form-note">In a text the Tab key indents. After Escape it leads on from there.</p>
      <div className="shortcut-sheet">
        {groupShortcuts(shown).map(([name, entries]) => (
          <section key={name} className="shortcut-group">
            <h3>{name}</h3>
            {entries.map((entry) => {
              // Kept apart from what is shown: only a text found in here is marked as not to be
              // translated, so "Not set" stays open to translation.
              const keys = workingBindings(entry, overrides).map((combo) => shortcutText(combo));
              // A text of the entry's own wins over its keys. Two working combinations give two
              // key caps with "or" between them. "Not set" is left for shortcuts without any
              // binding, since the filter above lets no other entry without working keys through.
              const shown = entry.text ? [entry.text] : keys.length > 0 ? keys : ["Not set"];
              return (
                <div key={entry.id} className="shortcut-row">
                  <span>{entry.label}</span>
                  {shown.map((text, index) => (
                    <Fragment key={text}>
                      {index > 0 && <span className="key-or">or</span>}
                      <kbd translate={keys.includes(text) ? "no" : undefined}>{text}</kbd>
                    </Fragment>
                  ))}
                </div>
              );
            })}
          </section>
        ))}
      </div>
    </Dialog>
  );
}
