import { ChevronDown, ChevronRight } from "lucide-react";
import { type ReactNode, useState } from "react";
import type { IconComponent } from "../../../ui/Button.tsx";
import "./relationSettings.css";

interface SettingLineProps {
  icon: IconComponent;
  label: string;
  value: ReactNode;
  /** Unfolds below the line; `close` folds it again. */
  children?(close: () => void): ReactNode;
  /** What a line does that unfolds nothing. */
  onClick?(): void;
}

/** A setting with its value on one line; a press leads to the choices. */
export function SettingLine({ icon: Icon, label, value, children, onClick }: SettingLineProps) {
  const [isOpen, setOpen] = useState(false);
  const Chevron = isOpen ? ChevronDown : ChevronRight;
  return (
    <>
      <button
        type="button"
        className="setting-line"
        aria-expanded={children ? isOpen : undefined}
        onClick={onClick ?? (() => setOpen(!isOpen))}
      >
        <Icon size={16} />
        <span>{label}</span>
        <span className="setting-value">{value}</span>
        <Chevron size={14} className={isOpen ? undefined : "points-along"} aria-hidden="true" />
      </button>
      {isOpen && children && <div className="setting-choices">{children(() => setOpen(false))}</div>}
    </>
  );
}
