import type { ReactNode } from "react";
import "./fields.css";

export interface FieldParts {
  label?: string;
  /** A sentence below the field that helps to fill it. */
  hint?: string;
  error?: string;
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
