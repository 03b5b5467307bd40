import { CaptureUpdateAction, reconcileElements, restoreElements } from "@excalidraw/excalidraw";
import type {
  AppState,
  BinaryFiles,
  ExcalidrawImperativeAPI,
  ExcalidrawInitialDataState,
} from "@excalidraw/excalidraw/types";
import type { AddonBlockProps, AddonContext } from "../../api/addonApi.ts";
import { type DrawingData, type DrawingElement, drawingSignature, pickAppState } from "../drawingData.ts";
import type { DrawnPicture } from "../drawnPicture.ts";
import { keepFile, restoreDrawingFiles } from "./drawingFiles.ts";
import { extractDrawingText, makeDrawingSnapshot } from "./drawingSnapshot.ts";
import { renderPreview } from "./renderPreview.ts";

/** After the last change, in milliseconds. */
const saveDelay = 400;
/** After a save. */
const previewDelay = 2500;
/** After scrolling and zooming. */
const viewDelay = 500;

export type DrawingProps = Pick<AddonBlockProps<DrawingData>, "block" | "readOnly" | "onChange" | "files">;

type SceneElements = Parameters<typeof reconcileElements>[0];
interface Scene {
  elements: SceneElements;
  appState: AppState;
}
type View = Pick<AppState, "scrollX" | "scrollY"> & { zoom: number };

/** Stored elements as valid ones of the editor. */
const restored = (data: DrawingData | null) => restoreElements((data?.elements ?? []) as never, null);
/** The editor's elements as the plain records that are kept. */
const plain = (elements: SceneElements) => elements as unknown as DrawingElement[];

/**
 * One drawing while somebody has it open: what is drawn goes into the block, and what others change there comes
 * onto the canvas.
 */
export class DrawingSession {
  /** What the editor begins with. */
  readonly firstScene: ExcalidrawInitialDataState;
  #props: DrawingProps;
  readonly #storage: AddonContext["storage"];
  readonly #onDrawn: (picture: DrawnPicture) => void;
  #editor: ExcalidrawImperativeAPI | null = null;
  /** The block's data as this session wrote it or took it in last. */
  #data: DrawingData | null;
  #signature: string;
  /** Drawn and not yet in the block. */
  #waiting: Scene | null = null;
  /** Whether the block changed since its picture was drawn. */
  #isPictureOld = false;
  /** Pictures on their way into the workspace's files, by their ids. */
  readonly #uploading = new Map<string, string>();
  #saveTimer = 0;
  #previewTimer = 0;
  #viewTimer = 0;
  /** Where the person looks, until it is kept. */
  #view: View | null = null;

