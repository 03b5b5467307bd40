import { localize } from "../../../i18n/localize.ts";
import { formatLocalDay } from "../../../model/dateValues.ts";

/** The longest recording kept inside the note itself. */
export const voiceNoteMaxSeconds = 300;
/** The longest one where the device or the cloud can hold it as a file. */
export const voiceNoteFileMaxSeconds = 3600;

const bitsPerSecond = 32_000;

/** Whether the platform can record sound; pages without a secure origin cannot. */
export function canRecordSound(): boolean {
  return typeof MediaRecorder !== "undefined" && typeof navigator.mediaDevices?.getUserMedia === "function";
}

const widelyPlayed = "audio/webm;codecs=opus";

/** Begins to take in a sound, in the form that every browser plays, where this one can write that. */
export function soundRecorder(stream: MediaStream, audioBitsPerSecond?: number): MediaRecorder {
  const mimeType = MediaRecorder.isTypeSupported(widelyPlayed) ? widelyPlayed : undefined;
  return new MediaRecorder(stream, { mimeType, audioBitsPerSecond });
}

/** A sound put together from what a recorder gave. Some recorders name the type in their pieces alone. */
export function recordedSound({ mimeType }: MediaRecorder, pieces: readonly Blob[]): Blob {
  return new Blob([...pieces], { type: mimeType || pieces[0]?.type });
}

/** Whole seconds as "1:05". */
export function formatDuration(seconds: number): string {
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, "0")}`;
}

/** For example "Voice note 2025-03-07 14.05.webm". */
export function voiceNoteName(type: string, now = new Date()): string {
  const extension = type.includes("mp4") ? "m4a" : type.includes("ogg") ? "ogg" : "webm";
  const time = [now.getHours(), now.getMinutes()].map((part) => String(part).padStart(2, "0")).join(".");
  return `${localize("Voice note")} ${formatLocalDay(now)} ${time}.${extension}`;
}

interface RecordingListener {
  onStart(): void;
  onTick(seconds: number): void;
  onDone(recording: Blob, seconds: number): void;
  onFail(): void;
}

/** One recording from the microphone, which it gives back however it ends. */
export class SoundRecording {
  readonly #limit: number;
  readonly #listener: RecordingListener;
  readonly #now: () => number;
  #recorder: MediaRecorder | null = null;
  #startedAt = 0;
  #isEnded = false;
  #isCancelled = false;

  constructor(limit: number, listener: RecordingListener, now = () => performance.now()) {
    this.#limit = limit;
    this.#listener = listener;
    this.#now = now;
  }

  async start(): Promise<void> {
    let stream: MediaStream;
    try {
      stream = await navigator.mediaDevices.getUserMedia({ audio: true });
    } catch {
      if (!this.#isEnded) this.#listener.onFail();
      return;
    }
    const release = () => {
      for (const track of stream.getTracks()) track.stop();
    };
    // The person may have gone on before they allowed the microphone.
    if (this.#isEnded) return release();

    const recorder = soundRecorder(stream, bitsPerSecond);
    const chunks: Blob[] = [];
    const timer = setInterval(() => this.#tick(), 1000);
    recorder.ondataavailable = ({ data }) => {
      if (data.size > 0) chunks.push(data);
      // Browsers hold back the timers of hidden pages, but not the sound.
      this.#tick();
    };
    recorder.onstop = () => {
      clearInterval(timer);
      release();
      const seconds = this.#seconds;
      this.#isEnded = true;
      if (!this.#isCancelled) this.#listener.onDone(recordedSound(recorder, chunks), seconds);
    };
    this.#recorder = recorder;
    this.#startedAt = this.#now();
    recorder.start(1000);
    this.#listener.onStart();
  }

  /** Ends the recording and hands it over. */
  finish(): void {
    this.#isEnded = true;
    if (this.#recorder && this.#recorder.state !== "inactive") this.#recorder.stop();
  }

  /** Ends it and forgets what was said. */
  cancel(): void {
    this.#isCancelled = true;
    this.finish();
  }

  get #seconds(): number {
    return Math.min(this.#limit, Math.floor((this.#now() - this.#startedAt) / 1000));
  }

  #tick(): void {
    if (this.#isEnded) return;
    const seconds = this.#seconds;
    this.#listener.onTick(seconds);
    if (seconds >= this.#limit) this.finish();
  }
}
