import type { ReactNode } from "react";
import { createPortal } from "react-dom";
import { useLayer } from "../../ui/layers.ts";

export interface SidePanelProps {
  /** Its name for people who cannot see it. */
  label: string;
  onClose(): void;
  children: ReactNode;
}

/** A panel of settings at the side, over the page. */
export function SidePanel({ label, onClose, children }: SidePanelProps) {
  useLayer(onClose);
  return createPortal(
    <aside role="dialog" aria-label={label} tabIndex={-1} className="property-panel">
      {children}
    </aside>,
    document.body,
  );
}
