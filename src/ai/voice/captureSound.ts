import { desktop } from "../../platform/shell.ts";

/** Sound on its way into a recording. */
export interface SoundCapture {
  stream: MediaStream;
  /** The computer's own sound is in it, and with it the others of a call. */
  systemAudio: boolean;
  /** How loud it is at this moment. */
  level(): number;
  stop(): void;
}

const openMicrophone = () => navigator.mediaDevices.getUserMedia({ audio: true });

const release = (stream: MediaStream) => {
  for (const track of stream.getTracks()) track.stop();
};

/** Fails when there is no microphone, or when it is not allowed. */
export async function captureVoice(): Promise<SoundCapture> {
  const stream = await openMicrophone();
  return { stream, systemAudio: false, level: () => 1, stop: () => release(stream) };
}

/** A browser that asks what to share begins with the whole screen: only that comes with the sound of all programs. */
const screenWithSound = { video: { displaySurface: "monitor" }, audio: true, systemAudio: "include" };

/** What the computer plays; only the desktop program hands it out. */
async function openSystemSound(): Promise<MediaStream | null> {
  if (!desktop() || !navigator.mediaDevices.getDisplayMedia) return null;
  try {
    const screen = await navigator.mediaDevices.getDisplayMedia(screenWithSound);
    for (const track of screen.getVideoTracks()) track.stop();
    if (screen.getAudioTracks().length > 0) return screen;
    release(screen);
  } catch {
    // The microphone alone hears the person and whoever is in the room.
  }
  return null;
}

const windowSize = 2048;

/** The microphone together with what the computer plays. Fails when there is no microphone. */
export async function captureMeetingAudio(): Promise<SoundCapture> {
  const microphone = await openMicrophone();
  const system = await openSystemSound();
  const context = new AudioContext();
  const destination = context.createMediaStreamDestination();
  const analyser = new AnalyserNode(context, { fftSize: windowSize });
  const sources = [microphone, ...(system ? [system] : [])];
  for (const source of sources) {
    const node = context.createMediaStreamSource(source);
    node.connect(destination);
    node.connect(analyser);
  }
  // It begins asleep as long as nobody has pressed anything in this window.
  const wake = () => void context.resume().catch(() => {});
  wake();
  const samples = new Float32Array(windowSize);
  return {
    stream: system ? destination.stream : microphone,
    systemAudio: system !== null,
    level() {
      if (context.state !== "running") {
        wake();
        // Somebody may well be speaking.
        return 1;
      }
      analyser.getFloatTimeDomainData(samples);
      return Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / windowSize);
    },
    stop() {
      for (const source of sources) release(source);
      void context.close();
    },
  };
}
