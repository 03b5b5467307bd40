import type { ReactNode } from "react";
import "./fields.css";

export interface SwitchProps {
  on: boolean;
  onChange(on: boolean): void;
  /** Its name, where no visible text names it. */
  label?: string;
  labelledBy?: string;
  disabled?: boolean;
}

export function Switch({ on, onChange, label, labelledBy, disabled }: SwitchProps) {
  return (
    <button
      type="button"
      role="switch"
      aria-checked={on}
      aria-label={label}
      aria-labelledby={labelledBy}
      disabled={disabled}
      className="switch"
      onClick={() => onChange(!on)}
    />
  );
}

/** A line that is a switch as a whole, as pickers have them. */
export function SwitchRow({
  label,
  on,
  onChange,
  icon,
}: {
  label: string;
  on: boolean;
  onChange(on: boolean): void;
  icon?: ReactNode;
}) {
  return (
    <button
      type="button"
      role="switch"
      aria-checked={on}
      className="switch-row"
      onClick={() => onChange(!on)}
    >
      {icon}
      <span className="switch-row-label">{label}</span>
      <span className="switch" aria-hidden="true" />
    </button>
  );
}
