import {
  type CSSProperties,
  type ReactNode,
  type RefObject,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
} from "react";
import { createPortal } from "react-dom";
import { focusFirst, holdFocus, rememberOpener, returnFocus } from "../focus.ts";
import { useLayer } from "../layers.ts";
import { useKeyboardEdge } from "../useKeyboardEdge.ts";
import { type AnchorBox, anchorBoxOf, placeMenu } from "./placeMenu.ts";
import "./menu.css";

export interface FloatingMenuProps {
  /** What the menu hangs from: an element, or a point or box in the window. */
  anchorRef?: RefObject<HTMLElement | null>;
  anchorBox?: AnchorBox;
  align?: "left" | "right";
  className?: string;
  /** Its name for people who cannot see it. */
  label?: string;
  /** What it is for them: "dialog" when it holds more than entries to choose from. */
  role?: "menu" | "dialog" | "group";
  /** With a scrim that closes it; otherwise a press outside closes it and still does its work. */
  modal?: boolean;
  /** Takes the focus when it opens, even without an element that asks for it. */
  takesFocus?: boolean;
  onClose(): void;
  children: ReactNode;
}

/** The one popover in which menus open: it keeps to its anchor, inside the window. */
export function FloatingMenu({
  anchorRef,
  anchorBox,
  align = "left",
  className,
  label,
  role = "menu",
  modal = true,
  takesFocus = true,
  onClose,
  children,
}: FloatingMenuProps) {
  const menu = useRef<HTMLDivElement>(null);
  /** On a phone the menu stands on the keyboard, not behind it. */
  const keyboard = useKeyboardEdge();
  useLayer(onClose);

  const place = useEffectEvent(() => {
    const anchor = anchorRef?.current;
    const box = anchorBox ?? (anchor && anchorBoxOf(anchor));
    if (menu.current && box) placeMenu(menu.current, box, align);
  });
  useLayoutEffect(() => {
    const element = menu.current;
    if (!element) return;
    const { activeElement } = document;
    const previous = activeElement === document.body ? (anchorRef?.current ?? null) : activeElement;
    rememberOpener(element, previous);
    place();
    const grown = new ResizeObserver(() => {
      place();
      // Entries that came after the menu.
      if (document.activeElement === element) focusFirst(element);
    });
    grown.observe(element);
    const onMove = () => place();
    window.addEventListener("scroll", onMove, { capture: true, passive: true });
    window.addEventListener("resize", onMove);

    const anchor = anchorRef?.current;
    const isInOtherDialog = anchor && activeElement?.closest('[role="dialog"]')?.contains(anchor) === false;
    const wantsFocus = takesFocus || element.querySelector("[data-autofocus]") !== null;
    if (wantsFocus && !isInOtherDialog) focusFirst(element);
    const letGo = holdFocus(element);
    return () => {
      grown.disconnect();
      window.removeEventListener("scroll", onMove, { capture: true });
      window.removeEventListener("resize", onMove);
      letGo();
      queueMicrotask(() => returnFocus(previous));
    };
  }, [anchorRef, takesFocus]);

  const close = useEffectEvent(onClose);
  useEffect(() => {
    if (modal) return;
    const onPress = (event: PointerEvent) => {
      const target = event.target as Node;
      if (!menu.current?.contains(target) && !anchorRef?.current?.contains(target)) close();
    };
    document.addEventListener("pointerdown", onPress, true);
    return () => document.removeEventListener("pointerdown", onPress, true);
  }, [modal, anchorRef]);

  return createPortal(
    <>
      {modal && (
        <div
          className="menu-scrim"
          role="presentation"
          onClick={onClose}
          onContextMenu={(event) => {
            event.preventDefault();
            onClose();
          }}
        />
      )}
      <div
        ref={menu}
        role={role}
        aria-label={label}
        tabIndex={-1}
        className={["floating-menu", className].filter(Boolean).join(" ")}
        style={{ "--keyboard": `${keyboard}px` } as CSSProperties}
        onKeyDown={moveInMenu}
      >
        {children}
      </div>
    </>,
    document.body,
  );
}

const itemSelector = '[role^="menuitem"]:not([disabled])';
let typed = { text: "", at: 0 };

/** The entry that a key leads to, if any. */
function keyTarget(
  key: string,
  items: HTMLElement[],
  current: number,
  isTyping: boolean,
): HTMLElement | undefined {
  if (key === "ArrowDown") return items[(current + 1) % items.length];
  if (key === "ArrowUp") return items.at(current <= 0 ? -1 : current - 1);
  if (isTyping) return undefined;
  if (key === "Home") return items[0];
  if (key === "End") return items.at(-1);
  if (key.length !== 1 || key === " ") return undefined;

  const now = Date.now();
  typed = { text: (now - typed.at < 700 ? typed.text : "") + key.toLowerCase(), at: now };
  const begins = (item: HTMLElement) => item.textContent?.trim().toLowerCase().startsWith(typed.text);
  return [...items.slice(current + 1), ...items.slice(0, current + 1)].find(begins);
}

/** Arrows, Home, End and typed letters move between the entries of a menu. */
function moveInMenu(event: React.KeyboardEvent<HTMLElement>): void {
  if (event.ctrlKey || event.metaKey || event.altKey || event.nativeEvent.isComposing) return;
  const field =
    event.target instanceof HTMLElement && event.target.matches("input:not([type=radio]), textarea, select");
  const items = [...event.currentTarget.querySelectorAll<HTMLElement>(itemSelector)];
  const current = items.indexOf(document.activeElement as HTMLElement);
  const target = items.length > 0 ? keyTarget(event.key, items, current, field) : undefined;
  if (!target) return;
  event.preventDefault();
  event.stopPropagation();
  target.focus();
}
