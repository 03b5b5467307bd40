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
import { InMenuContext } from "./entryRole.ts";
import { moveInMenu } from "./menuKeys.ts";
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
    let awaitsEntries = true;
    const grown = new ResizeObserver(() => {
      place();
      // Entries that came after the menu.
      if (awaitsEntries && document.activeElement === element) focusFirst(element);
      awaitsEntries &&= document.activeElement === element;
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
        <InMenuContext value={role === "menu"}>{children}</InMenuContext>
      </div>
    </>,
    document.body,
  );
}
