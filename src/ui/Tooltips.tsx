import { useEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { screenLength } from "./screenLength.ts";
import "./tooltips.css";

const waitTime = 450;
/** After one tooltip was shown, its neighbours answer at once. */
const warmTime = 600;

interface Shown {
  text: string;
  keys?: string;
  anchor: DOMRect;
}

/**
 * Shows the tooltip of whatever carries `data-tip`, with the keys in `data-tip-keys`. One for the whole
 * interface, drawn once beside the root.
 */
export function Tooltips() {
  const [shown, setShown] = useState<Shown | null>(null);
  const box = useRef<HTMLDivElement>(null);

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let current: HTMLElement | null = null;
    let lastShownAt = 0;

    const hide = () => {
      // Every key comes by here.
      if (!current) return;
      clearTimeout(timer);
      lastShownAt = Date.now();
      current = null;
      setShown(null);
    };
    const show = (target: HTMLElement) => {
      const { tip, tipKeys } = target.dataset;
      if (tip && target.isConnected)
        setShown({ text: tip, keys: tipKeys, anchor: target.getBoundingClientRect() });
    };
    const onEnter = (event: Event) => {
      const target = event.target instanceof Element ? event.target.closest<HTMLElement>("[data-tip]") : null;
      if (target === current) return;
      hide();
      const isTouch = event instanceof PointerEvent && event.pointerType === "touch";
      const isPlainFocus = event.type === "focusin" && !target?.matches(":focus-visible");
      if (!target || isTouch || isPlainFocus) return;
      current = target;
      timer = setTimeout(() => show(target), Date.now() - lastShownAt < warmTime ? 0 : waitTime);
    };
    const options = { capture: true, passive: true };
    document.addEventListener("pointerover", onEnter, options);
    document.addEventListener("focusin", onEnter, options);
    const ends = ["pointerdown", "keydown", "scroll", "focusout"];
    for (const end of ends) document.addEventListener(end, hide, options);
    return () => {
      clearTimeout(timer);
      document.removeEventListener("pointerover", onEnter, options);
      document.removeEventListener("focusin", onEnter, options);
      for (const end of ends) document.removeEventListener(end, hide, options);
    };
  }, []);

  useEffect(() => {
    const element = box.current;
    if (!shown || !element) return;
    const { width, height } = element.getBoundingClientRect();
    const { anchor } = shown;
    const left = anchor.left + anchor.width / 2 - width / 2;
    const below = anchor.bottom + 6;
    const top = below + height > window.innerHeight - 4 ? anchor.top - 6 - height : below;
    const inside = Math.min(Math.max(6, left), window.innerWidth - width - 6);
    element.style.translate = `${screenLength(inside)} ${screenLength(top)}`;
    element.style.visibility = "visible";
  }, [shown]);

  if (!shown) return null;
  return createPortal(
    // Its words are the name of the control already, so it is not read aloud again.
    <div ref={box} key={`${shown.text}${shown.anchor.left}`} className="tooltip" aria-hidden="true">
      {/* The attribute was translated already, unless it holds what a person wrote. */}
      <span dir="auto">{shown.text}</span>
      {shown.keys && (
        <kbd className="tooltip-keys" translate="no">
          {shown.keys}
        </kbd>
      )}
    </div>,
    document.body,
  );
}
