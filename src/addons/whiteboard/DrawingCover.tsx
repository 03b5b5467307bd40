import { Pencil } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import type { AddonBlockProps } from "../api/addonApi.ts";
import { previewIn } from "../api/darkPreview.ts";
import type { DrawingData } from "./drawingData.ts";
import { type DrawnPicture, isOutdated } from "./drawnPicture.ts";
import { fetchEditor, fetchedEditor } from "./fetchEditor.ts";
import { usePreviewUrl } from "./usePreviewUrl.ts";

/** Whoever is drawing elsewhere draws the new picture, too: it takes a moment to arrive. */
const patience = 8000;
/** A drawing that comes onto the screen with an old picture was left in haste. */
const firstDelay = 500;

interface DrawingCoverProps extends AddonBlockProps<DrawingData> {
  /** The latest picture that was drawn here: it can be shown before the block has it. */
  drawn?: DrawnPicture;
  onDrawn(picture: DrawnPicture): void;
  takesFocus: boolean;
  /** Given the time of the press. */
  onOpen(at: number): void;
}

/** The picture of a drawing, which opens the editor. */
export function DrawingCover({
  block,
  readOnly,
  theme,
  files,
  onChange,
  drawn,
  onDrawn,
  takesFocus,
  onOpen,
}: DrawingCoverProps) {
  const { data, preview } = block;
  const isAhead = drawn !== undefined && drawn.data === data;
  const kept = usePreviewUrl(preview, files.toDataUrl);
  const isOld =
    !readOnly && !kept.isLoading && (kept.url !== undefined || !preview) && isOutdated(kept.url, data);
  const [editor] = useState(fetchedEditor);
  const isComing = isOld && !isAhead && editor !== undefined;
  const url = isAhead ? drawn.url : kept.url;

  // Undo brings states back whose picture was never kept. Whoever was drawing can see them at once.
  const drawForNow = useEffectEvent(async () => {
    if (!data) return;
    const picture = await editor?.drawPicture(data, block.files ?? {}, files.toDataUrl);
    onDrawn({ data, url: picture?.url });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each state has its own picture
  useEffect(() => {
    if (isComing) drawForNow().catch(() => {});
  }, [isComing, data]);

  const [firstData] = useState(isAhead ? undefined : data);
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
        <img src={previewIn(theme, url)} alt={block.text || "Drawing"} draggable={false} />
      ) : (
        !kept.isLoading &&
        !isComing && (
          <>
            <Pencil size={20} />
            <span>{readOnly ? "Empty drawing" : "Click to start drawing"}</span>
          </>
        )
      )}
    </button>
  );
}
