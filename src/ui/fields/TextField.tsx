/*
 * Draws inputs of one or several lines within a Field, which shows the label and either the error
 * or the hint. An error also marks the input as invalid, and describedBy points to whichever
 * sentence is shown. Remaining props go to the native element, so the caller decides whether it is
 * controlled.
 */
import { type InputHTMLAttributes, type Ref, type TextareaHTMLAttributes, useId } from "react";
import { describedBy, Field, type FieldParts } from "./Field.tsx";

export interface TextFieldProps extends InputHTMLAttributes<HTMLInputElement>, FieldParts {
  /**
   * Arrives like any other prop and reaches the element through the spread.
   */
  ref?: Ref<HTMLInputElement>;
}

export function TextField({ label, hint, error, className, ...input }: TextFieldProps) {
  const madeId = useId();
  const id = input.id ?? madeId;
  return (
    <Field id={id} label={label} hint={hint} error={error}>
      <input
        dir="auto"
        {...input}
        id={id}
        className={["text-field", className].filter(Boolean).join(" ")}
        aria-invalid={error ? true : undefined}
        aria-describedby={describedBy(id, { hint, error })}
      />
    </Field>
  );
}

export interface TextAreaProps extends TextareaHTMLAttributes<HTMLTextAreaElement>, FieldParts {
  ref?: Ref<HTMLTextAreaElement>;
}

/** A text of several lines; the field grows with it. */
export function TextArea({ label, hint, error, className, rows = 3, ...input }: TextAreaProps) {
  const madeId = useId();
  const id = input.id ?? madeId;
  // With the default 3 rows the least height is 4.5em + 12px. A style from the caller comes later
  // in the spread and replaces that as a whole.
  return (
    <Field id={id} label={label} hint={hint} error={error}>
      <textarea
        dir="auto"
        rows={rows}
        // A field that grows with its text no longer keeps its rows by itself.
        style={{ minBlockSize: `calc(${rows} * 1.5em + 12px)` }}
        {...input}
        id={id}
        className={["text-field", "text-area", className].filter(Boolean).join(" ")}
        aria-invalid={error ? true : undefined}
        aria-describedby={describedBy(id, { hint, error })}
      />
    </Field>
  );
}
