import type { HTMLAttributes } from "react";
import { localize } from "../../i18n/localize.ts";
import { mergeWords } from "../../model/merge/mergeWords.ts";
import type { CellValue } from "../../model/records.ts";
import { inOneLine, useCellDraft } from "./useCellDraft.ts";
import "./cells.css";

export interface TextCellProps {
  /** The name of the property. */
  name: string;
  value: CellValue | undefined;
  onChange(value: CellValue): void;
  /** Which keyboard a phone shows. */
  inputMode?: HTMLAttributes<HTMLInputElement>["inputMode"];
  placeholder?: string;
  dir?: "auto" | "ltr";
  /** Two versions mixed would be none, as with addresses. */
  isWhole?: boolean;
}

const asTyped = (text: string) => text;

/** A text of one line. */
export function TextCell({
  name,
  value,
  onChange,
  inputMode,
  placeholder = "Empty",
  dir = "auto",
  isWhole = false,
}: TextCellProps) {
  const field = useCellDraft(value, asTyped, onChange, isWhole ? undefined : mergeWords);
  return (
    <input
      {...field}
      value={inOneLine(field.value)}
      type="text"
      inputMode={inputMode}
      dir={dir}
      className="cell-field"
      data-empty={field.value === "" || undefined}
      aria-label={name}
      translate="no"
      placeholder={localize(placeholder)}
    />
  );
}

/** A text that shows whole, on as many lines as it takes. */
export function WrapTextCell({ name, value, onChange }: TextCellProps) {
  const field = useCellDraft(value, asTyped, onChange, mergeWords);
  return (
    <textarea
      {...field}
      rows={1}
      dir="auto"
      className="cell-field cell-lines"
      data-empty={field.value === "" || undefined}
      aria-label={name}
      translate="no"
      placeholder={localize("Empty")}
    />
  );
}
