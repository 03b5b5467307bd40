/*
 * Lets a person move a cover picture by dragging or with the arrow keys, and hands over the
 * position only on Save. Both ways write the same local position, which CoverPicture draws at
 * once, so Cancel has nothing to undo. The arithmetic lies in dragCover, nudgeCover and
 * coverOverflow; this component supplies the distances and keys.
 */
import { type KeyboardEvent, type PointerEvent, useEffect, useRef, useState } from "react";
import type { MediaRef } from "../../model/records.ts";
import { Button } from "../../ui/Button.tsx";
import { returnFocus } from "../../ui/focus.ts";
import { useLayer } from "../../ui/layers.ts";
import { isPlainKey } from "../../ui/shortcuts/keyCombos.ts";
import { CoverPicture } from "./CoverBanner.tsx";
import { type CoverPosition, centredCover, coverOverflow, dragCover, nudgeCover } from "./coverValues.ts";

interface RepositionedCoverProps {
  cover: MediaRef;
  position?: CoverPosition;
  onSave(position: CoverPosition): void;
  onClose(): void;
}

/** The cover while the person chooses which part of the picture shows. */
export function RepositionedCover({
  cover,
  position: stored = centredCover,
  onSave,
  onClose,
}: RepositionedCoverProps) {
  // Takes the stored position at mount only; a later change of the prop does not disturb the
  // choice under way.
  const [position, setPosition] = useState(stored);
  const [isDragging, setDragging] = useState(false);
  const banner = useRef<HTMLDivElement>(null);
  useLayer(onClose);
  useEffect(() => {
    // The arrow keys work only while the banner itself has focus, so it is focused at once,
    // without scrolling the page.
    banner.current?.focus({ preventScroll: true });
    return () => {
      // The buttons that led here come back only now.
      setTimeout(() => returnFocus(document.querySelector(".page-cover .cover-buttons button:last-child")));
    };
  }, []);

  const startDrag = (event: PointerEvent<HTMLDivElement>) => {
    const target = event.currentTarget;
    const picture = target.querySelector("img");
    const isButton = event.target instanceof Element && event.target.closest("button");
    // Leaves out other mouse buttons and presses on Cancel or Save, which bubble up to this
    // handler. A picture that has not loaded has a naturalWidth of 0, which gives no size to
    // reckon with.
    if (event.button !== 0 || isButton || !picture?.naturalWidth) return;
    event.preventDefault();
    const from = { x: event.clientX, y: event.clientY };
    const overflow = coverOverflow(
      { width: picture.naturalWidth, height: picture.naturalHeight },
      target.getBoundingClientRect(),
    );
    // Here position stays what it was when the drag began, and each move passes the whole distance
    // from the start. From x 100, moves to 130 and then 150 pass 30 and 50, both added to the same
    // start, so no errors pile up.
    const onMove = (move: globalThis.PointerEvent) =>
      setPosition(dragCover(position, move.clientX - from.x, move.clientY - from.y, overflow));
    // Keeps the moves coming when the pointer leaves the banner.
    target.setPointerCapture(event.pointerId);
    setDragging(true);
    target.addEventListener("pointermove", onMove);
    const onEnd = () => {
      target.removeEventListener("pointermove", onMove);
      setDragging(false);
    };
    // Capture is lost on release as well as when the browser cancels the pointer, so this one
    // listener ends both.
    target.addEventListener("lostpointercapture", onEnd, { once: true });
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const isMeant = event.target === banner.current && isPlainKey(event);
    const next = isMeant && nudgeCover(event.key, position, event.shiftKey);
    // Keys that nudgeCover does not know give null and keep their usual effect, as do keys pressed
    // on the buttons.
    if (!next) return;
    event.preventDefault();
    setPosition(next);
  };

  return (
    <div
      ref={banner}
      role="group"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys move the picture
      tabIndex={0}
      aria-label="Reposition cover photo. Drag or use the arrow keys."
      className={isDragging ? "page-cover repositioning dragging" : "page-cover repositioning"}
      data-live="cover"
      onPointerDown={startDrag}
      onKeyDown={onKeyDown}
    >
      <CoverPicture cover={cover} position={position} />
      <span className="cover-hint">Drag image to reposition</span>
      <div className="cover-buttons">
        <Button onClick={onClose}>Cancel</Button>
        <Button
          variant="primary"
          onClick={() => {
            onClose();
            onSave(position);
          }}
        >
          Save position
        </Button>
      </div>
    </div>
  );
}
