/*
 * Chooses what a file block shows: a prompt to upload or record, a row for a stored file, or a
 * player for sound. The choice follows from the record's fileId, ref and dataUrl and from whether
 * a recording is under way. Attaching a file writes its fields into the record through onUpdate,
 * and the next render moves on from the prompt by itself. Opening, downloading and revealing are
 * left to useFileAttachments, whose busy text and error are shown here.
 */
import { Download, FolderOpen } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { formatByteSize } from "../../../model/byteSize.ts";
import type { FileBlock as FileRecord } from "../../../model/records.ts";
import type { BlockKindProps } from "../../../seams/blockProps.ts";
import {
  type AttachmentKind,
  attachmentAcceptTypes,
  attachmentIcon,
  isAudioAttachment,
} from "../../../store/files/attachmentKinds.ts";
import type { AttachedFile } from "../../../store/files/fileAttachments.ts";
import { useFileAttachments } from "../../../store/files/useFileAttachments.ts";
import { Button } from "../../../ui/Button.tsx";
import { IconButton } from "../../../ui/IconButton.tsx";
import { lazyPart } from "../../../ui/lazyPart.tsx";
import { BlockPrompt } from "../BlockPrompt.tsx";
import { ErrorLine } from "../ErrorLine.tsx";
import { FileInput } from "../FileInput.tsx";
import { DeviceOnlyMark } from "./DeviceOnlyMark.tsx";
import { freshFileBlockIds } from "./freshFileBlocks.ts";
import { canRecordSound } from "./soundRecording.ts";
import "./fileBlock.css";

/**
 * Loaded on demand, so pages without sound do not fetch the player and recorder.
 */
const VoiceNotePlayer = lazyPart(() => import("./VoiceNotePlayer.tsx").then((file) => file.VoiceNotePlayer));

const uploadTitles: Record<AttachmentKind, string> = {
  any: "Upload a file",
  pdf: "Upload a PDF",
  video: "Upload a video",
  audio: "Upload an audio file",
};

type FileProps = Pick<BlockKindProps<FileRecord>, "block" | "onUpdate">;

function EmptyFile({ block, onUpdate, onRecord }: FileProps & { onRecord(): void }) {
  const { accept = "any" } = block;
  const attachments = useFileAttachments();
  // busy is a text, not a flag: empty when idle, otherwise the words to show in place of the usual
  // label.
  const { bridge, cloud, canChoose, busy } = attachments;
  const chooser = useRef<HTMLInputElement>(null);
  // Recording is offered only in blocks meant for audio, and only where sound can be recorded.
  const canRecord = accept === "audio" && canRecordSound();
  // The file's fields are spread over the record handed to the callback, not over the block of
  // this render, which may be out of date once an upload ends.
  const onAttach = (file: AttachedFile) => onUpdate((current) => ({ ...current, ...file }), "earlier");

  const choosingHint = cloud
    ? "Saved to this workspace's cloud storage."
    : "Any size. It stays on this device and opens in its own app.";
  const recordingHint = "Recordings up to 5 minutes are kept inside the note.";
  const nothingHint = "Uploading files needs the Ruvel desktop app or a cloud workspace.";
  // The hint about choosing a file wins when both ways are open. The recording hint appears only
  // where recording is all that can be done, and the last one where neither can. A title missing
  // for a kind falls back to the general one.
  return (
    <BlockPrompt
      icon={attachmentIcon("", accept)}
      title={canRecord ? "Record a voice note, or upload audio" : (uploadTitles[accept] ?? uploadTitles.any)}
      hint={canChoose ? choosingHint : canRecord ? recordingHint : nothingHint}
      error={attachments.error}
    >
      {canRecord && <Button onClick={onRecord}>Record</Button>}
      {canChoose && (
        <Button
          busy={busy !== ""}
          onClick={() => {
            // The desktop bridge brings its own file dialog. Without it, the FileInput below is
            // clicked from code, and its onFile carries on with the upload.
            if (bridge?.chooseFile) void attachments.chooseOnDesktop(accept, onAttach);
            else chooser.current?.click();
          }}
        >
          {busy || "Choose file"}
        </Button>
      )}
      <FileInput
        ref={chooser}
        accept={attachmentAcceptTypes[accept]}
        onFile={(file) => void attachments.chooseInBrowser(file, onAttach)}
      />
    </BlockPrompt>
  );
}

function FileRow({ block }: { block: FileRecord }) {
  const attachments = useFileAttachments();
  const { bridge, cloud, busy } = attachments;
  // Capitalized because JSX takes a lowercase name for an HTML tag.
  const Icon = attachmentIcon(block.name, block.accept);
  // While one action runs, all the buttons are disabled and the busy text stands where the size
  // was. In a cloud workspace, a block without ref is marked as being on one device only.
  return (
    <div className="file-block">
      <div className="file-row">
        <button
          type="button"
          className="file-open"
          data-navigates
          data-tip="Open"
          disabled={busy !== ""}
          onClick={() => void attachments.open(block)}
        >
          <Icon size={20} />
          <span className="file-name" translate="no" dir="auto">
            {block.name}
          </span>
          <span className="file-note">{busy || formatByteSize(block.size)}</span>
        </button>
        {cloud && !block.ref && <DeviceOnlyMark />}
        <IconButton
          icon={Download}
          label="Download"
          data-navigates
          disabled={busy !== ""}
          onClick={() => void attachments.download(block)}
        />
        {bridge?.revealFile && (
          <IconButton
            icon={FolderOpen}
            label="Show in folder"
            data-navigates
            disabled={busy !== ""}
            onClick={() => void attachments.reveal(block)}
          />
        )}
      </div>
      <ErrorLine message={attachments.error} />
    </div>
  );
}

export function FileBlock({ block, onUpdate }: BlockKindProps<FileRecord>) {
  // A voice note from the menu begins to record by itself, once.
  const [isRecording, setRecording] = useState(() => freshFileBlockIds.has(block.id));
  // The id is removed in an effect and not in the state initializer above, since React may call an
  // initializer twice and the second call would miss it. A later mount of the same block then
  // starts without recording.
  useEffect(() => {
    freshFileBlockIds.delete(block.id);
  }, [block.id]);

  // The recording and the finished sound share one branch, so the same VoiceNotePlayer stays
  // mounted when recording stops and keeps the blob it holds in memory. Sound may also live wholly
  // in dataUrl, with neither fileId nor ref.
  const isSound = isAudioAttachment(block) && (block.fileId || block.ref || block.dataUrl);
  if (isRecording || isSound) {
    return (
      <VoiceNotePlayer
        block={block}
        onUpdate={onUpdate}
        record={isRecording}
        onStopRecording={() => setRecording(false)}
      />
    );
  }
  if (block.fileId || block.ref) return <FileRow block={block} />;
  return <EmptyFile block={block} onUpdate={onUpdate} onRecord={() => setRecording(true)} />;
}
