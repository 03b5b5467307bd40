import { Check, TriangleAlert } from "lucide-react";
import { useSyncExternalStore } from "react";
import { createPortal } from "react-dom";
import "./notice.css";

/** Where notices stand while there is a page on screen; without one they stand at the window's edge. */
const area = {
  element: null as HTMLElement | null,
  listeners: new Set<() => void>(),
  set: (element: HTMLElement | null) => {
    area.element = element;
    for (const listener of [...area.listeners]) listener();
  },
  subscribe: (listener: () => void) => {
    area.listeners.add(listener);
    return () => area.listeners.delete(listener);
  },
};

/** Takes in the notices of every part, one above the other. */
export function NoticeArea() {
  return (
    <div className="notice-area">
      <div ref={area.set} />
    </div>
  );
}

export interface NoticeProps {
  message: string;
  kind?: "success" | "error";
  action?: { label: string; run(): void };
  /** Where going on is one way out, another one. */
  otherAction?: { label: string; run(): void };
}

/** Shows a notice for a while. */
export type ShowToast = (message: string, kind?: NoticeProps["kind"]) => void;

/** A short word on what just happened, with what can be done about it. */
export function Notice({ message, kind = "success", action, otherAction }: NoticeProps) {
  const place = useSyncExternalStore(area.subscribe, () => area.element);
  const Icon = kind === "error" ? TriangleAlert : Check;
  const notice = (
    <div role="status" className={`toast ${kind}`}>
      <Icon size={16} aria-hidden="true" />
      <span className="toast-text">{message}</span>
      {action && (
        <span className="toast-actions">
          {[action, ...(otherAction ? [otherAction] : [])].map(({ label, run }) => (
            <button key={label} type="button" className="toast-action" onClick={run}>
              {label}
            </button>
          ))}
        </span>
      )}
    </div>
  );
  return place ? createPortal(notice, place) : notice;
}
