import { useState } from "react";
import type { FileAttachment } from "../../model/fileCells.ts";
import type { FileKind } from "../../platform/desktopBridge.ts";
import { desktop } from "../../platform/shell.ts";
import { downloadBlob } from "./downloadBlob.ts";
import {
  chooseInBrowser,
  chooseOnDesktop,
  downloadAttachment,
  keepRecording,
  type OnAttach,
  openAttachment,
  readAttachment,
  revealAttachment,
  type StepText,
  UnsavedRecording,
} from "./fileAttachments.ts";
import { useFileStore } from "./fileStoreContext.ts";

/** A recording that could not be kept anywhere. Offer "Try again" and "Download" while there is one. */
export interface RecordingInHand {
  retry(): void;
  download(): void;
}

/**
 * What file blocks, voice notes and files cells do with files. Disable their buttons while `busy` is
 * not empty.
 */
export function useFileAttachments() {
  const cloud = useFileStore();
  const bridge = desktop();
  const [error, setError] = useState("");
  const [busy, setBusy] = useState<StepText>("");
  const [unsaved, setUnsaved] = useState<RecordingInHand | null>(null);
  const places = { cloud, bridge };

  async function run(step: (showStep: typeof setBusy) => Promise<void>): Promise<void> {
    setError("");
    try {
      await step(setBusy);
    } catch (failure) {
      const message = failure instanceof Error ? failure.message : "";
      setError(message || "Something went wrong with that file.");
    }
    setBusy("");
  }

  function keep(blob: Blob, name: string, onAttach: OnAttach): boolean {
    if (!bridge?.cacheFile && !cloud) return false;
    setUnsaved(null);
    void run(async (showStep) => {
      try {
        await keepRecording(places, blob, name, onAttach, showStep);
      } catch (failure) {
        if (failure instanceof UnsavedRecording)
          setUnsaved({
            retry: () => void keep(blob, name, onAttach),
            download: () => void run(() => downloadBlob(blob, name)),
          });
        throw failure;
      }
    });
    return true;
  }

  return {
    cloud,
    bridge,
    /** The message of the last failed operation. */
    error,
    busy,
    unsaved,
    canChoose: bridge?.chooseFile !== undefined || cloud !== null,
    chooseOnDesktop: (kind: FileKind, onAttach: OnAttach) =>
      run((showStep) => chooseOnDesktop(places, kind, onAttach, showStep)),
    chooseInBrowser: (file: File, onAttach: OnAttach) =>
      run((showStep) => chooseInBrowser(places, file, onAttach, showStep)),
    open: (attachment: FileAttachment) => run((showStep) => openAttachment(places, attachment, showStep)),
    reveal: (attachment: FileAttachment) => run(() => revealAttachment(places, attachment)),
    download: (attachment: FileAttachment) =>
      run((showStep) => downloadAttachment(places, attachment, showStep)),
    read: (attachment: FileAttachment) => readAttachment(places, attachment),
    /** False when the recording has to stay inside the note; else it is kept in the background. */
    keep,
  };
}