  constructor(
    props: DrawingProps,
    storage: AddonContext["storage"],
    onDrawn: (picture: DrawnPicture) => void,
  ) {
    this.#props = props;
    this.#storage = storage;
    this.#onDrawn = onDrawn;
    this.#data = props.block.data;
    const elements = restored(this.#data);
    this.#signature = drawingSignature(plain(elements), this.#data?.appState ?? {});
    const view = storage.get<View>(this.#viewKey);
    this.firstScene = {
      elements,
      appState: {
        ...(this.#data?.appState as Partial<AppState>),
        ...(view && { scrollX: view.scrollX, scrollY: view.scrollY, zoom: { value: view.zoom as never } }),
      },
      scrollToContent: !view,
    };
  }

  get #viewKey(): string {
    return `view:${this.#props.block.id}`;
  }

  /** The editor is there. */
  attach(editor: ExcalidrawImperativeAPI): void {
    this.#editor = editor;
    void this.#showPictures();
    // It may have changed while the editor was loading.
    this.follow(this.#props);
  }

  /** The block as it is now: others may have changed it. */
  follow(props: DrawingProps): void {
    const areFilesNew = props.block.files !== this.#props.block.files || props.files !== this.#props.files;
    this.#props = props;
    const { data } = props.block;
    const editor = this.#editor;
    if (!editor) return;
    if (data && data !== this.#data) this.#takeIn(data, editor);
    else if (areFilesNew) void this.#showPictures();
  }

  #takeIn(data: DrawingData, editor: ExcalidrawImperativeAPI): void {
    const settings = JSON.stringify(pickAppState(data.appState));
    const areSettingsNew = settings !== JSON.stringify(pickAppState(this.#data?.appState ?? {}));
    this.#data = data;
    const elements = this.#joined(editor.getSceneElementsIncludingDeleted(), data);
    // What is the same in the block and on the canvas need not be saved again.
    const isAllThere = drawingSignature(plain(elements), {}) === drawingSignature(data.elements, {});
    if (isAllThere && !this.#waiting) {
      const appState = areSettingsNew ? data.appState : editor.getAppState();
      this.#signature = drawingSignature(plain(elements), appState as DrawingData["appState"]);
    }
    editor.updateScene({
      elements,
      ...(areSettingsNew && { appState: data.appState as never }),
      captureUpdate: CaptureUpdateAction.NEVER,
    });
    void this.#showPictures();
  }

  /** The elements on the canvas with those of the block: of each the newest version, but for what is in hand. */
  #joined(elements: SceneElements, data: DrawingData | null): SceneElements {
    const appState = this.#editor?.getAppState();
    return appState ? reconcileElements(elements, restored(data) as never, appState) : elements;
  }

  #showPictures(): Promise<void> | undefined {
    const { block, files } = this.#props;
    if (!this.#editor || !this.#data) return undefined;
    return restoreDrawingFiles(this.#editor, this.#data, block.files ?? {}, files.toDataUrl);
  }

  /** The editor tells every change, also of what is selected and in view. */
  noteChange(elements: SceneElements, appState: AppState, pictures: BinaryFiles): void {
    if (this.#props.readOnly) return;
    this.#keepPictures(pictures);
    clearTimeout(this.#viewTimer);
    const { scrollX, scrollY, zoom } = appState;
    this.#view = { scrollX, scrollY, zoom: zoom?.value ?? 1 };
    this.#viewTimer = window.setTimeout(this.#keepView, viewDelay);
    const signature = drawingSignature(plain(elements), appState as DrawingData["appState"]);
    if (signature === this.#signature) return;
    this.#signature = signature;
    this.#waiting = { elements, appState };
    clearTimeout(this.#saveTimer);
    this.#saveTimer = window.setTimeout(this.save, saveDelay);
  }

  #keepPictures(pictures: BinaryFiles): void {
    const { block, files, onChange } = this.#props;
    for (const { id, dataURL } of Object.values(pictures)) {
      if (block.files?.[id] || this.#uploading.has(id) || !dataURL) continue;
      this.#uploading.set(id, dataURL);
      void keepFile(dataURL, files.upload).then((reference) => {
        onChange((now) => ({ files: { ...now.files, [id]: reference } }));
        this.#uploading.delete(id);
      });
    }
  }

  /** Puts what was drawn into the block, at once. */
  save = (): void => {
    clearTimeout(this.#saveTimer);
    const scene = this.#waiting;
    if (!scene) return;
    this.#waiting = null;
    const pictures = Object.values(this.#editor?.getFiles() ?? {});
    const fileMeta = Object.fromEntries(
      pictures.map(({ id, mimeType, created }) => [id, { mimeType, created }]),
    );
    this.#props.onChange(({ data: now }) => {
      // Others may have drawn since the canvas was told of the block.
      const elements = now === this.#data ? scene.elements : this.#joined(scene.elements, now);
      const data = makeDrawingSnapshot(
        plain(elements),
        scene.appState as DrawingData["appState"],
        fileMeta,
        Date.now(),
        now?.elements,
      );
      this.#data = data;
      return { data, text: extractDrawingText(data.elements) || undefined };
    });
    this.#isPictureOld = true;
    clearTimeout(this.#previewTimer);
    this.#previewTimer = window.setTimeout(() => void this.drawPreview(), previewDelay);
  };

  /** Draws the picture for the page anew, unless it shows the present state. Ends when it can be shown. */
  drawPreview(): Promise<void> {
    clearTimeout(this.#previewTimer);
    const data = this.#data;
    if (!data || !this.#isPictureOld) return Promise.resolve();
    this.#isPictureOld = false;
    const props = { ...this.#props, block: { ...this.#props.block, data } };
    return new Promise((resolve) => {
      const tell = (url?: string) => {
        this.#onDrawn({ data, url });
        resolve();
      };
      void redrawPreview(props, tell).finally(resolve);
    });
  }

  /** The page may end at any moment now. */
  leave = (): void => {
    const editor = this.#editor;
    if (!editor || this.#props.readOnly) return;
    this.noteChange(editor.getSceneElementsIncludingDeleted(), editor.getAppState(), editor.getFiles());
    this.save();
    for (const [id, dataUrl] of this.#uploading) {
      this.#props.onChange(({ files }) => (files?.[id] ? {} : { files: { ...files, [id]: dataUrl } }));
    }
  };

  readonly #keepView = (): void => {
    clearTimeout(this.#viewTimer);
    if (this.#view) this.#storage.set(this.#viewKey, this.#view);
    this.#view = null;
  };

  /** Saves and draws what is left to do. */
  close(): Promise<void> {
    this.#keepView();
    this.save();
    return this.drawPreview();
  }
}

/**
 * Draws the picture of a block's data and puts it into the block, unless that has changed meanwhile. `onDrawn` is
 * told before it is kept; an empty drawing has none.
 */
export async function redrawPreview(
  { block, files, onChange }: Omit<DrawingProps, "readOnly">,
  onDrawn: (url?: string) => void = () => {},
): Promise<void> {
  const { data } = block;
  if (!data) return;
  try {
    const preview = await renderPreview(data, block.files ?? {}, files.toDataUrl, files.upload, onDrawn);
    if (!preview) onDrawn();
    onChange((now) => (now.data === data ? { preview: preview?.src } : {}));
  } catch (error) {
    console.warn("Whiteboard: could not draw the preview", error);
  }
}
