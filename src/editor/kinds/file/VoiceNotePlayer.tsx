/*
 * Plays a voice note or audio file, and carries a new recording from the recorder into the record.
 * A finished recording is first held in memory, so it can be played at once, then stored as a file
 * or inside the note, and last written out as words if a voice service and an account are there.
 * Sound that is already stored is read only when somebody asks to play, download or transcribe it.
 * Most failures pass through attempt and end up in one error line below the player.
 */
import { Download, FolderOpen, Play } from "lucide-react";
import { useContext, useEffect, useRef, useState } from "react";
import { AccountContext } from "../../../cloud/account/accountContext.ts";
import type { FileBlock } from "../../../model/records.ts";
import { slots } from "../../../seams/slots.ts";
import { fileExtension } from "../../../store/files/attachmentKinds.ts";
import { downloadBlob } from "../../../store/files/downloadBlob.ts";
import { type AttachedFile, keepRecording, UnsavedRecording } from "../../../store/files/fileAttachments.ts";
import { readAsDataUrl } from "../../../store/files/teamFileStore.ts";
import { useFileAttachments } from "../../../store/files/useFileAttachments.ts";
import { Button } from "../../../ui/Button.tsx";
import { IconButton } from "../../../ui/IconButton.tsx";
import { Spinner } from "../../../ui/Spinner.tsx";
import { ErrorLine } from "../ErrorLine.tsx";
import { failureText } from "../failureText.ts";
import { useErrorLine } from "../useErrorLine.ts";
import { DeviceOnlyMark } from "./DeviceOnlyMark.tsx";
import { SoundPlayer } from "./SoundPlayer.tsx";
import {
  formatDuration,
  voiceNoteFileMaxSeconds,
  voiceNoteMaxSeconds,
  voiceNoteName,
} from "./soundRecording.ts";
import { VoiceNoteRecorder } from "./VoiceNoteRecorder.tsx";

/**
 * Gives a blob its media type by file extension, since the bytes read from storage carry none: a
 * name ending in m4a gives audio/mp4. An extension not listed is treated as webm.
 */
const audioTypes: Record<string, string> = {
  webm: "audio/webm",
  ogg: "audio/ogg",
  opus: "audio/ogg",
  m4a: "audio/mp4",
  mp4: "audio/mp4",
  mp3: "audio/mpeg",
  wav: "audio/wav",
  aac: "audio/aac",
  flac: "audio/flac",
};

interface VoiceNotePlayerProps {
  block: FileBlock;
  onUpdate(change: (block: FileBlock) => FileBlock, by?: "earlier"): void;
  /** Begins by recording when there is no sound yet. */
  record?: boolean;
  /** The recording was given up, or is kept. */
  onStopRecording?(): void;
}

/** An address under which a sound in memory can be played, for as long as it is shown. */
function useSoundUrl(sound: Blob | null): string | undefined {
  // The address is made in an effect, so the first render with a new sound has none yet. Each
  // address is revoked when its sound is replaced or the component goes, or the browser would hold
  // on to the blob.
  const [url, setUrl] = useState<string>();
  useEffect(() => {
    if (!sound) return;
    const made = URL.createObjectURL(sound);
    setUrl(made);
    return () => URL.revokeObjectURL(made);
  }, [sound]);
  // The state still holds the revoked address after the sound is gone, so it is not given out
  // then.
  return sound ? url : undefined;
}

