/*
 * Runs the actions of several forms over one shared running form and one latest failure, whose
 * text FormError shows as an alert.
 */
import { useState } from "react";
import { errorText } from "../../api/apiError.ts";

type Form = "name" | "signin" | "email" | "password";

/** One action at a time, and its failure under the form that began it. */
export function useActions() {
  const [running, setRunning] = useState<Form | null>(null);
  const [failure, setFailure] = useState<{ form: Form; text: string } | null>(null);
  const run = (form: Form, action: () => Promise<unknown>) => {
    setFailure(null);
    setRunning(form);
    // An action has to reject, not throw before it returns its promise, or neither handler runs
    // and the form stays marked as running.
    void action()
      .catch((error: unknown) => setFailure({ form, text: errorText(error) }))
      .finally(() => setRunning(null));
  };
  const fail = (form: Form, text: string) => setFailure({ form, text });
  // After a failure of "email", "name" gets undefined, and FormError then renders nothing.
  const errorOf = (form: Form) => (failure?.form === form ? failure.text : undefined);
  return { running, run, fail, errorOf };
}
export type Actions = ReturnType<typeof useActions>;

export function FormError({ text }: { text: string | undefined }) {
  if (!text) return null;
  return (
    <p role="alert" className="form-error">
      {text}
    </p>
  );
}
