import { ChevronRight } from "lucide-react";
import { type ReactNode, useId } from "react";

/** A setting that is made somewhere else; the button shows what it is now. */
export function SettingButton({
  label,
  onClick,
  children,
}: {
  label: string;
  onClick(): void;
  children: ReactNode;
}) {
  const id = useId();
  return (
    <div className="field">
      <span className="field-label" id={id}>
        {label}
      </span>
      <button
        type="button"
        className="text-field setting-button"
        aria-describedby={id}
        aria-haspopup="dialog"
        onClick={onClick}
      >
        <span>{children}</span>
        <ChevronRight size={14} className="points-along" aria-hidden="true" />
      </button>
    </div>
  );
}