/** A sound that plays in the page: a voice note with its words, or an audio file. */
export function VoiceNotePlayer({ block, onUpdate, record = false, onStopRecording }: VoiceNotePlayerProps) {
  const account = useContext(AccountContext);
  const attachments = useFileAttachments();
  const { cloud, bridge, busy } = attachments;
  const [error, showError] = useErrorLine();
  const [sound, setSound] = useState<{ blob: Blob; autoPlay: boolean } | null>(null);
  const [isLoading, setLoading] = useState(false);
  const [isWriting, setWriting] = useState(false);
  // A ref and not state, because keep reads it after the component may have left the screen, when
  // a closure would still hold the old value.
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  // What came from elsewhere may name any address; only sound in the note itself is played at once.
  const inlineUrl = block.dataUrl?.startsWith("data:") ? block.dataUrl : undefined;
  // Sound in memory goes before sound in the note. With neither, url is undefined and a Play
  // button stands in for the player.
  const url = useSoundUrl(sound?.blob ?? null) ?? inlineUrl;
  const isStored = Boolean(block.fileId || block.ref || block.dataUrl);
  const voice = slots.voice.value;

  // Takes the nearest source first: the blob in memory, then the data URL in the note, and only
  // then the stored file, which may have to be fetched.
  async function readSound(): Promise<Blob> {
    if (sound) return sound.blob;
    if (inlineUrl) return (await fetch(inlineUrl)).blob();
    const bytes = await attachments.read(block);
    return new Blob([bytes], { type: audioTypes[fileExtension(block.name)] ?? "audio/webm" });
  }

  // Clears the old error, runs the task and turns a failure into a message. It does not pass the
  // failure on, so callers can reset their loading or writing flag on the line after it.
  async function attempt(task: () => Promise<void>): Promise<void> {
    showError("");
    try {
      await task();
    } catch (failure) {
      showError(failureText(failure, "Something went wrong with that file."));
    }
  }

  // A fresh recording is passed in as an argument, because the sound state set just before is not
  // visible to the running closure. Called from the button, it has no argument and reads the
  // stored sound.
  async function writeOut(recording?: Blob): Promise<void> {
    if (!account || !voice) return;
    setWriting(true);
    await attempt(async () => {
      const transcript = (await voice.transcribe(account, recording ?? (await readSound()))).trim();
      // Thrown so that attempt shows it like any other failure, and the record keeps no empty
      // transcript.
      if (!transcript) throw new Error("No speech was heard in this recording.");
      onUpdate((note) => ({ ...note, transcript }), "earlier");
    });
    setWriting(false);
  }

  /** Keeps a recording that ended because the person left the page; nobody is there to try again. */
  async function keepInBackground(blob: Blob, name: string, onAttach: (file: AttachedFile) => void) {
    try {
      await keepRecording({ cloud, bridge }, blob, name, onAttach, () => {});
    } catch (failure) {
      showError(failureText(failure, "Something went wrong with that file."));
      // Without a retry button on screen, a download is the last way to hand over a recording that
      // could not be saved.
      if (failure instanceof UnsavedRecording) await downloadBlob(blob, name);
    }
  }

  async function keep(blob: Blob, seconds: number): Promise<void> {
    // Nothing was recorded, so the block goes back to its prompt instead of storing an empty file.
    if (seconds === 0 || blob.size === 0) {
      onStopRecording?.();
      return;
    }
    const name = voiceNoteName(blob.type);
    // Runs once the sound has a place. The record is filled before recording is declared over; in
    // the other order the block would have neither and fall back to its empty prompt.
    const onAttach = (file: AttachedFile) => {
      onUpdate((note) => ({ ...note, ...file, seconds }), "earlier");
      onStopRecording?.();
    };
    // Having a sound also removes the recorder from the render below, even while the file is still
    // being stored.
    setSound({ blob, autoPlay: false });
    // With neither a desktop cache nor a cloud, the sound goes into the note itself as a data URL
    // with an empty fileId. Otherwise it is stored as a file: through the hook while the player is
    // shown, so that a failure can offer a retry, or in the background once it is not.
    if (!bridge?.cacheFile && !cloud) {
      onAttach({ fileId: "", name, size: blob.size, dataUrl: await readAsDataUrl(blob) });
    } else if (isShown.current) attachments.keep(blob, name, onAttach);
    else void keepInBackground(blob, name, onAttach);
    // Transcription works from the blob and does not wait for either way of storing a file.
    await writeOut(blob);
  }

  // Shared by Play and Download: reads the sound, then hands it on, with one loading flag and one
  // error line around both steps.
  async function fetchSound(then: (blob: Blob) => void | Promise<void>): Promise<void> {
    setLoading(true);
    await attempt(async () => then(await readSound()));
    setLoading(false);
  }

  // All three must hold: recording was asked for, nothing is stored, and no finished recording is
  // in memory.
  if (record && !isStored && !sound) {
    // Sound kept inside the note has its own limit, apart from the one for sound stored as a file.
    const canKeepFiles = bridge?.cacheFile !== undefined || cloud !== null;
    return (
      <VoiceNoteRecorder
        limit={canKeepFiles ? voiceNoteFileMaxSeconds : voiceNoteMaxSeconds}
        onDone={(blob, seconds) => void keep(blob, seconds)}
        onCancel={() => onStopRecording?.()}
      />
    );
  }

  const message = error || attachments.error;
  const length = block.seconds === undefined ? "Play" : formatDuration(block.seconds);
  // The device-only mark waits until no action is running, and is left out for sound inside the
  // note, which travels with the record. Transcribing is offered only while there is no transcript
  // and none is being made. The link to Settings depends on the word "Settings" in the message, so
  // rewording such an error can remove it.
  return (
    <div className="voice-note">
      <div className="voice-note-line">
        {url ? (
          <SoundPlayer url={url} autoPlay={sound?.autoPlay ?? false} />
        ) : (
          <Button
            icon={Play}
            busy={isLoading}
            aria-label="Play"
            data-navigates
            onClick={() => void fetchSound((blob) => setSound({ blob, autoPlay: true }))}
          >
            {isLoading ? "Loading…" : length}
          </Button>
        )}
        <span className="voice-note-name" translate="no" dir="auto">
          {block.name}
        </span>
        {busy && <span className="file-note">{busy}</span>}
        {cloud && isStored && !block.ref && !block.dataUrl && !busy && <DeviceOnlyMark />}
        <IconButton
          icon={Download}
          label="Download"
          data-navigates
          disabled={isLoading}
          onClick={() => void fetchSound((blob) => downloadBlob(blob, block.name))}
        />
        {bridge?.revealFile && block.fileId && (
          <IconButton
            icon={FolderOpen}
            label="Show in folder"
            data-navigates
            disabled={busy !== ""}
            onClick={() => void attachments.reveal(block)}
          />
        )}
      </div>
      {block.transcript && (
        <p className="voice-note-words" translate="no" dir="auto">
          {block.transcript}
        </p>
      )}
      {!block.transcript && isWriting && (
        <p className="file-note">
          <Spinner size={13} />
          <span>Writing out the words…</span>
        </p>
      )}
      {!block.transcript && !isWriting && account && voice && (
        <button type="button" className="link-button" onClick={() => void writeOut()}>
          Write out the words
        </button>
      )}
      <ErrorLine message={message}>
        {message.includes("Settings") && (
          <button
            type="button"
            className="link-button"
            onClick={() => account?.openDialog({ kind: "settings", section: "voice" })}
          >
            Open Settings
          </button>
        )}
        {attachments.unsaved && (
          <>
            <button type="button" className="link-button" onClick={attachments.unsaved.retry}>
              Try again
            </button>
            <button type="button" className="link-button" onClick={attachments.unsaved.download}>
              Download
            </button>
          </>
        )}
      </ErrorLine>
    </div>
  );
}
