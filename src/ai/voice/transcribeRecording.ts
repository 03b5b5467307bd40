import { apiPath } from "../../api/apiClient.ts";
import type { TeamRecord } from "../../api/contract/records.ts";
import type { AccountContextValue } from "../../cloud/account/accountContext.ts";
import { confirmServerReads, serverReadsAllowed } from "../../cloud/voice/serverReads.ts";
import { hostedVoiceTeam, readVoiceSettings, type VoiceSettings } from "../../cloud/voice/voiceSettings.ts";
import { polishWithOwnKey, spokenLanguage, transcribeWithOwnKey } from "./ownKeyVoice.ts";

type Account = Pick<AccountContextValue, "api" | "config" | "activeTeam" | "cloudTeam">;

/** The workspace whose server writes speech out; null where the person's own keys do. */
const serverTeam = (account: Account, { ownKeys }: VoiceSettings): TeamRecord | null =>
  ownKeys ? null : hostedVoiceTeam(account);

/** What has to be set up before anything can be written out; nothing when all is there. */
export function findMissingKey(account: Account, settings: VoiceSettings): string | undefined {
  return serverTeam(account, settings) || settings.speech.apiKey.trim()
    ? undefined
    : "Add a speech-to-text API key in Settings → Voice notes.";
}

/** The words of a recording. Fails with a sentence for the person. */
export async function transcribeRecording(account: Account, audio: Blob): Promise<string> {
  const settings = await readVoiceSettings();
  const team = serverTeam(account, settings);
  if (team && confirmServerReads(team, "voice")) {
    const { text } = await account.api.transcribe(team.id, audio, spokenLanguage(settings));
    return text;
  }
  if (team && !settings.speech.apiKey.trim())
    throw new Error(
      "Add your own speech-to-text key in Settings to write out recordings in an encrypted workspace.",
    );
  return transcribeWithOwnKey(audio, settings);
}

/** A dictation as tidy notes; empty when nothing came back. */
export async function polishDictation(account: Account, text: string, seconds: number): Promise<string> {
  const settings = await readVoiceSettings();
  const team = serverTeam(account, settings);
  if (!team || !serverReadsAllowed(team, "voice")) return polishWithOwnKey(text, settings);
  const path = apiPath`/api/teams/${team.id}/voice/polish`;
  const answer = (await account.api.post(path, { text, seconds })) as { text: string };
  return answer.text;
}
