import { recordedSound, soundRecorder } from "../../editor/kinds/file/soundRecording.ts";
import type { Unsubscribe } from "../../platform/desktopBridge.ts";
import type { SoundCapture } from "./captureSound.ts";
import type { CountdownReason } from "./meetingWatch.ts";

interface RecordingState {
  stage: "starting" | "recording" | "transcribing" | "polishing" | "error";
  error: string;
  /** Whole seconds. */
  seconds: number;
  /** What was said is there, and can be written out again. */
  canRetry: boolean;
  /** The others of a call are heard, too. */
  hasSystemAudio: boolean;
  countdown: { reason: CountdownReason; left: number } | null;
}

interface RecordingTask {
  /** Why nothing could be written out now; then nobody speaks in vain. */
  findObstacle(): Promise<string | undefined>;
  open(): Promise<SoundCapture>;
  bitsPerSecond?: number;
  /** About once a second while it records. */
  onTick?(capture: SoundCapture): void;
  /** Writes a recording out and hands its words over. Fails with a sentence for the person. */
  writeOut(audio: Blob, seconds: number, isWanted: () => boolean): Promise<void>;
}

/** Speech on its way into text: recorded, written out, and written out again when that fails. */
export class SpeechRecording {
  readonly #task: RecordingTask;
  readonly #now: () => number;
  readonly #listeners = new Set<() => void>();
  #state: RecordingState = {
    stage: "starting",
    error: "",
    seconds: 0,
    canRetry: false,
    hasSystemAudio: true,
    countdown: null,
  };
  #recorder: MediaRecorder | undefined;
  #capture: SoundCapture | undefined;
  #timer: ReturnType<typeof setInterval> | undefined;
  #startedAt = 0;
  #audio: Blob | undefined;
  #isClosed = false;

  constructor(task: RecordingTask, now: () => number = Date.now) {
    this.#task = task;
    this.#now = now;
  }

  get state(): RecordingState {
    return this.#state;
  }

  subscribe = (listener: () => void): Unsubscribe => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  set(change: Partial<RecordingState>): void {
    if (this.#isClosed) return;
    this.#state = { ...this.#state, ...change };
    for (const listener of [...this.#listeners]) listener();
  }

  async start(): Promise<void> {
    const obstacle = await this.#task.findObstacle();
    if (obstacle) return this.#fail(obstacle);
    try {
      const capture = await this.#task.open();
      // The person may have gone on before they allowed the microphone.
      if (this.#isClosed) return capture.stop();
      this.#capture = capture;
      this.#record(capture);
    } catch {
      this.#release();
      this.#fail("Ruvel could not use the microphone. Check that one is connected and allowed.");
    }
  }

  #fail(error: string): void {
    this.set({ stage: "error", error });
  }

  #record(capture: SoundCapture): void {
    const recorder = soundRecorder(capture.stream, this.#task.bitsPerSecond);
    const chunks: Blob[] = [];
    recorder.ondataavailable = ({ data }) => {
      if (data.size > 0) chunks.push(data);
      // Browsers hold back the timers of hidden pages, but not the sound.
      this.#tick();
    };
    recorder.onstop = () => {
      this.#release();
      if (this.#isClosed) return;
      this.#audio = recordedSound(recorder, chunks);
      void this.#writeOut();
    };
    this.#recorder = recorder;
    this.#startedAt = this.#now();
    recorder.start(1000);
    this.#timer = setInterval(() => this.#tick(), 1000);
    this.set({ stage: "recording", hasSystemAudio: capture.systemAudio });
  }

  #tick(): void {
    if (this.#state.stage !== "recording" || !this.#capture) return;
    const seconds = Math.floor((this.#now() - this.#startedAt) / 1000);
    if (seconds !== this.#state.seconds) this.set({ seconds });
    this.#task.onTick?.(this.#capture);
  }

  #release(): void {
    clearInterval(this.#timer);
    this.#capture?.stop();
    this.#capture = undefined;
  }

  /** Ends the recording and writes it out. */
  finish = (): void => {
    if (this.#recorder?.state === "recording") this.#recorder.stop();
  };

  retry = (): void => void this.#writeOut();

  async #writeOut(): Promise<void> {
    if (!this.#audio) return;
    this.set({ stage: "transcribing", error: "", canRetry: true, countdown: null });
    try {
      await this.#task.writeOut(this.#audio, this.#state.seconds, () => !this.#isClosed);
    } catch (error) {
      this.#fail(error instanceof Error ? error.message : String(error));
    }
  }

  /** Forgets everything that was said. */
  close = (): void => {
    this.#isClosed = true;
    this.finish();
    this.#release();
  };
}
