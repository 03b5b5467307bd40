import type { TeamRecord } from "../../api/contract/records.ts";
import { sendEvent } from "../../platform/windowEvents.ts";
import { readLocalRecord } from "../../store/device/localEntries.ts";
import type { AccountState } from "../account/accountContext.ts";
import { keepDeviceSecret, readDeviceSecret } from "../vault/deviceSecrets.ts";
import {
  type PolishKind,
  type ProviderPreset,
  polishProviderPresets,
  type SpeechKind,
  speechProviderPresets,
} from "./voiceProviders.ts";

interface VoiceProvider<Kind extends string> {
  kind: Kind;
  baseUrl: string;
  model: string;
  /** The person's own key for the service. */
  apiKey: string;
}

/** How this device turns speech into text. */
export interface VoiceSettings {
  /** The language spoken, empty to let the service find out. */
  speech: VoiceProvider<SpeechKind> & { language: string };
  polish: VoiceProvider<PolishKind>;
  /** Uses the person's own providers in place of the product's server. */
  ownKeys: boolean;
  /** Offers meeting notes when the desktop shell notices a call. */
  detectMeetings: boolean;
}

const storageKey = "norvi.voice";
const secretNames = { speech: "voice-speech", polish: "voice-polish" } as const;

type StoredSettings = {
  speech?: Partial<VoiceSettings["speech"]>;
  polish?: Partial<VoiceSettings["polish"]>;
  ownKeys?: unknown;
  detectMeetings?: unknown;
};

/** Keys are typed letter by letter, and the last letter counts. */
let keeping: Promise<unknown> = Promise.resolve();

const readStored = (): StoredSettings => readLocalRecord(storageKey);

/** What of a preset becomes a setting. */
export const chosenProvider = <Kind extends string>({ kind, baseUrl, model }: ProviderPreset<Kind>) => ({
  kind,
  baseUrl,
  model,
});

/** The settings of this device, with the keys that it keeps sealed apart from them. */
export async function readVoiceSettings(): Promise<VoiceSettings> {
  await keeping;
  const stored = await sealOldKeys(readStored());
  const [speech, polish] = [
    chosenProvider<SpeechKind>(speechProviderPresets[0]),
    chosenProvider<PolishKind>(polishProviderPresets[0]),
  ];
  const [speechKey, polishKey] = await Promise.all([
    readDeviceSecret(secretNames.speech),
    readDeviceSecret(secretNames.polish),
  ]);
  return {
    speech: { ...speech, language: "", ...stored.speech, apiKey: speechKey || stored.speech?.apiKey || "" },
    polish: { ...polish, ...stored.polish, apiKey: polishKey || stored.polish?.apiKey || "" },
    ownKeys: stored.ownKeys === true,
    detectMeetings: stored.detectMeetings !== false,
  };
}

/** Moves keys that were once stored in the clear to where they are sealed. */
async function sealOldKeys(stored: StoredSettings): Promise<StoredSettings> {
  let rest = stored;
  for (const part of ["speech", "polish"] as const) {
    const { apiKey, ...provider } = stored[part] ?? {};
    if (!apiKey || !(await keepDeviceSecret(secretNames[part], apiKey))) continue;
    rest = { ...rest, [part]: provider };
  }
  try {
    if (rest !== stored) localStorage.setItem(storageKey, JSON.stringify(rest));
  } catch {
    // The next reading tries again.
  }
  return rest;
}

/** Rejects when the browser refuses to store them. */
export async function saveVoiceSettings(settings: VoiceSettings): Promise<void> {
  const { apiKey: speechKey, ...speech } = settings.speech;
  const { apiKey: polishKey, ...polish } = settings.polish;
  localStorage.setItem(storageKey, JSON.stringify({ ...settings, speech, polish }));
  const keep = async () => {
    await keepDeviceSecret(secretNames.speech, speechKey);
    await keepDeviceSecret(secretNames.polish, polishKey);
  };
  const kept = keeping.then(keep);
  keeping = kept.catch(() => {});
  await kept;
  sendEvent("norvi:voice-settings");
}

/**
 * The workspace through which the server turns speech into text: the open one, else the cloud copy. Null where the
 * server has no speech service; one that is out of reach may have.
 */
export function hostedVoiceTeam({
  config,
  activeTeam,
  cloudTeam,
}: Pick<AccountState, "config" | "activeTeam" | "cloudTeam">): TeamRecord | null {
  const team = activeTeam ?? cloudTeam;
  return team?.canWrite && (!config || config.voice) ? team : null;
}
