import { afterEach, expect, test, vi } from "vitest";
import { recordedSound, soundRecorder, voiceNoteName } from "./soundRecording.ts";

/** A recorder as some browsers have it: without a wish it writes Ogg, and names no type. */
class PlainRecorder {
  static supported = "";
  static isTypeSupported = (type: string) => type === PlainRecorder.supported;
  readonly mimeType: string;
  constructor(_stream: MediaStream, { mimeType = "" }: MediaRecorderOptions) {
    this.mimeType = mimeType;
  }
}
afterEach(() => vi.unstubAllGlobals());

test.each([
  ["audio/webm;codecs=opus", "audio/webm;codecs=opus", /\.webm$/],
  ["", "audio/ogg;codecs=opus", /\.ogg$/],
])("where %j can be asked for, a recording is %s", (supported, type, name) => {
  PlainRecorder.supported = supported;
  vi.stubGlobal("MediaRecorder", PlainRecorder);
  const recorder = soundRecorder({} as MediaStream);
  const sound = recordedSound(recorder, [
    new Blob(["x"], { type: recorder.mimeType || "audio/ogg;codecs=opus" }),
  ]);
  expect(sound.type).toBe(type);
  expect(voiceNoteName(sound.type)).toMatch(name);
});
