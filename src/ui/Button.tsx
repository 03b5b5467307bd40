import type { ButtonHTMLAttributes, ComponentType, Ref } from "react";
import { Spinner } from "./Spinner.tsx";
import "./button.css";

export type IconComponent = ComponentType<{ size?: number; className?: string }>;

export interface ButtonProps extends ButtonHTMLAttributes<HTMLButtonElement> {
  /** "primary" is what the person can do next; there is one in a place. */
  variant?: "primary" | "plain" | "quiet" | "danger";
  icon?: IconComponent;
  /** Its action runs: the button waits with a spinner. */
  busy?: boolean;
  ref?: Ref<HTMLButtonElement>;
}

export function Button({
  variant = "plain",
  icon: Icon,
  busy = false,
  className,
  children,
  ...rest
}: ButtonProps) {
  return (
    <button
      type="button"
      {...rest}
      disabled={rest.disabled || busy}
      aria-busy={busy || undefined}
      className={["button", `button-${variant}`, className].filter(Boolean).join(" ")}
    >
      {busy ? <Spinner size={14} /> : Icon && <Icon size={16} />}
      {children}
    </button>
  );
}
