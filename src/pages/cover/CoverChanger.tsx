/*
 * Joins the cover picker to the ways a picture can be uploaded and reports the outcome as one
 * patch of cover and position. Both the desktop dialog and the browser's file input end in upload,
 * which owns the busy state and the error text. The file input is drawn outside the picker, so it
 * exists whether or not the picker is open.
 */
import { type RefObject, useEffect, useRef, useState } from "react";
import type { MediaRef } from "../../model/records.ts";
import { desktop } from "../../platform/shell.ts";
import { useFileStore } from "../../store/files/fileStoreContext.ts";
import { CoverPicker, type CoverTab } from "./CoverPicker.tsx";
import { choosePicture, storeFile } from "./coverUploads.ts";
import { type CoverPosition, centredCover } from "./coverValues.ts";

const pictureFileEndings = ".png,.jpg,.jpeg,.webp,.gif";

/** People go on where they chose last, also on another page. */
let latestTab: CoverTab = "gallery";

interface CoverChangerProps {
  cover?: MediaRef;
  /** What the picker hangs from. */
  anchorRef: RefObject<HTMLElement | null>;
  /** An upload goes on while it is closed. */
  isOpen: boolean;
  onClose(): void;
  onChange(patch: { cover?: MediaRef; coverPosition?: CoverPosition }): void;
}

/** Gives one page or row another cover. */
export function CoverChanger({ cover, anchorRef, isOpen, onClose, onChange }: CoverChangerProps) {
  const files = useFileStore();
  // Read at mount only; a changer that is already mounted keeps its own tab when another one
  // changes latestTab.
  const [tab, setTab] = useState(latestTab);
  const [isUploading, setUploading] = useState(false);
  const [error, setError] = useState("");
  const input = useRef<HTMLInputElement>(null);
  // Tells an upload that ends late whether the component is still mounted. It is set within the
  // effect, so it also becomes true again when effects are run a second time.
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  const close = () => {
    setError("");
    onClose();
  };
  // Takes a promise that has already started. Its rejection is caught here, so callers need no
  // handling of their own.
  const upload = async (start: Promise<MediaRef | undefined>) => {
    setUploading(true);
    setError("");
    try {
      const picture = await start;
      // No picture means the person cancelled: the picker stays open without an error, and the
      // finally block still ends the busy state.
      if (!isShown.current || !picture) return;
      close();
      onChange({ cover: picture, coverPosition: centredCover });
    } catch (failure) {
      setError((failure instanceof Error && failure.message) || "Could not upload that image.");
    } finally {
      setUploading(false);
    }
  };
  return (
    <>
      {isOpen && (
        <CoverPicker
          anchorRef={anchorRef}
          onClose={onClose}
          cover={cover}
          tab={tab}
          onTab={(next) => {
            latestTab = next;
            setTab(next);
          }}
          error={error}
          isUploading={isUploading}
          onChoose={(next) => {
            close();
            // An undefined cover removes the present one. The position is cleared too, since it
            // belonged to the former picture.
            onChange({ cover: next, coverPosition: undefined });
          }}
          onUpload={() => {
            setError("");
            if (desktop()?.chooseImage) void upload(choosePicture(files));
            else input.current?.click();
          }}
        />
      )}
      <input
        ref={input}
        type="file"
        hidden
        accept={pictureFileEndings}
        onChange={(event) => {
          const file = event.target.files?.[0];
          if (file) void upload(storeFile(file, files));
          // The same file can be chosen again.
          event.target.value = "";
        }}
      />
    </>
  );
}
