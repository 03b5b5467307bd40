import type { ButtonHTMLAttributes, Ref } from "react";
import type { IconComponent } from "./Button.tsx";
import { shortcutHint } from "./shortcuts/shortcutText.ts";
import "./button.css";

export interface IconButtonProps extends ButtonHTMLAttributes<HTMLButtonElement> {
  icon: IconComponent;
  /** Its name, also shown as a tooltip. */
  label: string;
  /** Id of the shortcut that does the same; its keys stand in the tooltip. */
  shortcut?: string;
  size?: number;
  ref?: Ref<HTMLButtonElement>;
}

export function IconButton({ icon: Icon, label, shortcut, size = 16, className, ...rest }: IconButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      data-tip={label}
      data-tip-keys={(shortcut && shortcutHint(shortcut)) || undefined}
      {...rest}
      className={["icon-button", className].filter(Boolean).join(" ")}
    >
      <Icon size={size} />
    </button>
  );
}
