import { useEffect } from "react";
import { type AccountContextValue, useAccount } from "../../cloud/account/accountContext.ts";
import { readVoiceSettings, type VoiceSettings } from "../../cloud/voice/voiceSettings.ts";
import { canRecordSound } from "../../editor/kinds/file/soundRecording.ts";
import { followEvent } from "../../platform/windowEvents.ts";
import { findMissingKey } from "./transcribeRecording.ts";

/** What was read last: keys lie sealed, and a press of the space bar can't wait for them. */
let known: { account: AccountContextValue; settings: VoiceSettings } | null = null;

/** Whether speech would become text now. Only then a blank on an empty line begins a dictation. */
export const canDictate = (): boolean =>
  known !== null && canRecordSound() && !findMissingKey(known.account, known.settings);

/** Keeps the answer of `canDictate` up to date. */
export function useDictationReadiness(): void {
  const account = useAccount();
  useEffect(() => {
    let isCurrent = true;
    const read = () =>
      void readVoiceSettings().then((settings) => {
        if (isCurrent) known = { account, settings };
      });
    read();
    const unfollow = followEvent("norvi:voice-settings", read);
    return () => {
      isCurrent = false;
      unfollow();
    };
  }, [account]);
}
