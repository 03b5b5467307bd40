import { ImagePlus } from "lucide-react";
import { type DragEvent, useRef, useState } from "react";
import { pictureDescription } from "../../../model/media/pictureDescription.ts";
import type { ImageBlock as ImageRecord } from "../../../model/records.ts";
import { desktop } from "../../../platform/shell.ts";
import type { BlockKindProps } from "../../../seams/blockProps.ts";
import { useFileStore, useMediaUrl } from "../../../store/files/fileStoreContext.ts";
import { Button } from "../../../ui/Button.tsx";
import { lazyPart } from "../../../ui/lazyPart.tsx";
import { Spinner } from "../../../ui/Spinner.tsx";
import { BlockPrompt } from "../BlockPrompt.tsx";
import { CaptionField } from "../CaptionField.tsx";
import { ErrorLine } from "../ErrorLine.tsx";
import { FileInput } from "../FileInput.tsx";
import { failureText } from "../failureText.ts";
import { useErrorLine } from "../useErrorLine.ts";
import { ImageTools, pictureWidth } from "./ImageTools.tsx";
import {
  choosePictureOnDesktop,
  type PickedPicture,
  pictureEndings,
  takePictureFile,
  withPicture,
} from "./pictureFiles.ts";
import "./imageBlock.css";

const PictureViewer = lazyPart(() => import("./PictureViewer.tsx").then((file) => file.PictureViewer));

function Picture({ block, url, onBroken }: { block: ImageRecord; url: string; onBroken(): void }) {
  const [isOpen, setOpen] = useState(false);
  const alt = pictureDescription(block) || block.caption || block.fileName;
  return (
    <>
      <button
        type="button"
        className="image-picture"
        data-navigates
        data-tip="View full screen"
        onClick={() => setOpen(true)}
      >
        <img
          src={url}
          alt={alt}
          translate="no"
          referrerPolicy="no-referrer"
          draggable={false}
          onError={onBroken}
        />
      </button>
      {isOpen && <PictureViewer url={url} alt={alt} onClose={() => setOpen(false)} />}
    </>
  );
}

export function ImageBlock({ block, onUpdate }: BlockKindProps<ImageRecord>) {
  const files = useFileStore();
  const media = useMediaUrl(block.dataUrl);
  const [brokenUrl, setBrokenUrl] = useState<string>();
  const [error, showError] = useErrorLine();
  const [isUploading, setUploading] = useState(false);
  const [isTarget, setTarget] = useState(false);
  const chooser = useRef<HTMLInputElement>(null);
  const change = (fields: Partial<ImageRecord>) => onUpdate((image) => ({ ...image, ...fields }));

  /** The picture goes into the record as it is by then, also when the page was left meanwhile. */
  async function take(picking: Promise<PickedPicture | null>): Promise<void> {
    showError("");
    try {
      const picture = await picking;
      if (picture) onUpdate((image) => withPicture(image, picture), "earlier");
    } catch (failure) {
      showError(failureText(failure, "Ruvel could not read that image."));
    }
    setUploading(false);
  }
  function takeFile(file: File): void {
    setUploading(files !== null);
    void take(takePictureFile(file, files));
  }
  function choose(): void {
    const shell = desktop();
    if (shell?.chooseImage)
      void take(
        choosePictureOnDesktop(
          () => shell.chooseImage?.() ?? Promise.reject(),
          files,
          () => setUploading(true),
        ),
      );
    else chooser.current?.click();
  }

  /** Blocks are dragged over pictures too; only files are meant for them. */
  const fileDrag = (handle: (event: DragEvent) => void) => (event: DragEvent) => {
    if (!event.dataTransfer.types.includes("Files")) return;
    event.preventDefault();
    event.stopPropagation();
    handle(event);
  };
  const dropTarget = {
    onDragEnter: fileDrag(() => setTarget(true)),
    onDragOver: fileDrag(() => setTarget(true)),
    onDragLeave: fileDrag((event) => {
      if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setTarget(false);
    }),
    onDrop: fileDrag((event) => {
      setTarget(false);
      const file = event.dataTransfer.files[0];
      if (file) takeFile(file);
    }),
  };
  const fileInput = <FileInput ref={chooser} accept={pictureEndings} onFile={takeFile} />;

  if (!block.dataUrl) {
    return (
      <section aria-label="Image" {...dropTarget}>
        <BlockPrompt
          icon={ImagePlus}
          title={isUploading ? "Uploading…" : isTarget ? "Drop the image here" : "Add an image"}
          hint="Drag and drop or choose a file · PNG, JPEG, WebP, GIF · up to 15 MB"
          error={error}
          isTarget={isTarget}
        >
          <Button busy={isUploading} onClick={choose}>
            Choose image
          </Button>
          {fileInput}
        </BlockPrompt>
      </section>
    );
  }

  const isBroken = media.status === "error" || (media.url !== undefined && media.url === brokenUrl);
  const url = isBroken ? undefined : media.url;
  const overlay = isUploading ? "Uploading…" : isTarget ? "Drop to replace" : "";
  return (
    <figure className="image-block" {...dropTarget}>
      <div
        className={`image-box align-${block.alignment}`}
        style={{ inlineSize: `${pictureWidth(block.width)}%` }}
      >
        <div className="image-frame">
          {url && <Picture block={block} url={url} onBroken={() => setBrokenUrl(url)} />}
          {!url && (
            <div className="image-missing">
              {isBroken ? (
                <>
                  <span>This picture could not be loaded.</span>
                  <Button
                    onClick={() => {
                      setBrokenUrl(undefined);
                      media.retry();
                    }}
                  >
                    Try again
                  </Button>
                </>
              ) : (
                <>
                  <Spinner />
                  <span>Loading picture…</span>
                </>
              )}
            </div>
          )}
          {overlay && <div className="image-overlay">{overlay}</div>}
        </div>
        <CaptionField
          placeholder="Add a caption…"
          value={block.caption}
          onChange={(caption) => change({ caption })}
          onBlur={() => {
            if (block.caption && !block.alt) change({ alt: block.caption });
          }}
        />
      </div>
      <ImageTools block={block} url={url} isUploading={isUploading} onReplace={choose} onChange={change} />
      <ErrorLine message={error} />
      {fileInput}
    </figure>
  );
}
