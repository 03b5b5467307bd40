/*
 * Draws the dialog in which a formula is written and checks the text on each render. The text with
 * its direction marks is kept by `useUnsentText` under the ids of the database and the column; the
 * marks are taken out before the formula is checked or saved. Text from the reference and from the
 * clipboard goes in through `typeIntoField` and reaches the state by the `onChange` of the text
 * area, like typed letters. Saving and closing both forget the unsent text before they tell the
 * caller.
 */
import { SquareFunction, X } from "lucide-react";
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import { checkFormula } from "../../../formula/editing/checkFormula.ts";
import { withDirectionMarks, withoutDirectionMarks } from "../../../formula/editing/directionMarks.ts";
import { titleText } from "../../../model/databaseIndex.ts";
import { getPeople } from "../../../model/people.ts";
import type { Column } from "../../../model/records.ts";
import { useUnsentText } from "../../../store/device/useUnsentText.ts";
import { Button } from "../../../ui/Button.tsx";
import { Dialog } from "../../../ui/dialog/Dialog.tsx";
import { IconButton } from "../../../ui/IconButton.tsx";
import { isImeKey } from "../../../ui/shortcuts/keyCombos.ts";
import { computeCellValue } from "../../engine/computing/databaseCells.ts";
import type { PropertyHost } from "../propertyHost.ts";
import { FormulaReference } from "./FormulaReference.tsx";
import { FormulaStatusText } from "./FormulaStatusText.tsx";
import { markTypedText, stepOverMark, typeIntoField } from "./formulaField.ts";
import "./formulaEditor.css";

/** Nobody looks for a row among more in a plain list. */
const offeredRows = 500;

interface FormulaEditorProps {
  view: PropertyHost;
  /** The formula property. */
  column: Column;
  /**
   * Gets the formula without direction marks and without blanks at its ends.
   */
  onSave(formula: string): void;
  onClose(): void;
}

/** Where a formula is written: checked and tried on a row with every letter, with all there is to use in it. */
export function FormulaEditor({ view, column, onSave, onClose }: FormulaEditorProps) {
  const { block, databases } = view;
  const [text, setText, forget] = useUnsentText(
    `formula ${block.id} ${column.id}`,
    withDirectionMarks(column.formula ?? ""),
  );
  // Starts with the first row. A database without rows gives an empty string, `row` is then
  // undefined, and the formula is checked without a row to try it on.
  const [previewId, setPreviewId] = useState(block.rows[0]?.id ?? "");
  const field = useRef<HTMLTextAreaElement>(null);
  // Runs once after mounting, so that writing goes on where the stored or unsent text ends.
  useEffect(() => {
    const end = field.current?.value.length ?? 0;
    field.current?.setSelectionRange(end, end);
  }, []);

  const formula = withoutDirectionMarks(text);
  const row = block.rows.find(({ id }) => id === previewId);
  // The row is computed with a copy of the column that carries the text being written, so the
  // preview follows the draft and not the stored formula.
  const status = checkFormula(
    formula,
    row && (() => computeCellValue(block, row, { ...column, formula }, databases, getPeople())),
  );
  // An empty formula can be saved too, which clears the property's formula.
  const canSave = status.state !== "invalid";
  const save = () => {
    // Ctrl+Enter calls this without the Done button, so the disabled button alone would not hold
    // back an invalid formula.
    if (!canSave) return;
    // A draft that is not forgotten comes back when the editor is next opened for this column.
    forget();
    onSave(formula.trim());
  };
  const close = () => {
    forget();
    onClose();
  };
  const insert = (inserted: string) => {
    const element = field.current;
    if (!element) return;
    // `typeIntoField` writes into whatever has the focus, and a click in the reference has moved
    // it away from the text area, so this must come first.
    element.focus();
    typeIntoField(inserted);
    // The caret stands behind what was inserted, and one step back puts it between the brackets:
    // `round()` inserted into an empty field leaves it at 7, so it goes to 6, ready for the
    // argument.
    const caret = element.selectionStart - 1;
    if (inserted.endsWith("()")) element.setSelectionRange(caret, caret);
  };
  /** No key reaches the menu or the page behind. */
  const onKeyDown = (event: KeyboardEvent) => {
    event.stopPropagation();
    // Enter alone stays a line break in the text area, and an Enter that belongs to an input
    // method is not taken for saving.
    if (event.key !== "Enter" || !(event.ctrlKey || event.metaKey) || isImeKey(event.nativeEvent)) return;
    event.preventDefault();
    save();
  };

  return (
    <Dialog
      title="Edit formula"
      bare
      width={760}
      className="formula-editor"
      onClose={close}
      onKeyDown={onKeyDown}
    >
      <div className="formula-editor-content">
        <header>
          <SquareFunction size={18} aria-hidden="true" />
          <h2>Edit formula</h2>
          <span className="formula-name" dir="auto">
            {column.name}
          </span>
          <IconButton icon={X} label="Close" onClick={close} />
        </header>
        <textarea
          ref={field}
          className="text-field formula-text"
          dir="ltr"
          rows={3}
          spellCheck={false}
          autoCapitalize="off"
          autoCorrect="off"
          aria-label="Formula"
          placeholder={'e.g. prop("Price") * prop("Quantity")'}
          data-autofocus
          value={text}
          onKeyDown={({ currentTarget, key }) => stepOverMark(currentTarget, key)}
          onPaste={(event) => {
            // The browser's own paste is replaced, so that the pasted text gets its direction
            // marks and comes in as plain text.
            event.preventDefault();
            typeIntoField(event.clipboardData.getData("text/plain"));
          }}
          onChange={({ currentTarget, nativeEvent }) => {
            // This may write a mark into the field, so the value is read from the element only
            // afterwards.
            markTypedText(currentTarget, nativeEvent as InputEvent);
            setText(currentTarget.value);
          }}
        />
        <div className="formula-status">
          {block.rows.length > 0 && (
            <label>
              <span>Preview with</span>
              <select value={previewId} onChange={(event) => setPreviewId(event.target.value)}>
                {block.rows.slice(0, offeredRows).map((row) => {
                  const title = titleText(block, row);
                  return (
                    <option key={row.id} value={row.id} dir={title ? "auto" : undefined}>
                      {title || "Untitled"}
                    </option>
                  );
                })}
              </select>
            </label>
          )}
          <FormulaStatusText status={status} />
        </div>
        <FormulaReference properties={block.columns.filter(({ id }) => id !== column.id)} onInsert={insert} />
        <footer className="dialog-foot">
          <Button onClick={close}>Cancel</Button>
          <Button variant="primary" disabled={!canSave} onClick={save}>
            Done
          </Button>
        </footer>
      </div>
    </Dialog>
  );
}
