// Makes the six clips of Zen's typing sounds: `node scripts/typingSounds.mjs`. It needs the encoder `lame`
// (`apt-get install lame`). The same numbers below always give the same clips.
import { spawnSync } from "node:child_process";
import { writeFileSync } from "node:fs";
import { join } from "node:path";

const rate = 44_100;
const target = join(import.meta.dirname, "../src/pages/zen/typingSoundClips.ts");

/**
 * A key is a short knock: a body that rings for a few hundredths of a second, and under a soft cap the contact,
 * which is noise without its heights. `tones` are [Hz, loudness, seconds until it has faded to a third].
 */
const keys = {
  key1: {
    tones: [
      [312, 1, 0.012],
      [546, 0.75, 0.009],
      [1010, 0.3, 0.005],
    ],
    contact: 1.1,
    cap: 1900,
    fading: 0.006,
    seed: 11,
  },
  key2: {
    tones: [
      [287, 1, 0.013],
      [512, 0.7, 0.009],
      [930, 0.32, 0.005],
    ],
    contact: 1,
    cap: 1750,
    fading: 0.0065,
    seed: 23,
  },
  key3: {
    tones: [
      [334, 1, 0.011],
      [588, 0.75, 0.008],
      [1085, 0.28, 0.005],
    ],
    contact: 1.1,
    cap: 2000,
    fading: 0.0055,
    seed: 37,
  },
  heavy: {
    tones: [
      [226, 1, 0.018],
      [408, 0.75, 0.012],
      [742, 0.35, 0.007],
    ],
    contact: 1,
    cap: 1500,
    fading: 0.009,
    seed: 41,
  },
  space: {
    tones: [
      [192, 1, 0.02],
      [346, 0.8, 0.014],
      [630, 0.38, 0.008],
    ],
    contact: 1.1,
    cap: 1300,
    fading: 0.011,
    seed: 53,
  },
  release: {
    tones: [
      [470, 0.7, 0.006],
      [820, 0.35, 0.004],
    ],
    contact: 0.8,
    cap: 1800,
    fading: 0.004,
    seed: 67,
  },
};
const loudest = 0.7;
/** It begins within two thousandths of a second: sooner would be sharp, later would lag behind the finger. */
const rise = 0.002;

/** Numbers between -1 and 1 that look random and are the same each time. */
function noise(seed) {
  let state = seed;
  return () => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return state / 2 ** 31 - 1;
  };
}

/** Takes the heights away, twice as steeply as one filter would. */
function muffled(next, frequency) {
  const share = 1 - Math.exp((-2 * Math.PI * frequency) / rate);
  let [once, twice] = [0, 0];
  return () => {
    once += share * (next() - once);
    twice += share * (once - twice);
    return twice;
  };
}

function drawSound({ tones, contact, cap, fading, seed }) {
  const length = Math.ceil(rate * (Math.max(fading, ...tones.map(([, , time]) => time)) * 6 + rise));
  const rustle = muffled(noise(seed), cap);
  const samples = Array.from({ length }, (_none, index) => {
    const time = index / rate;
    const body = tones.reduce(
      (sum, [frequency, loudness, fades]) =>
        sum + loudness * Math.sin(2 * Math.PI * frequency * time) * Math.exp(-time / fades),
      0,
    );
    const start = time < rise ? (1 - Math.cos((Math.PI * time) / rise)) / 2 : 1;
    // The end is silence, not a step down to it.
    const end = Math.min(1, (length - 1 - index) / (rate * 0.01));
    return start * end * (body + contact * 4 * rustle() * Math.exp(-time / fading));
  });
  const peak = Math.max(...samples.map(Math.abs));
  return samples.map((sample) => (sample / peak) * loudest);
}

function encode(samples) {
  const input = Buffer.alloc(samples.length * 2);
  for (const [index, sample] of samples.entries()) input.writeInt16LE(Math.round(sample * 32_767), index * 2);
  const options = ["-r", "-s", rate / 1000, "--bitwidth", 16, "-m", "m", "-b", 64, "--quiet", "-", "-"];
  const { stdout, stderr, error } = spawnSync("lame", options.map(String), { input });
  if (error || stdout.length === 0) throw error ?? new Error(String(stderr));
  return `data:audio/mpeg;base64,${stdout.toString("base64")}`;
}

const clips = Object.entries(keys).map(([name, key]) => `  ${name}:\n    "${encode(drawSound(key))}",`);
writeFileSync(
  target,
  `/** Short MP3 clips, made by \`node scripts/typingSounds.mjs\`: three ordinary keys, a heavy one, the space bar, and a key coming up. */
export const typingSoundClips = {
${clips.join("\n")}
} as const;
`,
);
