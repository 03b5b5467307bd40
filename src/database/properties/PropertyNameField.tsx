import type { Column } from "../../model/records.ts";
import { isByFinger } from "../../ui/isByFinger.ts";
import { isImeKey } from "../../ui/shortcuts/keyCombos.ts";
import { useCellDraft } from "../cells/useCellDraft.ts";

interface PropertyNameFieldProps {
  column: Column;
  onChange(change: (column: Column) => Column): void;
  onEnter?(): void;
}

const asTyped = (text: string) => text;

/** The name of a property. Formulas are read anew with each name, so it is taken when the typing rests. */
export function PropertyNameField({ column, onChange, onEnter }: PropertyNameFieldProps) {
  const field = useCellDraft(column.name, asTyped, (name) =>
    onChange((latest) => ({ ...latest, name: String(name) })),
  );
  return (
    <input
      {...field}
      type="text"
      dir="auto"
      className="text-field"
      aria-label="Property name"
      placeholder="Property name"
      data-autofocus={isByFinger() ? undefined : "select"}
      onKeyDown={(event) => {
        field.onKeyDown(event);
        if (event.key !== "Enter" || isImeKey(event.nativeEvent)) return;
        // What has the focus afterwards would take the key for a press.
        event.preventDefault();
        onEnter?.();
      }}
    />
  );
}
