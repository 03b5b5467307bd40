import type { TeamRecord } from "../../api/contract/records.ts";
import { localize } from "../../i18n/localize.ts";
import { keepLocalEntry, readLocalEntry } from "../../store/device/localEntries.ts";
import { withKnownSeal } from "../sync/sealMarks.ts";

/** What reads notes through the server, and so takes them out of their encryption. */
export type ServerReader = "ai" | "voice";

type Workspace = Pick<TeamRecord, "id" | "encrypted">;

const questions: Record<ServerReader, string> = {
  ai: "Your notes are end-to-end encrypted. Ruvel AI sends your request and the pages it reads through Ruvel's server to the AI model, so those leave the encryption. To keep everything encrypted, use your own API key in the agent's settings. Use Ruvel AI?",
  voice:
    "Your notes are end-to-end encrypted. Ruvel Voice sends your recording and its words through Ruvel's server to the speech service, so those leave the encryption. To keep everything encrypted, choose Use my own API keys instead in Settings. Use Ruvel Voice?",
};

const storageKey = (team: Workspace, kind: ServerReader) => `norvi-server-reads:${kind}:${team.id}`;

/** Whether the person agreed, or there is nothing to agree to. */
export function serverReadsAllowed(team: Workspace | null | undefined, kind: ServerReader): boolean {
  return !team || !withKnownSeal(team).encrypted || readLocalEntry(storageKey(team, kind)) === "1";
}

/** The same, asking the person who has not agreed yet. */
export function confirmServerReads(team: Workspace | null | undefined, kind: ServerReader): boolean {
  if (!team || serverReadsAllowed(team, kind)) return true;
  if (!window.confirm(localize(questions[kind]))) return false;
  keepLocalEntry(storageKey(team, kind), "1");
  return true;
}
