/*
 * Draws the cover of a page: a picture is loaded through useMediaUrl and shown as an image,
 * anything else becomes a CSS background. CoverBanner adds the credit and, unless the page is
 * read-only, the buttons, whose presses it passes to its parent. CoverPicture stands alone, so
 * that it can also be drawn without the banner, and it handles a failed load by itself.
 */
import { useState } from "react";
import { findCoverArt } from "../../model/media/coverArt.ts";
import { coverBackground } from "../../model/media/coverBackground.ts";
import { isPictureRef } from "../../model/media/mediaRefs.ts";
import type { MediaRef } from "../../model/records.ts";
import { useMediaUrl } from "../../store/files/fileStoreContext.ts";
import { Button } from "../../ui/Button.tsx";
import { type CoverPosition, centredCover, unsplashCredit } from "./coverValues.ts";
import "./coverBanner.css";

interface CoverBannerProps {
  cover: MediaRef;
  position?: CoverPosition;
  readOnly: boolean;
  onReposition(): void;
  /**
   * Receives the pressed button, so that something can be hung from it.
   */
  onChangeCover(anchor: HTMLElement): void;
}

/** The wide picture or colour at the head of a page. */
export function CoverBanner(props: CoverBannerProps) {
  const { cover, position, readOnly, onReposition } = props;
  // Decides three things together: the image, the background style and whether Reposition is
  // offered.
  const isPicture = isPictureRef(cover);
  return (
    <div
      className="page-cover"
      data-live="cover"
      // A tap brings its buttons.
      tabIndex={-1}
      style={isPicture ? undefined : { background: coverBackground(cover) }}
    >
      {isPicture && <CoverPicture cover={cover} position={position} />}
      <CoverCredit cover={cover} />
      {!readOnly && (
        <div className="cover-buttons">
          <Button onClick={(event) => props.onChangeCover(event.currentTarget)}>Change cover</Button>
          {isPicture && <Button onClick={onReposition}>Reposition</Button>}
        </div>
      )}
    </div>
  );
}

interface CoverPictureProps {
  cover: MediaRef;
  position?: CoverPosition;
}

export function CoverPicture({ cover, position = centredCover }: CoverPictureProps) {
  const { url, status, retry } = useMediaUrl(cover);
  const [failedUrl, setFailedUrl] = useState<string | null>(null);
  // Two failures meet here: the url could not be had, or the image element could not show it. The
  // failed url is kept rather than a flag, so a different url gets its own attempt without a
  // reset.
  if (status === "error" || (url && failedUrl === url)) {
    return (
      <div className="cover-failure" role="status">
        <span>This cover could not be loaded.</span>
        <Button
          onClick={() => {
            // If retry leads to the same url, the comparison above would otherwise keep the
            // failure on screen.
            setFailedUrl(null);
            retry();
          }}
        >
          Try again
        </Button>
      </div>
    );
  }
  // There is neither a url nor an error yet.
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
  // Art that is not an original gets no museum credit and goes on to the check for a photo.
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
