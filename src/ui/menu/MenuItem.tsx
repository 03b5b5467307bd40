import { Check } from "lucide-react";
import type { ReactNode, Ref } from "react";
import type { IconComponent } from "../Button.tsx";
import { shortcutHint } from "../shortcuts/shortcutText.ts";
import { useEntryRole } from "./entryRole.ts";
import "./menu.css";

export interface MenuItemProps {
  icon?: IconComponent;
  /** Drawn in place of an icon: an emoji, a picture, a colour dot. */
  picture?: ReactNode;
  label: string;
  /** The label is a text that the person wrote. */
  hasOwnLabel?: boolean;
  hint?: string;
  /** Id of the shortcut that does the same. */
  shortcut?: string;
  /** With a mark when true; without one when false. */
  checked?: boolean;
  isDangerous?: boolean;
  disabled?: boolean;
  onSelect(): void;
  ref?: Ref<HTMLButtonElement>;
}

export function MenuItem({
  icon: Icon,
  picture,
  label,
  hasOwnLabel,
  hint,
  shortcut,
  checked,
  isDangerous,
  disabled,
  onSelect,
  ref,
}: MenuItemProps) {
  const keys = shortcut ? shortcutHint(shortcut) : "";
  return (
    <button
      ref={ref}
      type="button"
      {...useEntryRole(checked)}
      disabled={disabled}
      className={isDangerous ? "menu-item dangerous" : "menu-item"}
      onClick={onSelect}
    >
      {Icon ? <Icon size={16} /> : picture}
      <span className="menu-item-label" dir={hasOwnLabel ? "auto" : undefined}>
        {label}
      </span>
      {hint && <span className="menu-item-hint">{hint}</span>}
      {keys && (
        <kbd className="menu-item-hint" translate="no">
          {keys}
        </kbd>
      )}
      {checked && <Check size={15} className="menu-item-check" aria-hidden="true" />}
    </button>
  );
}

export function MenuCaption({ children }: { children: string }) {
  return <p className="menu-caption">{children}</p>;
}

export function MenuDivider() {
  return <hr className="menu-divider" />;
}
