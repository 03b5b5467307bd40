import { typingSoundClips } from "./typingSoundClips.ts";

type ClipName = keyof typeof typingSoundClips;

interface DecodedClip {
  sound: AudioBuffer;
  /** Where it can first be heard: the format puts some silence before it, which would come as a delay. */
  start: number;
}

interface TypingSounds {
  audio: AudioContext;
  clips: Map<ClipName, DecodedClip>;
}

async function decode(audio: AudioContext, clip: string): Promise<DecodedClip> {
  const file = await fetch(clip);
  const sound = await audio.decodeAudioData(await file.arrayBuffer());
  const levels = sound.getChannelData(0).map(Math.abs);
  const loudest = levels.reduce((most, level) => Math.max(most, level), 0);
  const knock = levels.findIndex((level) => level > loudest / 10) / sound.sampleRate;
  return { sound, start: Math.max(0, knock - 0.001) };
}

async function loadTypingSounds(): Promise<TypingSounds> {
  const audio = new AudioContext();
  const clips = Object.entries(typingSoundClips) as [ClipName, string][];
  try {
    const decoded = clips.map(async ([name, clip]) => [name, await decode(audio, clip)] as const);
    return { audio, clips: new Map(await Promise.all(decoded)) };
  } catch (error) {
    void audio.close();
    throw error;
  }
}

let typingSoundsLoad: Promise<TypingSounds> | null = null;

/** A number for each key, so that the same one always sounds alike. */
export function keyNumber(key: string): number {
  return Array.from(key).reduce((sum, letter) => (Math.imul(sum, 31) + letter.charCodeAt(0)) >>> 0, 0);
}

const ordinaryKeys = ["key1", "key2", "key3"] as const;

function clipOf(key: string): ClipName {
  if (key === " ") return "space";
  if (key === "Enter" || key === "Backspace") return "heavy";
  return ordinaryKeys[keyNumber(key) % 3] ?? "key1";
}

/** How a key sounds: which clip, how fast it is played and how loud. No two strokes are quite alike. */
export function keySound(key: string, release: boolean, random = Math.random) {
  if (release) return { clip: "release" as const, rate: 1 + random() * 0.06, gain: 0.08 + random() * 0.04 };
  const rate = 0.95 + (keyNumber(key) % 7) * 0.015 + random() * 0.02;
  return { clip: clipOf(key), rate, gain: 0.38 + random() * 0.1 };
}

function play({ audio, clips }: TypingSounds, key: string, release: boolean): void {
  const { clip, rate, gain } = keySound(key, release);
  const decoded = clips.get(clip);
  if (!decoded) return;
  if (audio.state === "suspended") void audio.resume();
  const source = new AudioBufferSourceNode(audio, { buffer: decoded.sound, playbackRate: rate });
  source.connect(new GainNode(audio, { gain })).connect(audio.destination);
  source.start(0, decoded.start);
}

/** Sounds like a key going down, or coming up again. Where nothing can be played it stays silent. */
export function playTypingSound(key: string, release = false): void {
  typingSoundsLoad ??= loadTypingSounds();
  typingSoundsLoad.then(
    (sounds) => play(sounds, key, release),
    () => {
      // The next key tries again.
      typingSoundsLoad = null;
    },
  );
}

const chimeTones = [
  { frequency: 523.25, after: 0 },
  { frequency: 783.99, after: 0.22 },
];
const chimeLength = 2200;

/** Two soft tones: a stretch of writing or a break is over. */
export function playChime(): void {
  try {
    const audio = new AudioContext();
    for (const { frequency, after } of chimeTones) {
      const start = audio.currentTime + after;
      const tone = new OscillatorNode(audio, { frequency });
      const volume = new GainNode(audio, { gain: 0 });
      volume.gain.setValueAtTime(0, start);
      volume.gain.linearRampToValueAtTime(0.12, start + 0.03);
      volume.gain.exponentialRampToValueAtTime(0.0001, start + 1.4);
      tone.connect(volume).connect(audio.destination);
      tone.start(start);
      tone.stop(start + 1.5);
    }
    setTimeout(() => void audio.close(), chimeLength);
  } catch {
    // Without sound the timer tells it alone.
  }
}
