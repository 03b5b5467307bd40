import { useEffect, useEffectEvent, useState } from "react";

type Editor = typeof import("./editor/DrawingEditor.tsx");

let editor: Editor | undefined;
let coming: Promise<Editor> | undefined;

/** The editor's code. A download that failed is tried again the next time. */
export function fetchEditor(): Promise<Editor> {
  coming ??= import("./editor/DrawingEditor.tsx").then(
    (code) => {
      editor = code;
      return code;
    },
    (error: unknown) => {
      coming = undefined;
      throw error;
    },
  );
  return coming;
}

/** The editor's code, if somebody has used it already. */
export const fetchedEditor = (): Editor | undefined => editor;

/** The code for a component that needs it: undefined until it is here. */
export function useEditor(onFailure: () => void): Editor | undefined {
  const [code, setCode] = useState(editor);
  const tellFailure = useEffectEvent(onFailure);
  useEffect(() => {
    let isShown = true;
    fetchEditor().then(
      (arrived) => isShown && setCode(arrived),
      () => isShown && tellFailure(),
    );
    return () => {
      isShown = false;
    };
  }, []);
  return code;
}
