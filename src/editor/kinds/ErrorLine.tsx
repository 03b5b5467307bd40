import type { ReactNode } from "react";
import "./kinds.css";

/** What went wrong, and what can be done about it. */
export function ErrorLine({ message, children }: { message?: string; children?: ReactNode }) {
  if (!message) return null;
  return (
    <p className="kind-error" role="alert">
      <span>{message}</span>
      {children}
    </p>
  );
}
