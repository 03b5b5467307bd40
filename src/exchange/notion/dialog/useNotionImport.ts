/*
 * Holds the import as one state that moves from choosing through checking and ready to running,
 * and ends in done or failed. `pick` checks the files and offers them; `start` takes the same
 * sources, makes the stores for one run and feeds its progress into the state. An abort
 * controller, kept beside the state, lets both `cancel` and an unmount end the run. A cancelled
 * run leads back to the choice, any other error to the failed step.
 */
import { useEffect, useRef, useState } from "react";
import { coverArtPicker } from "../../../model/media/coverArt.ts";
import type { Time } from "../../../model/records.ts";
import { checkNotionPick, type PickCheck } from "../archive/checkNotionPick.ts";
import type { ImportSource } from "../archive/pickedFiles.ts";
import type { ImportResult } from "../importTypes.ts";
import type { ImportStores } from "../run/importStores.ts";
import { importCancelled } from "../run/pauses.ts";
import { type ImportProgress, type ImportReport, runNotionImport } from "../run/runNotionImport.ts";
import type { OnWait } from "../run/uploadWithRetry.ts";

export type ImportState =
  | { step: "choose" }
  | { step: "checking" }
  | { step: "ready"; sources: ImportSource[]; check: PickCheck }
  | {
      step: "running";
      progress: ImportProgress;
      /** When uploads go on after the server's rate limit. */
      waitingUntil: Time | null;
    }
  | { step: "done"; result: ImportResult; report: ImportReport }
  | { step: "failed"; message: string };

export interface ImportTarget {
  /** Makes the stores of one run. */
  makeStores(signal: AbortSignal, onWait: OnWait): ImportStores;
  /** Takes the new pages into the workspace. */
  onImported(result: ImportResult): void;
}

const messageOf = (error: unknown, otherwise: string) =>
  (error instanceof Error && error.message) || otherwise;

/** An import from the choice of files to its report. A dialog that goes away ends a run. */
export function useNotionImport({ makeStores, onImported }: ImportTarget) {
  const [state, setState] = useState<ImportState>({ step: "choose" });
  // A ref, so that the cleanup of the first render finds the controller of a run started later. It
  // is null between runs, and `cancel` then does nothing.
  const running = useRef<AbortController | null>(null);
  const cancel = () => running.current?.abort(importCancelled());
  useEffect(() => () => running.current?.abort(importCancelled()), []);

  const pick = async (listing: ImportSource[] | Promise<ImportSource[]>) => {
    // An empty list leaves the current step as it is. A promise cannot be judged yet, so a drop
    // goes on to the check even if it turns out empty.
    if (Array.isArray(listing) && listing.length === 0) return;
    setState({ step: "checking" });
    try {
      // Awaited inside the try, so a dropped folder that cannot be read ends in the failed step
      // too.
      const sources = await listing;
      setState({ step: "ready", sources, check: await checkNotionPick(sources) });
    } catch (error) {
      setState({ step: "failed", message: messageOf(error, "Could not read that file.") });
    }
  };

  const start = async (sources: ImportSource[], totalBytes: number, hasCovers: boolean) => {
    const controller = new AbortController();
    const { signal } = controller;
    running.current = controller;
    // Merges into the running step and leaves any other alone, so a late report cannot bring back
    // a run that is over.
    const show = (change: { progress: ImportProgress } | { waitingUntil: Time | null }) =>
      setState((shown) => (shown.step === "running" ? { ...shown, ...change } : shown));
    const progress: ImportProgress = {
      phase: "reading",
      readBytes: 0,
      totalBytes,
      pages: 0,
      images: 0,
      files: 0,
    };
    // Set before the stores are made, since `show` would drop reports that came earlier.
    setState({ step: "running", progress, waitingUntil: null });
    try {
      const stores = makeStores(signal, (waitingUntil) => show({ waitingUntil }));
      const { result, report } = await runNotionImport({
        sources,
        storeImage: stores.image.store,
        storeFile: stores.file.store,
        signal,
        cover: hasCovers ? coverArtPicker() : undefined,
        onProgress: (latest) => show({ progress: latest }),
      });
      // Called before the done step and inside the try: if the workspace fails to take the pages,
      // the dialog reports a failure and not a success.
      onImported(result);
      setState({ step: "done", result, report });
    } catch (error) {
      // The signal decides, not the error, so whatever a cancelled run throws on its way out is
      // not shown as a failure.
      if (signal.aborted) setState({ step: "choose" });
      else setState({ step: "failed", message: messageOf(error, "The import stopped unexpectedly.") });
    } finally {
      running.current = null;
    }
  };

  return { state, pick, start, cancel, startOver: () => setState({ step: "choose" }) };
}
