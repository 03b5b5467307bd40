import {
  AlignHorizontalJustifyCenter,
  AlignHorizontalJustifyEnd,
  AlignHorizontalJustifyStart,
  Download,
  RefreshCw,
} from "lucide-react";
import { openLink } from "../../../api/links.ts";
import type { ImageBlock } from "../../../model/records.ts";
import { downloadBlob } from "../../../store/files/downloadBlob.ts";
import { Button } from "../../../ui/Button.tsx";
import { IconButton } from "../../../ui/IconButton.tsx";

const alignments = [
  ["left", "Align left", AlignHorizontalJustifyStart],
  ["center", "Align center", AlignHorizontalJustifyCenter],
  ["right", "Align right", AlignHorizontalJustifyEnd],
] as const;

const widthStep = 5;

/** A width that a picture can have, in percent. */
export function pictureWidth(width: number): number {
  return Math.min(100, Math.max(25, width || 100));
}

/**
 * Saves a picture. A link to another site would open there in place of the interface, so the picture
 * is fetched first, and opened outside when its site forbids that.
 */
async function downloadPicture(url: string, fileName: string): Promise<void> {
  const answer = await fetch(url, { referrerPolicy: "no-referrer" }).catch(() => null);
  if (answer?.ok) await downloadBlob(await answer.blob(), fileName);
  else await openLink(url);
}

interface ImageToolsProps {
  block: ImageBlock;
  /** Where the picture can be seen now; without it there is nothing to download. */
  url?: string;
  isUploading: boolean;
  onReplace(): void;
  onChange(fields: Partial<ImageBlock>): void;
}

export function ImageTools({ block, url, isUploading, onReplace, onChange }: ImageToolsProps) {
  const width = pictureWidth(block.width);
  return (
    <div className="kind-tools" role="toolbar" aria-label="Image">
      <Button
        variant="quiet"
        icon={RefreshCw}
        data-tip="Replace image"
        disabled={isUploading}
        onClick={onReplace}
      >
        Replace
      </Button>
      {url && (
        <IconButton
          icon={Download}
          label="Download image"
          data-navigates
          onClick={() => void downloadPicture(url, block.fileName || block.alt || "image")}
        />
      )}
      {/* Left is left in every language. */}
      <span className="image-alignments" dir="ltr">
        {alignments.map(([alignment, label, icon]) => (
          <IconButton
            key={alignment}
            icon={icon}
            label={label}
            aria-pressed={block.alignment === alignment}
            onClick={() => onChange({ alignment })}
          />
        ))}
      </span>
      <label className="image-size" data-tip={`Width ${width}%`}>
        <span className="only-read-aloud">Size</span>
        <input
          type="range"
          min={25}
          max={100}
          step={widthStep}
          value={width}
          onChange={(event) => onChange({ width: Number(event.target.value) })}
        />
        <span translate="no">{`${width}%`}</span>
      </label>
    </div>
  );
}
