let editor: Promise<typeof import("./editor/DrawingEditor.tsx")> | undefined;

/** The editor's code. A download that failed is tried again the next time. */
export function fetchEditor() {
  editor ??= import("./editor/DrawingEditor.tsx").catch((error: unknown) => {
    editor = undefined;
    throw error;
  });
  return editor;
}
