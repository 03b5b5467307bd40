import { Check, ChevronRight } from "lucide-react";
import { type ReactNode, type Ref, useRef, useState } from "react";
import type { IconComponent } from "../Button.tsx";
import { shortcutHint } from "../shortcuts/shortcutText.ts";
import { FloatingMenu } from "./FloatingMenu.tsx";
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
      role={checked === undefined ? "menuitem" : "menuitemcheckbox"}
      aria-checked={checked}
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

/** An entry that opens further ones beside itself. */
export function SubMenu({
  icon: Icon,
  label,
  children,
}: {
  icon?: IconComponent;
  label: string;
  children: ReactNode;
}) {
  const [isOpen, setOpen] = useState(false);
  const entry = useRef<HTMLButtonElement>(null);
  return (
    <>
      <button
        ref={entry}
        type="button"
        role="menuitem"
        aria-haspopup="menu"
        aria-expanded={isOpen}
        className="menu-item"
        onClick={() => setOpen(!isOpen)}
      >
        {Icon && <Icon size={16} />}
        <span className="menu-item-label">{label}</span>
        <ChevronRight size={15} className="points-along menu-item-check" aria-hidden="true" />
      </button>
      {isOpen && (
        <FloatingMenu anchorRef={entry} align="right" label={label} onClose={() => setOpen(false)}>
          {children}
        </FloatingMenu>
      )}
    </>
  );
}

export function MenuCaption({ children }: { children: string }) {
  return <p className="menu-caption">{children}</p>;
}

export function MenuDivider() {
  return <hr className="menu-divider" />;
}

/** Narrows a menu by typing; the arrows go on to its entries. */
export function MenuSearch({
  value,
  placeholder,
  onChange,
  onEnter,
}: {
  value: string;
  placeholder: string;
  onChange(value: string): void;
  onEnter?(): void;
}) {
  return (
    <input
      type="search"
      dir="auto"
      className="text-field menu-search"
      data-autofocus
      aria-label={placeholder}
      placeholder={placeholder}
      value={value}
      onChange={(event) => onChange(event.target.value)}
      onKeyDown={(event) => {
        if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
        event.preventDefault();
        onEnter?.();
      }}
    />
  );
}
