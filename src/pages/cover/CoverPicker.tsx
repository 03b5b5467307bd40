/*
 * Lets a person choose a cover from gradients, artwork, a photo search or their device.
 * CoverPicker holds no state: the tab, the error and the upload state come in as props, and each
 * press goes out through a callback. A chosen cover leaves through onChoose as a finished
 * reference, whereas the upload button only asks for an upload and its result does not pass
 * through here.
 */
import { Upload } from "lucide-react";
import type { RefObject } from "react";
import { coverArtList, hasOriginalArt } from "../../model/media/coverArt.ts";
import { coverArtRef, coverArtUrl } from "../../model/media/mediaRefs.ts";
import type { MediaRef } from "../../model/records.ts";
import { Button } from "../../ui/Button.tsx";
import { FloatingMenu } from "../../ui/menu/FloatingMenu.tsx";
import { moveBetweenTabs } from "../../ui/menu/tabKeys.ts";
import { coverGradients } from "./coverValues.ts";
import { UnsplashPhotoSearch } from "./UnsplashPhotoSearch.tsx";
import "./coverPicker.css";

export type CoverTab = "gallery" | "photos" | "upload";

/**
 * The order here is the order on screen, and the label also names the panel of the chosen tab.
 */
const tabs: readonly [CoverTab, string][] = [
  ["gallery", "Gallery"],
  ["photos", "Photos"],
  ["upload", "Upload"],
];

interface CoverPickerProps {
  /** What the picker hangs from. */
  anchorRef: RefObject<HTMLElement | null>;
  onClose(): void;
  cover?: MediaRef;
  tab: CoverTab;
  onTab(tab: CoverTab): void;
  /**
   * An empty string means there is no error, and the alert is then not drawn.
   */
  error: string;
  /**
   * Disables the upload button and changes its text; the tabs and the other covers can still be
   * used meanwhile.
   */
  isUploading: boolean;
  /**
   * Undefined comes from Remove and means no cover at all.
   */
  onChoose(cover: MediaRef | undefined): void;
  onUpload(): void;
}

/**
 * Only the chosen tab has tabIndex 0 and the others have -1, so the Tab key stops once at the row
 * of tabs and moveBetweenTabs deals with the keys inside it. One panel is mounted at a time, so
 * leaving the photos tab drops its search and results.
 */
export function CoverPicker(props: CoverPickerProps) {
  const { anchorRef, cover, tab, onTab, error, isUploading, onChoose, onUpload, onClose } = props;
  return (
    <FloatingMenu
      anchorRef={anchorRef}
      className="cover-picker"
      label="Page cover"
      role="dialog"
      onClose={onClose}
    >
      <div className="cover-tabs">
        <div role="tablist" aria-label="Page cover" onKeyDown={moveBetweenTabs}>
          {tabs.map(([value, label]) => (
            <button
              key={value}
              type="button"
              role="tab"
              aria-selected={tab === value}
              tabIndex={tab === value ? 0 : -1}
              onClick={() => onTab(value)}
            >
              {label}
            </button>
          ))}
        </div>
        {cover && (
          <Button variant="quiet" onClick={() => onChoose(undefined)}>
            Remove
          </Button>
        )}
      </div>
      {error && (
        <p className="cover-error" role="alert">
          {error}
        </p>
      )}
      <div role="tabpanel" aria-label={tabs.find(([value]) => value === tab)?.[1]} className="cover-panel">
        {tab === "gallery" && <CoverGallery cover={cover} onChoose={onChoose} />}
        {tab === "photos" && <UnsplashPhotoSearch selected={cover} onPick={onChoose} />}
        {tab === "upload" && (
          <div className="cover-upload">
            <Button icon={Upload} disabled={isUploading} onClick={onUpload}>
              {isUploading ? "Uploading…" : "Upload from device"}
            </Button>
            <p>PNG, JPEG, WebP, or GIF · up to 15 MB</p>
          </div>
        )}
      </div>
    </FloatingMenu>
  );
}

/**
 * Marks the present cover by comparing strings. A gradient is stored as its own CSS text, so the
 * same value serves as key, background and cover.
 */
function CoverGallery({ cover, onChoose }: Pick<CoverPickerProps, "cover" | "onChoose">) {
  return (
    <>
      <div className="cover-grid cover-gradients">
        {coverGradients.map((gradient) => (
          <button
            key={gradient}
            type="button"
            aria-label="Use gradient cover"
            aria-pressed={cover === gradient}
            style={{ background: gradient }}
            onClick={() => onChoose(gradient)}
          />
        ))}
      </div>
      <p className="cover-source">
        {hasOriginalArt ? "From The Metropolitan Museum of Art, in the public domain" : "Pictures by Ruvel"}
      </p>
      <div className="cover-grid">
        {coverArtList.map((art) => {
          // This reference is what gets stored as the cover, so it is also what the present cover
          // is compared with; the image address is derived from it.
          const ref = coverArtRef(art.id);
          // Missing parts are dropped together with their separators: with a date of 1890 and no
          // artist the tooltip reads "Title · 1890", and with neither it is the title alone.
          const maker = art.isOriginal ? [art.artist, art.date].filter(Boolean).join(", ") : "";
          return (
            <button
              key={art.id}
              type="button"
              title={[art.title, maker].filter(Boolean).join(" · ")}
              aria-label={`Use artwork cover: ${art.title}`}
              aria-pressed={cover === ref}
              onClick={() => onChoose(ref)}
            >
              <img src={coverArtUrl(ref, true)} alt="" loading="lazy" draggable={false} />
            </button>
          );
        })}
      </div>
    </>
  );
}
