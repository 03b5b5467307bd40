/*
 * Drives the import dialog through the steps that `useNotionImport` holds in `state`: choose,
 * checking, ready, running, done or failed. One switch turns the current step into content and an
 * optional footer, and the buttons in that footer call back into the hook, which moves to the next
 * step. Files come in from `ChooseStep` or by a drop anywhere on the dialog, and both ways end in
 * `pick`. The dialog itself keeps just the cover choice and the drag highlight.
 */
import { type DragEvent, Fragment, type ReactNode, useState } from "react";
import { Button } from "../../../ui/Button.tsx";
import { Dialog } from "../../../ui/dialog/Dialog.tsx";
import { Spinner } from "../../../ui/Spinner.tsx";
import { ChooseStep } from "./ChooseStep.tsx";
import { DoneStep } from "./DoneStep.tsx";
import { listDroppedFiles } from "./droppedFiles.ts";
import { ImportBox } from "./ImportBox.tsx";
import { isBlocked, ReadyStep } from "./ReadyStep.tsx";
import { RunningStep } from "./RunningStep.tsx";
import { type ImportTarget, useNotionImport } from "./useNotionImport.ts";
import "./notionImport.css";

export interface NotionImportDialogProps extends ImportTarget {
  onClose(): void;
}

/** Brings an export from Notion into the open workspace. */
export function NotionImportDialog({ onClose, ...target }: NotionImportDialogProps) {
  const { state, pick, start, cancel, startOver } = useNotionImport(target);
  // Kept here and not in `ReadyStep`, because the Import button in the footer needs it too, and so
  // that the choice outlives a step back to other files.
  const [hasCovers, setCovers] = useState(true);
  const [isDraggedOver, setDraggedOver] = useState(false);
  // In these two steps a drop is ignored and `Dialog` gets no `onClose`, so a running import ends
  // through its Cancel button.
  const isBusy = state.step === "checking" || state.step === "running";

  const onDrag = (event: DragEvent) => {
    // Also while busy: a file that the browser opened instead would end the import.
    event.preventDefault();
    // During a drag the browser reveals the kinds of data but not the files, so the type "Files"
    // has to do. Dragged text does not light up the dialog.
    setDraggedOver(!isBusy && event.dataTransfer.types.includes("Files"));
  };
  const onDragLeave = (event: DragEvent) => {
    // Not from one part of the dialog to another.
    if (!event.relatedTarget) setDraggedOver(false);
  };
  const onDrop = (event: DragEvent) => {
    event.preventDefault();
    setDraggedOver(false);
    // The list goes to `pick` as a promise, without an await first, since `listDroppedFiles` must
    // read the drop while the event lasts. The ready, done and failed steps take a drop as well,
    // and it replaces what they show.
    if (!isBusy && event.dataTransfer.files.length > 0) void pick(listDroppedFiles(event.dataTransfer));
  };

  const shown = ((): { content: ReactNode; footer?: ReactNode } => {
    switch (state.step) {
      case "choose":
        return { content: <ChooseStep isDraggedOver={isDraggedOver} onPick={pick} /> };
      case "checking":
        return {
          content: (
            <p className="import-wait" role="status">
              <Spinner />
              <span> Checking the download…</span>
            </p>
          ),
        };
      case "ready": {
        const { sources, check } = state;
        const hasWarnings = check.issues.some(({ level }) => level === "warn");
        return {
          content: (
            <ReadyStep sources={sources} check={check} hasCovers={hasCovers} onSetCovers={setCovers} />
          ),
          footer: (
            <>
              <Button onClick={startOver}>Back</Button>
              <Button
                variant="primary"
                autoFocus
                disabled={isBlocked(check)}
                onClick={() => start(sources, check.totalBytes, hasCovers)}
              >
                {hasWarnings ? "Import what arrived" : "Import"}
              </Button>
            </>
          ),
        };
      }
      // `cancel` just aborts the signal. The step changes once the run has stopped with an error,
      // so this view can stay for a moment after the click.
      case "running":
        return {
          content: <RunningStep progress={state.progress} waitingUntil={state.waitingUntil} />,
          footer: <Button onClick={cancel}>Cancel</Button>,
        };
      case "done":
        return {
          content: <DoneStep result={state.result} report={state.report} />,
          footer: (
            <Button variant="primary" autoFocus onClick={onClose}>
              Open pages
            </Button>
          ),
        };
      case "failed":
        return {
          content: (
            <ImportBox kind="block" isAlert>
              <strong>The import stopped</strong>
              <p>{state.message}</p>
            </ImportBox>
          ),
          footer: (
            <>
              <Button onClick={startOver}>Try again</Button>
              <Button variant="primary" autoFocus onClick={onClose}>
                Close
              </Button>
            </>
          ),
        };
    }
  })();

  return (
    // Events of the dialog pass through here, wherever it is drawn.
    <div onDragEnter={onDrag} onDragOver={onDrag} onDragLeave={onDragLeave} onDrop={onDrop}>
      <Dialog
        kicker="Import"
        title="Bring in your Notion"
        width={560}
        onClose={isBusy ? undefined : onClose}
        // Each step has buttons of its own, so that the next one can take the focus.
        footer={shown.footer && <Fragment key={state.step}>{shown.footer}</Fragment>}
      >
        {shown.content}
      </Dialog>
    </div>
  );
}
