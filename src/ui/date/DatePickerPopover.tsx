import { type CSSProperties, useEffect, useEffectEvent, useLayoutEffect, useRef } from "react";
import { createPortal } from "react-dom";
import { holdFocus, returnFocus } from "../focus.ts";
import { useLayer } from "../layers.ts";
import type { AnchorBox } from "../menu/placeMenu.ts";
import { screenLength } from "../screenLength.ts";
import { isPlainKey } from "../shortcuts/keyCombos.ts";
import { useKeyboardEdge } from "../useKeyboardEdge.ts";
import { DatePicker, type DatePickerProps } from "./DatePicker.tsx";

/** Puts the picker under its anchor, above it when there is no room, and never outside the window. */
function place(picker: HTMLElement, anchor: AnchorBox): void {
  const { width, height } = picker.getBoundingClientRect();
  const below = anchor.bottom + 6;
  const top = below + height > window.innerHeight - 8 ? Math.max(8, anchor.top - height - 6) : below;
  const left = Math.min(Math.max(8, anchor.left), window.innerWidth - width - 8);
  picker.style.left = screenLength(left);
  picker.style.top = screenLength(top);
  picker.style.visibility = "visible";
}

export interface DatePickerPopoverProps extends Omit<DatePickerProps, "done"> {
  anchor: HTMLElement | AnchorBox;
  /** For a place that also takes written dates: the letter that somebody types goes there. */
  onType?(): void;
}

/** A date picker beside what it belongs to. Escape, and a press elsewhere, close it. */
export function DatePickerPopover({ anchor, onType, ...picker }: DatePickerPopoverProps) {
  const box = useRef<HTMLDivElement>(null);
  const keyboard = useKeyboardEdge();
  useLayer(picker.onClose);

  useLayoutEffect(() => {
    const element = box.current;
    if (!element) return;
    const at = anchor instanceof HTMLElement ? anchor.getBoundingClientRect() : anchor;
    place(element, at);
    // An end date and the choice of reminders make it higher.
    const grown = new ResizeObserver(() => place(element, at));
    grown.observe(element);
    element.querySelector<HTMLElement>('.date-day[tabindex="0"]')?.focus({ preventScroll: true });
    const letGo = holdFocus(element);
    return () => {
      grown.disconnect();
      letGo();
      if (anchor instanceof HTMLElement) queueMicrotask(() => returnFocus(anchor));
    };
  }, [anchor]);

  const close = useEffectEvent(picker.onClose);
  useEffect(() => {
    const onPress = (event: MouseEvent) => {
      if (!box.current?.contains(event.target as Node)) close();
    };
    const onBlur = () => {
      if (document.activeElement instanceof HTMLIFrameElement) close();
    };
    // One turn later, so that the press that opened it does not close it.
    const timer = setTimeout(() => {
      document.addEventListener("mousedown", onPress, true);
      window.addEventListener("blur", onBlur);
    });
    return () => {
      clearTimeout(timer);
      document.removeEventListener("mousedown", onPress, true);
      window.removeEventListener("blur", onBlur);
    };
  }, []);

  return createPortal(
    <>
      {/* A phone shows it below the page, which takes no press meanwhile. */}
      <div className="date-scrim" role="presentation" />
      <div
        ref={box}
        className="date-popover"
        tabIndex={-1}
        style={{ "--keyboard": `${keyboard}px` } as CSSProperties}
        onKeyDown={(event) => {
          const isWritten = event.key.length === 1 && event.key !== " " && isPlainKey(event);
          if (isWritten && !(event.target instanceof HTMLInputElement)) onType?.();
        }}
      >
        <DatePicker {...picker} done />
      </div>
    </>,
    document.body,
  );
}
