import {
  type InputHTMLAttributes,
  type ReactNode,
  type Ref,
  type TextareaHTMLAttributes,
  useId,
} from "react";
import "./fields.css";

interface FieldParts {
  label?: string;
  /** A sentence below the field that helps to fill it. */
  hint?: string;
  error?: string;
}

export interface TextFieldProps extends InputHTMLAttributes<HTMLInputElement>, FieldParts {
  ref?: Ref<HTMLInputElement>;
}

/** A field with its label and what there is to say about it. */
export function Field({
  id,
  label,
  hint,
  error,
  children,
}: FieldParts & { id: string; children: ReactNode }) {
  return (
    <div className="field">
      {label && (
        <label className="field-label" htmlFor={id}>
          {label}
        </label>
      )}
      {children}
      {hint && !error && (
        <p className="field-hint" id={`${id}-hint`}>
          {hint}
        </p>
      )}
      {error && (
        <p className="field-error" role="alert" id={`${id}-error`}>
          {error}
        </p>
      )}
    </div>
  );
}

/** The id of the sentence below a field, for people who hear it. */
export const describedBy = (id: string, { hint, error }: FieldParts) =>
  error ? `${id}-error` : hint ? `${id}-hint` : undefined;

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
