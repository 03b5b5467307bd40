import { type KeyboardEvent, type PointerEvent, useEffect, useRef, useState } from "react";
import { findCoverArt } from "../../model/media/coverArt.ts";
import { isPictureRef } from "../../model/media/mediaRefs.ts";
import type { MediaRef } from "../../model/records.ts";
import { useMediaUrl } from "../../store/files/fileStoreContext.ts";
import { Button } from "../../ui/Button.tsx";
import { returnFocus } from "../../ui/focus.ts";
import { isPlainKey } from "../../ui/shortcuts/keyCombos.ts";
import {
  type CoverPosition,
  coverBackground,
  coverOverflow,
  dragCover,
  nudgeCover,
  unsplashCredit,
} from "./coverValues.ts";
import "./coverBanner.css";

interface CoverBannerProps {
  cover: MediaRef;
  position: CoverPosition;
  readOnly: boolean;
  isRepositioning: boolean;
  onReposition(isRepositioning: boolean): void;
  onSavePosition(position: CoverPosition): void;
  onChangeCover(anchor: HTMLElement): void;
}

/** The wide picture or colour at the head of a page. */
export function CoverBanner(props: CoverBannerProps) {
  const { cover, position, readOnly, isRepositioning, onReposition } = props;
  const isPicture = isPictureRef(cover);
  if (isPicture && isRepositioning) return <RepositionedCover {...props} />;
  return (
    <div
      className="page-cover"
      data-live="cover"
      style={isPicture ? undefined : { background: coverBackground(cover) }}
    >
      {isPicture && <CoverPicture cover={cover} position={position} />}
      <CoverCredit cover={cover} />
      {!readOnly && (
        <div className="cover-buttons">
          <Button onClick={(event) => props.onChangeCover(event.currentTarget)}>Change cover</Button>
          {isPicture && <Button onClick={() => onReposition(true)}>Reposition</Button>}
        </div>
      )}
    </div>
  );
}

function CoverPicture({ cover, position }: { cover: MediaRef; position: CoverPosition }) {
  const { url, status, retry } = useMediaUrl(cover);
  const [failedUrl, setFailedUrl] = useState<string | null>(null);
  if (status === "error" || (url && failedUrl === url)) {
    return (
      <div className="cover-failure" role="status">
        <span>This cover could not be loaded.</span>
        <Button
          onClick={() => {
            setFailedUrl(null);
            retry();
          }}
        >
          Try again
        </Button>
      </div>
    );
  }
  if (!url) return null;
  return (
    <img
      src={url}
      alt=""
      draggable={false}
      style={{ objectPosition: `${position.x}% ${position.y}%` }}
      onError={() => setFailedUrl(url)}
    />
  );
}

function CoverCredit({ cover }: { cover: MediaRef }) {
  const art = findCoverArt(cover);
  const photo = unsplashCredit(cover);
  const link = { target: "_blank", rel: "noopener noreferrer" };
  if (art?.isOriginal) {
    return (
      <a className="cover-credit" href={art.url} {...link} translate="no">
        {[art.title, art.artist, "The Met"].filter(Boolean).join(" · ")}
      </a>
    );
  }
  if (!photo) return null;
  return (
    <p className="cover-credit">
      <span>Photo by</span>{" "}
      <a href={photo.profile} {...link} translate="no">
        {photo.name}
      </a>{" "}
      <span>on</span>{" "}
      <a href={photo.home} {...link} translate="no">
        Unsplash
      </a>
    </p>
  );
}

/** The cover while the person chooses which part of the picture shows. */
function RepositionedCover({ cover, position: stored, onReposition, onSavePosition }: CoverBannerProps) {
  const [position, setPosition] = useState(stored);
  const [isDragging, setDragging] = useState(false);
  const banner = useRef<HTMLDivElement>(null);
  useEffect(() => {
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
    if (event.button !== 0 || isButton || !picture?.naturalWidth) return;
    event.preventDefault();
    const from = { x: event.clientX, y: event.clientY };
    const overflow = coverOverflow(
      { width: picture.naturalWidth, height: picture.naturalHeight },
      target.getBoundingClientRect(),
    );
    const onMove = (move: globalThis.PointerEvent) =>
      setPosition(dragCover(position, move.clientX - from.x, move.clientY - from.y, overflow));
    target.setPointerCapture(event.pointerId);
    setDragging(true);
    target.addEventListener("pointermove", onMove);
    const onEnd = () => {
      target.removeEventListener("pointermove", onMove);
      setDragging(false);
    };
    target.addEventListener("lostpointercapture", onEnd, { once: true });
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const isMeant = event.target === banner.current && isPlainKey(event);
    const next = isMeant && nudgeCover(event.key, position, event.shiftKey);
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
        <Button onClick={() => onReposition(false)}>Cancel</Button>
        <Button
          variant="primary"
          onClick={() => {
            onReposition(false);
            onSavePosition(position);
          }}
        >
          Save position
        </Button>
      </div>
    </div>
  );
}
