import { type ReactNode, useRef } from "react";
import { useHeldFocus } from "../../../ui/focus.ts";

/** Keeps the Tab key in the recall, and gives the focus back to the note afterwards. */
export function RecallFrame({ children }: { children: ReactNode }) {
  const frame = useRef<HTMLDivElement>(null);
  useHeldFocus(frame);
  return (
    <div ref={frame} role="dialog" aria-modal="true" aria-label="Quick recall" tabIndex={-1}>
      {children}
    </div>
  );
}
