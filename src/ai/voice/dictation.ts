/*
 * Runs one dictation from microphone to text: look for an obstacle, record, transcribe, polish if
 * asked, then hand over the words and close.
 */
import type { AccountContextValue } from "../../cloud/account/accountContext.ts";
import { readVoiceSettings } from "../../cloud/voice/voiceSettings.ts";
import { localize } from "../../i18n/localize.ts";
import { captureVoice } from "./captureSound.ts";
import { SpeechRecording } from "./speechRecording.ts";
import { findMissingKey, polishDictation, transcribeRecording } from "./transcribeRecording.ts";

interface DictationHost {
  /**
   * A function, so each step takes the account as it is by then.
   */
  account(): AccountContextValue;
  onText(text: string): void;
  onClose(): void;
}

/** Words as they are spoken, or tidied into notes when they are `polished`. */
export function startDictation(isPolished: boolean, host: DictationHost): SpeechRecording {
  const polish = async (text: string, seconds: number, isWanted: () => boolean): Promise<string> => {
    const account = host.account();
    try {
      return (await polishDictation(account, text, seconds)) || text;
    } catch (error) {
      // After a cancel no notice appears, and the caller drops the text.
      if (!isWanted()) return text;
      // What was said counts for more than how it reads.
      const reason = localize(error instanceof Error ? error.message : String(error)).replace(/\.*$/, ".");
      // The reason ends in one full stop by now, whether it came with none or three.
      account.notify(localize("{0} Added the plain transcript.", reason), "error");
      return text;
    }
  };
  const dictation = new SpeechRecording({
    findObstacle: async () => findMissingKey(host.account(), await readVoiceSettings()),
    open: captureVoice,
    async writeOut(audio, seconds, isWanted) {
      const text = (await transcribeRecording(host.account(), audio)).trim();
      if (!isWanted()) return;
      if (!text) throw new Error("No speech was heard. Try again a little closer to the microphone.");
      // `dictation` is already set here, as nothing is written out before `start` below.
      if (isPolished) dictation.set({ stage: "polishing" });
      const words = isPolished ? await polish(text, seconds, isWanted) : text;
      // Asked again, because polishing takes time in which the person may cancel.
      if (!isWanted()) return;
      host.onText(words);
      host.onClose();
    },
  });
  void dictation.start();
  return dictation;
}
