import { ChevronLeft, X } from "lucide-react";
import { type CSSProperties, type ReactNode, useEffect, useRef } from "react";
import { createPortal } from "react-dom";
import { focusFirst, useHeldFocus } from "../../ui/focus.ts";
import { IconButton } from "../../ui/IconButton.tsx";
import { isByFinger } from "../../ui/isByFinger.ts";
import { useLayer } from "../../ui/layers.ts";
import { useKeyboardEdge } from "../../ui/useKeyboardEdge.ts";
import "./sidePanel.css";

export interface SidePanelProps {
  /** Its name for people who cannot see it. */
  label: string;
  /** Which of its screens it shows; each takes the focus when it appears. */
  screen?: string;
  onClose(): void;
  children: ReactNode;
}

/** A panel of settings at the side, over the page. */
export function SidePanel({ label, screen = label, onClose, children }: SidePanelProps) {
  const panel = useRef<HTMLElement>(null);
  const keyboard = useKeyboardEdge();
  useLayer(onClose);
  useHeldFocus(panel);
  useEffect(() => {
    if (screen && panel.current) focusFirst(panel.current);
  }, [screen]);
  return createPortal(
    <aside
      ref={panel}
      role="dialog"
      aria-label={label}
      tabIndex={-1}
      className="side-panel"
      style={{ "--keyboard": `${keyboard}px` } as CSSProperties}
      // Nothing that is pressed here reaches the page behind.
      onKeyDown={(event) => event.stopPropagation()}
      onClick={(event) => event.stopPropagation()}
    >
      {children}
    </aside>,
    document.body,
  );
}

/** The title of a side panel, with the way back and out. */
export function SidePanelHead({
  title,
  onBack,
  onClose,
}: {
  title: string;
  onBack?(): void;
  onClose(): void;
}) {
  return (
    <header className="side-panel-head">
      {onBack && <IconButton icon={ChevronLeft} className="points-along" label="Back" onClick={onBack} />}
      {/* A field with the focus would bring a keyboard over half of the panel. */}
      <h2 tabIndex={-1} data-autofocus={isByFinger() || undefined}>
        {title}
      </h2>
      <IconButton icon={X} label="Close" onClick={onClose} />
    </header>
  );
}
