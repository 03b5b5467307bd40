import { Maximize2 } from "lucide-react";
import { type CSSProperties, type MouseEvent, useEffect, useEffectEvent, useRef, useState } from "react";
import type { AddonBlockProps, AddonContext } from "../api/addonApi.ts";
import { ResizeStrip } from "../api/ResizeStrip.tsx";
import { DrawingCover } from "./DrawingCover.tsx";
import type { DrawingData } from "./drawingData.ts";
import type { DrawnPicture } from "./drawnPicture.ts";
import type { DrawingEditorProps } from "./editor/DrawingEditor.tsx";
import { useEditor } from "./fetchEditor.ts";

const usualHeight = 480;

interface DrawingBlockProps extends AddonBlockProps<DrawingData> {
  context: AddonContext;
}

/** A drawing on a page: its picture, and the editor in its place while somebody draws. */
export function DrawingBlock(props: DrawingBlockProps) {
  const { block, readOnly, onChange, expanded, setExpanded } = props;
  const frame = useRef<HTMLDivElement>(null);
  const openedAt = useRef(0);
  const firstPress = useRef({ x: 0, y: 0 });
  const [isLive, setLive] = useState(false);
  /** Whoever left with the keyboard goes on from the picture. */
  const [isLeftByKey, setLeftByKey] = useState(false);
  const [draggedHeight, setDraggedHeight] = useState<number>();
  const [isUnreachable, setUnreachable] = useState(false);
  const [drawn, setDrawn] = useState<DrawnPicture>();
  const isWanted = isLive || expanded;
  // The editor stays until the picture that takes its place is drawn.
  const [isShown, setShown] = useState(isWanted);
  if (isWanted && !isShown) setShown(true);

  const leaveByPress = useEffectEvent(({ target }: PointerEvent) => {
    if (!(target instanceof Element) || frame.current?.contains(target)) return;
    // Menus and pop-ups of the editor lie outside of the frame.
    const isOwn = target.closest(".excalidraw") && !target.closest(".nrv-drawing");
    if (!isOwn) setLive(false);
  });
  useEffect(() => {
    if (!isLive || expanded) return;
    document.addEventListener("pointerdown", leaveByPress, true);
    return () => document.removeEventListener("pointerdown", leaveByPress, true);
  }, [isLive, expanded]);

  /** The first press has put the editor in place of the picture, where the second one arrives. */
  const isSecondPress = ({ timeStamp, clientX, clientY }: MouseEvent) =>
    timeStamp - openedAt.current < 600 &&
    Math.hypot(clientX - firstPress.current.x, clientY - firstPress.current.y) < 8;
  const keepFromEditor = (event: MouseEvent) => {
    if (isSecondPress(event)) event.stopPropagation();
  };

  const height = draggedHeight ?? block.height ?? usualHeight;
  return (
    <div
      ref={frame}
      // On locked pages it may be opened: the editor is for looking only there.
      data-navigates=""
      className={`nrv-drawing${isWanted ? " live" : ""}${expanded ? " expanded" : ""}`}
      style={
        expanded ? undefined : ({ blockSize: height, "--drawing-height": `${height}px` } as CSSProperties)
      }
      onClickCapture={(event) => {
        if (event.detail === 2 && isSecondPress(event)) setExpanded(true);
        else firstPress.current = { x: event.clientX, y: event.clientY };
      }}
      // It would select what lies there, or begin a text.
      onPointerDownCapture={keepFromEditor}
      onDoubleClickCapture={keepFromEditor}
    >
      {isShown ? (
        <LiveDrawing
          {...props}
          onFailure={() => {
            setUnreachable(true);
            setLive(false);
            setExpanded(false);
            setShown(false);
          }}
          onDrawn={setDrawn}
          isLeaving={!isWanted}
          onLeft={() => setShown(false)}
          onEscape={() => {
            setLeftByKey(true);
            if (expanded) setExpanded(false);
            else setLive(false);
          }}
        />
      ) : (
        <DrawingCover
          {...props}
          drawn={drawn}
          onDrawn={setDrawn}
          takesFocus={isLeftByKey}
          onOpen={(at) => {
            setLeftByKey(false);
            setUnreachable(false);
            openedAt.current = at;
            setLive(true);
          }}
        />
      )}
      {isUnreachable && !isWanted && (
        <p className="nrv-drawing-failure" role="alert">
          The drawing board could not be fetched. Check your connection.
        </p>
      )}
      {!isWanted && (
        <button
          type="button"
          className="nrv-drawing-button nrv-drawing-expand"
          title="Open full screen"
          aria-label="Open full screen"
          onClick={() => setExpanded(true)}
        >
          <Maximize2 size={16} />
        </button>
      )}
      {!expanded && !readOnly && (
        <ResizeStrip
          height={height}
          onDrag={setDraggedHeight}
          onResize={(next) => onChange({ height: next })}
        />
      )}
    </div>
  );
}

function LiveDrawing({ onFailure, ...props }: DrawingEditorProps & { onFailure(): void }) {
  const editor = useEditor(onFailure);
  return editor ? <editor.DrawingEditor {...props} /> : <OpeningDrawing {...props} />;
}

/** Shown while the editor is on its way. Nobody has to wait for it to go back. */
function OpeningDrawing({ context, expanded, isLeaving, onLeft, onEscape }: DrawingEditorProps) {
  const takeEscape = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== "Escape" || !expanded) return;
    event.stopPropagation();
    onEscape();
  });
  useEffect(() => {
    window.addEventListener("keydown", takeEscape, true);
    return () => window.removeEventListener("keydown", takeEscape, true);
  }, []);
  const leave = useEffectEvent(onLeft);
  useEffect(() => {
    if (isLeaving) leave();
  }, [isLeaving]);
  return <p className="nrv-drawing-opening">{`Opening ${context.manifest.name}…`}</p>;
}
