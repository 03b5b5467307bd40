/*
 * Draws a message box whose kind picks icon and colour, and whose alert role is set separately.
 */
import { CircleAlert, CircleCheck, Info, TriangleAlert } from "lucide-react";
import type { ReactNode } from "react";

const looks = {
  success: { icon: CircleCheck, color: "green" },
  info: { icon: Info, color: "gray" },
  warn: { icon: TriangleAlert, color: "yellow" },
  block: { icon: CircleAlert, color: "red" },
} as const;

/** Something to know about the import. */
export function ImportBox({
  kind,
  isAlert = false,
  children,
}: {
  kind: keyof typeof looks;
  /** Read out at once. */
  isAlert?: boolean;
  children: ReactNode;
}) {
  // Renamed with a capital, since JSX would take a lower-case name for an HTML element.
  const { icon: Icon, color } = looks[kind];
  return (
    <div className="import-box" data-color={color} role={isAlert ? "alert" : undefined}>
      <Icon size={17} aria-hidden="true" />
      <div>{children}</div>
    </div>
  );
}
