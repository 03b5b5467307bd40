import { keepDeviceSecret, readDeviceSecret } from "../../../cloud/vault/deviceSecrets.ts";
import { keepLocalEntry, readLocalRecord } from "../../../store/device/localEntries.ts";
import type { AgentSettings } from "../agentRecords.ts";
import {
  type AgentProviderPreset,
  agentProviderPresets,
  companyAt,
  quickModels,
  trimBaseUrl,
} from "../models/providers.ts";

/*
 * How the agent runs for one person on this device. `userId` is empty while nobody is signed in. Keys are sealed, each
 * for the host that it was entered for: another provider never gets it.
 */

const storageKey = (userId: string) => (userId ? `norvi.agent:${userId}` : "norvi.agent");

function secretName(userId: string, baseUrl: string): string {
  const address = trimBaseUrl(baseUrl);
  return `agent:${userId}:${/^https?:/i.test(address) && URL.canParse(address) ? new URL(address).origin : address}`;
}

const [first] = agentProviderPresets;
const defaults: AgentSettings = {
  source: "ruvel",
  provider: first.name,
  kind: first.kind,
  baseUrl: first.baseUrl,
  model: first.model,
  apiKey: "",
  webSearch: true,
  fastModel: "",
  editModel: "",
  effort: "",
};

/** A key is typed letter by letter, and the last one counts. */
let writing: Promise<unknown> = Promise.resolve();

export async function readAgentSettings(userId: string): Promise<AgentSettings> {
  await writing;
  const stored = readLocalRecord(storageKey(userId));
  const isSound = ([name, value]: [string, unknown]) =>
    typeof value === typeof defaults[name as keyof AgentSettings];
  const settings: AgentSettings = {
    ...defaults,
    ...Object.fromEntries(Object.entries(stored).filter(isSound)),
  };
  if (settings.apiKey) {
    // Once keys stood in the record, and whoever had one used it.
    const old = { ...settings, source: stored.source === "ruvel" ? "ruvel" : "own" } as const;
    await writeAgentSettings(userId, old);
    return old;
  }
  return { ...settings, apiKey: await readDeviceSecret(secretName(userId, settings.baseUrl)) };
}

/** What the device refuses to keep lasts as long as the page. */
export async function writeAgentSettings(userId: string, settings: AgentSettings): Promise<void> {
  const { apiKey, ...rest } = settings;
  keepLocalEntry(storageKey(userId), JSON.stringify(rest));
  writing = writing.then(() => keepDeviceSecret(secretName(userId, settings.baseUrl), apiKey));
  await writing;
}

/** The settings with another provider, and the key that was entered for it before. */
export async function withProvider(
  userId: string,
  settings: AgentSettings,
  preset: AgentProviderPreset,
): Promise<AgentSettings> {
  await writing;
  const { name, kind, baseUrl, model, editModel = "" } = preset;
  const apiKey = await readDeviceSecret(secretName(userId, baseUrl));
  const chosen = { provider: name, kind, baseUrl, model: model || settings.model, editModel, fastModel: "" };
  return { ...settings, ...chosen, apiKey };
}

/** The settings with an address that was typed. A key that was typed before any address was meant for this one. */
export async function withAddress(
  userId: string,
  settings: AgentSettings,
  baseUrl: string,
): Promise<AgentSettings> {
  const isFirst = trimBaseUrl(settings.baseUrl) === "";
  await writing;
  const known = await readDeviceSecret(secretName(userId, baseUrl));
  if (isFirst && settings.apiKey) {
    await keepDeviceSecret(secretName(userId, ""), "");
    return { ...settings, baseUrl };
  }
  return { ...settings, baseUrl, apiKey: known };
}

/** The model for writing help. */
export function fastModelOf({ fastModel, baseUrl, model }: AgentSettings): string {
  const company = companyAt(baseUrl);
  return fastModel.trim() || (company && quickModels[company]) || model;
}
