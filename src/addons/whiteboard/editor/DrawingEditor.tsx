/*
 * Mounts Excalidraw on one drawing and ties it to a `DrawingSession`, which holds the block's data
 * while the component keeps the editor's handle. Changes go from Excalidraw through `noteChange`
 * to the session, which writes them to the block after a delay; each render hands the current
 * props back through `follow`, so edits made elsewhere reach the canvas. To leave, the parent sets
 * `isLeaving`, the session closes, and `onLeft` tells the parent that the editor can go.
 */
import { Excalidraw, MainMenu } from "@excalidraw/excalidraw";
import type { AppState, ExcalidrawImperativeAPI } from "@excalidraw/excalidraw/types";
import { Maximize2, Minimize2 } from "lucide-react";
import {
  type KeyboardEvent as ReactKeyboardEvent,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { keyLetter } from "../../../ui/shortcuts/keyCombos.ts";
import type { AddonBlockProps, AddonContext } from "../../api/addonApi.ts";
import type { DrawingData } from "../drawingData.ts";
import type { DrawnPicture } from "../drawnPicture.ts";
import { isEmbeddable, isOutsideLink } from "./addresses.ts";
import { DrawingSession } from "./DrawingSession.ts";

export { redrawPreview } from "./DrawingSession.ts";
export { drawPicture, renderPreview } from "./renderPreview.ts";

export interface DrawingEditorProps extends AddonBlockProps<DrawingData> {
  context: AddonContext;
  onDrawn(picture: DrawnPicture): void;
  /** The person has gone on: save, draw the picture for the page, and say so. */
  isLeaving: boolean;
  onLeft(): void;
  /** Escape was pressed with nothing in hand. */
  onEscape(): void;
}

/** Whether the editor itself has no use for Escape. */
function isAtRest({ openDialog, openMenu, openPopup, editingTextElement, newElement, activeTool }: AppState) {
  // With another tool active, such as the rectangle, this is false, and `takeEscape` lets the key
  // travel on to Excalidraw.
  return (
    !(openDialog || openMenu || openPopup || editingTextElement || newElement) &&
    activeTool.type === "selection"
  );
}

/** Its key for a link on a shape is the page's key for the search, which gets it when there is no shape to link. */
function leaveSearchToPage(event: ReactKeyboardEvent, { selectedElementIds, editingTextElement }: AppState) {
  const isKey = (event.ctrlKey || event.metaKey) && keyLetter(event.nativeEvent) === "k";
  if (!isKey || editingTextElement || Object.keys(selectedElementIds).length > 0) return;
  event.preventDefault();
  event.stopPropagation();
  // The copy starts at the body, above the drawing, so it reaches the page's listeners without
  // coming through this handler again. The native event serves as the init object: its key,
  // modifiers and `bubbles` are read from it.
  document.body.dispatchEvent(new KeyboardEvent("keydown", event.nativeEvent));
}

/** The published whiteboard editor on one drawing. */
export function DrawingEditor(props: DrawingEditorProps) {
  const { block, readOnly, theme, onChange, files, expanded, setExpanded, openExternal } = props;
  const { context, isLeaving, onDrawn, onLeft, onEscape } = props;
  // Made once per mount. Later props reach the session only through `follow`, while `storage` and
  // `onDrawn` stay those of the first render.
  const [session] = useState(
    () => new DrawingSession({ block, readOnly, onChange, files }, context.storage, onDrawn),
  );
  const [editor, setEditor] = useState<ExcalidrawImperativeAPI | null>(null);

  useEffect(() => {
    if (editor) session.attach(editor);
  }, [session, editor]);
  // Without a dependency list this runs after every render. That is cheap, since `follow` compares
  // by identity and passes over data that the session itself wrote.
  useEffect(() => session.follow({ block, readOnly, onChange, files }));

  useLayoutEffect(() => {
    // Before the workspace writes its last words.
    window.addEventListener("pagehide", session.leave, true);
    document.addEventListener("visibilitychange", session.leave, true);
    return () => {
      window.removeEventListener("pagehide", session.leave, true);
      document.removeEventListener("visibilitychange", session.leave, true);
      // Unmounting without `isLeaving` still saves here. After a finished close, a second one
      // finds nothing waiting and no old picture, so it does no harm.
      void session.close();
    };
  }, [session]);

  // The button that makes the drawing larger or smaller ends with the press.
  const area = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: after each change of the size
  useEffect(() => {
    if (editor)
      area.current?.querySelector<HTMLElement>(".excalidraw-container")?.focus({ preventScroll: true });
  }, [editor, expanded]);

  const tellLeft = useEffectEvent(onLeft);
  useEffect(() => {
    if (!isLeaving) return;
    // Drawing the picture takes time. Somebody who comes back meanwhile turns `isLeaving` off, the
    // cleanup clears this flag, and the late result no longer takes the editor away.
    let isCurrent = true;
    void session.close().then(() => {
      if (isCurrent) tellLeft();
    });
    return () => {
      isCurrent = false;
    };
  }, [session, isLeaving]);

  const takeEscape = useEffectEvent((event: KeyboardEvent) => {
    // Listening on the window in the capture phase sees the key before Excalidraw does. On a page
    // with several drawings, only the live one that holds the focus answers, unless this one is
    // expanded.
    const isHere = expanded || (event.target instanceof Element && event.target.closest(".nrv-drawing.live"));
    if (event.key !== "Escape" || !isHere || (editor && !isAtRest(editor.getAppState()))) return;
    event.stopPropagation();
    // Leaving takes two presses when a shape is selected: the first clears the selection, the
    // second finds none and reaches `onEscape`.
    if (editor && Object.keys(editor.getAppState().selectedElementIds).length > 0) {
      editor.updateScene({ appState: { selectedElementIds: {}, selectedGroupIds: {} } });
      return;
    }
    onEscape();
  });
  useEffect(() => {
    window.addEventListener("keydown", takeEscape, true);
    return () => window.removeEventListener("keydown", takeEscape, true);
  }, []);

  return (
    <div
      ref={area}
      className="nrv-drawing-area"
      onKeyDownCapture={(event) => {
        // In full screen the key stays with the editor, even with nothing selected.
        if (editor && !expanded) leaveSearchToPage(event, editor.getAppState());
      }}
    >
      <Excalidraw
        excalidrawAPI={setEditor}
        initialData={session.firstScene}
        theme={theme}
        langCode={document.documentElement.lang === "ar" ? "ar-SA" : "en"}
        viewModeEnabled={readOnly}
        autoFocus
        handleKeyboardGlobally={false}
        aiEnabled={false}
        validateEmbeddable={isEmbeddable}
        onLinkOpen={({ link }, event) => {
          // Other links, such as those to an element of the drawing, are left to Excalidraw.
          if (!link || !isOutsideLink(link)) return;
          event.preventDefault();
          openExternal(link);
        }}
        onChange={(elements, appState, pictures) => session.noteChange(elements, appState, pictures)}
        renderTopRightUI={() => (
          <button
            type="button"
            className="nrv-drawing-button"
            title={expanded ? "Back to the page (Esc)" : "Open full screen"}
            aria-label={expanded ? "Back to the page (Esc)" : "Open full screen"}
            onClick={() => setExpanded(!expanded)}
          >
            {expanded ? <Minimize2 size={16} /> : <Maximize2 size={16} />}
          </button>
        )}
      >
        <DrawingMenu />
      </Excalidraw>
    </div>
  );
}

const {
  LoadScene,
  SaveToActiveFile,
  Export,
  SaveAsImage,
  SearchMenu,
  Help,
  ClearCanvas,
  ChangeCanvasBackground,
} = MainMenu.DefaultItems;

/** The editor's own menu without the pages of its maker. */
function DrawingMenu() {
  return (
    <MainMenu>
      <LoadScene />
      <SaveToActiveFile />
      <Export />
      <SaveAsImage />
      <SearchMenu />
      <Help />
      <ClearCanvas />
      <MainMenu.Separator />
      <ChangeCanvasBackground />
    </MainMenu>
  );
}
