import { Check, TriangleAlert } from "lucide-react";
import "./notice.css";

export interface NoticeProps {
  message: string;
  kind?: "success" | "error";
  action?: { label: string; run(): void };
  className?: string;
}

/** A short word on what just happened, with at most one thing to do about it. */
export function Notice({ message, kind = "success", action, className }: NoticeProps) {
  const Icon = kind === "error" ? TriangleAlert : Check;
  return (
    <div role="status" className={["toast", kind, className].filter(Boolean).join(" ")}>
      <Icon size={16} aria-hidden="true" />
      <span>{message}</span>
      {action && (
        <button type="button" className="toast-action" onClick={action.run}>
          {action.label}
        </button>
      )}
    </div>
  );
}
