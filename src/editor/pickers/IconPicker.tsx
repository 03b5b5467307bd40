/*
 * Lets someone choose an icon as an emoji or as an uploaded picture, and hands either one as a
 * string to the same onPick. Only the open tab is mounted, so switching drops the filter text or
 * error message of the other. An upload is checked for its type, turned into a WebP data URL and
 * then offered to the file store.
 */
import { Upload } from "lucide-react";
import { useRef, useState } from "react";
import { useFileStore } from "../../store/files/fileStoreContext.ts";
import { Button } from "../../ui/Button.tsx";
import { ErrorLine } from "../kinds/ErrorLine.tsx";
import { FileInput } from "../kinds/FileInput.tsx";
import { failureText } from "../kinds/failureText.ts";
import { EmojiTab } from "./EmojiTab.tsx";
import { iconUploadTypes, readImageAsWebp } from "./iconPicture.ts";
import "./iconPicker.css";

export interface IconPickerProps {
  /** Receives an emoji, or an uploaded picture as a file reference or data URL. */
  onPick(icon: string): void;
  /** Offers to take the icon away. */
  onRemove?(): void;
  /**
   * Leaves out the Upload button, which is the only way to the upload tab, so just emoji can be
   * picked.
   */
  emojiOnly?: boolean;
}

function UploadTab({ onPick }: Pick<IconPickerProps, "onPick">) {
  const files = useFileStore();
  const [error, setError] = useState("");
  const [isUploading, setUploading] = useState(false);
  const chooser = useRef<HTMLInputElement>(null);

  async function take(file: File): Promise<void> {
    // The accept list of a file input is only a hint to the browser's dialog, so the type is
    // checked again here.
    if (!iconUploadTypes.includes(file.type)) {
      setError("Choose a PNG, JPEG, WebP, GIF, or SVG image.");
      return;
    }
    setError("");
    setUploading(true);
    try {
      const dataUrl = await readImageAsWebp(file);
      // Without a file store, or when it answers with null or undefined, the data URL itself
      // becomes the icon. An error thrown by onPick ends in the catch below too.
      onPick((await files?.uploadDataUrl(dataUrl)) ?? dataUrl);
    } catch (failure) {
      setError(failureText(failure, "Could not upload that image."));
    }
    // Reached after a failure as well, since the catch does not throw again; the button would
    // otherwise stay busy.
    setUploading(false);
  }

  return (
    <div className="icon-upload">
      <Button icon={Upload} busy={isUploading} onClick={() => chooser.current?.click()}>
        {isUploading ? "Uploading…" : "Upload an image"}
      </Button>
      <p>Square images work best · PNG, JPEG, WebP, GIF, SVG</p>
      <ErrorLine message={error} />
      <FileInput ref={chooser} accept={iconUploadTypes.join(",")} onFile={(file) => void take(file)} />
    </div>
  );
}

/** Chooses the icon of a page or row, or an emoji for a text. Its caller opens and places it. */
export function IconPicker({ onPick, onRemove, emojiOnly = false }: IconPickerProps) {
  const [isUpload, setUpload] = useState(false);
  // Clicks end at this element, so React handlers around the picker do not take them for their
  // own.
  return (
    <div className="icon-picker" role="presentation" onClick={(event) => event.stopPropagation()}>
      <div className="icon-picker-tabs">
        <button type="button" aria-pressed={!isUpload} onClick={() => setUpload(false)}>
          Emoji
        </button>
        {!emojiOnly && (
          <button type="button" aria-pressed={isUpload} onClick={() => setUpload(true)}>
            Upload
          </button>
        )}
        {onRemove && (
          <button type="button" className="icon-picker-remove" onClick={onRemove}>
            Remove
          </button>
        )}
      </div>
      {isUpload ? <UploadTab onPick={onPick} /> : <EmojiTab onPick={onPick} />}
    </div>
  );
}
