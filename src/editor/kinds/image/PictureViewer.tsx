import { useId, useRef } from "react";
import { createPortal } from "react-dom";
import { useHeldFocus } from "../../../ui/focus.ts";
import { useLayer } from "../../../ui/layers.ts";

interface PictureViewerProps {
  url: string;
  alt: string;
  onClose(): void;
}

/** A picture over the whole window; a press anywhere closes it. */
export function PictureViewer({ url, alt, onClose }: PictureViewerProps) {
  const box = useRef<HTMLDivElement>(null);
  const pictureId = useId();
  useLayer(onClose);
  useHeldFocus(box);
  return createPortal(
    <div
      ref={box}
      className="picture-viewer"
      role="dialog"
      aria-modal="true"
      aria-label={alt ? undefined : "Image"}
      aria-labelledby={alt ? pictureId : undefined}
    >
      <button type="button" aria-label="Close" onClick={onClose}>
        <img
          id={pictureId}
          src={url}
          alt={alt}
          translate="no"
          referrerPolicy="no-referrer"
          draggable={false}
        />
      </button>
    </div>,
    document.body,
  );
}
