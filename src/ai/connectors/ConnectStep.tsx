import type { ReactNode } from "react";

/** One of the numbered steps of a connection. */
export function ConnectStep({
  title,
  isWaiting = false,
  children,
}: {
  title: string;
  /** Its turn comes after an earlier step. */
  isWaiting?: boolean;
  children?: ReactNode;
}) {
  return (
    <li data-waits={isWaiting || undefined}>
      <h3>{title}</h3>
      {children}
    </li>
  );
}
