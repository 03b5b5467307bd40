import { type ReactNode, useEffect, useEffectEvent, useRef } from "react";
import { useHeldFocus } from "../../ui/focus.ts";
import { useLayer } from "../../ui/layers.ts";

/** A panel that rises from the foot of the sidebar. Escape, and a press beside it, close it. */
export function FooterPanel({
  label,
  onClose,
  children,
}: {
  label: string;
  onClose(): void;
  children: ReactNode;
}) {
  const panel = useRef<HTMLDivElement>(null);
  useLayer(onClose);
  useHeldFocus(panel);
  const close = useEffectEvent(onClose);
  useEffect(() => {
    const onPress = (event: PointerEvent) => {
      const target = event.target as Element;
      // Questions that the panel asks lie over it; its button closes it by itself.
      if (panel.current?.contains(target) || target.closest(".modal-backdrop, [data-panel-button]")) return;
      close();
    };
    document.addEventListener("pointerdown", onPress, true);
    return () => document.removeEventListener("pointerdown", onPress, true);
  }, []);
  return (
    <div ref={panel} role="dialog" aria-label={label} tabIndex={-1} className="footer-panel">
      {children}
    </div>
  );
}
