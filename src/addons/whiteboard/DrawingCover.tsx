import { Pencil } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import type { AddonBlockProps } from "../api/addonApi.ts";
import type { DrawingData } from "./drawingData.ts";
import { type DrawnPicture, isOutdated } from "./drawnPicture.ts";
import { fetchEditor } from "./fetchEditor.ts";
import { usePreviewUrl } from "./usePreviewUrl.ts";

/** Whoever is drawing elsewhere draws the new picture, too: it takes a moment to arrive. */
const patience = 8000;
/** A drawing that comes onto the screen with an old picture was left in haste. */
const firstDelay = 500;

interface DrawingCoverProps extends AddonBlockProps<DrawingData> {
  /** The latest picture from the editor: it is here before the block has it. */
  drawn?: DrawnPicture;
  takesFocus: boolean;
  /** Given the time of the press. */
  onOpen(at: number): void;
}

/** The picture of a drawing, which opens the editor. */
export function DrawingCover({
  block,
  readOnly,
  files,
  onChange,
  drawn,
  takesFocus,
  onOpen,
}: DrawingCoverProps) {
  const { data, preview } = block;
  const isAhead = drawn !== undefined && drawn.data === data;
  const kept = usePreviewUrl(preview, files.toDataUrl);
  const { url, isLoading } = isAhead ? { url: drawn.url, isLoading: false } : kept;
  const isOld = !readOnly && !isLoading && (url !== undefined || !preview) && isOutdated(url, data);

  const [firstData] = useState(data);
  const delay = data === firstData ? firstDelay : patience;

  const redraw = useEffectEvent(async () => {
    const { redrawPreview } = await fetchEditor();
    await redrawPreview({ block, files, onChange });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: with each change the wait begins anew
  useEffect(() => {
    if (!isOld) return;
    // Without a connection there is no editor: the old picture stays until the next time.
    const timer = setTimeout(() => redraw().catch(() => {}), delay);
    return () => clearTimeout(timer);
  }, [isOld, data, delay]);

  const prefetch = () => void fetchEditor().catch(() => {});
  return (
    <button
      type="button"
      className="nrv-drawing-cover"
      autoFocus={takesFocus}
      title={readOnly ? "View drawing" : "Click to draw · double-click for full screen"}
      onPointerEnter={prefetch}
      onFocus={prefetch}
      onClick={({ timeStamp }) => onOpen(timeStamp)}
    >
      {url ? (
        <img src={url} alt={block.text || "Drawing"} draggable={false} />
      ) : (
        !isLoading && (
          <>
            <Pencil size={20} />
            <span>{readOnly ? "Empty drawing" : "Click to start drawing"}</span>
          </>
        )
      )}
    </button>
  );
}
