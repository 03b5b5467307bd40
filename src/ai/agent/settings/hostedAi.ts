import type { TeamRecord } from "../../../api/contract/records.ts";
import type { AccountContextValue, AccountState } from "../../../cloud/account/accountContext.ts";
import { serverBaseUrl } from "../../../platform/serverAddress.ts";
import type { AgentSettings } from "../agentRecords.ts";
import { hostedProvider } from "../models/providers.ts";

export const hostedAiOffered = ({ config }: Pick<AccountState, "config">): boolean =>
  config?.agent !== undefined;

/** The workspace through which the server's AI answers: the open one, else the person's cloud copy. */
export function hostedAiTeam(
  account: Pick<AccountState, "config" | "activeTeam" | "cloudTeam">,
): TeamRecord | null {
  const team = account.activeTeam ?? account.cloudTeam;
  return hostedAiOffered(account) && team?.canWrite ? team : null;
}

/** Whether the agent runs on the server's AI rather than with a key of the person. */
export const usesHostedAi = ({ source }: AgentSettings, account: Pick<AccountState, "config">): boolean =>
  source === "ruvel" && hostedAiOffered(account);

/** The settings as they are called; null while the person has to set something up. */
export function resolveAgentProvider(
  settings: AgentSettings,
  account: Pick<AccountContextValue, "config" | "activeTeam" | "cloudTeam" | "api">,
): AgentSettings | null {
  if (!usesHostedAi(settings, account)) return settings.apiKey.trim() ? settings : null;
  const [team, { token }] = [hostedAiTeam(account), account.api];
  if (!team || !token) return null;
  return {
    ...settings,
    provider: hostedProvider,
    kind: "openai",
    baseUrl: `${serverBaseUrl() || window.location.origin}/api/teams/${encodeURIComponent(team.id)}/agent`,
    apiKey: token,
    model: "ruvel-build",
    editModel: "ruvel-edit",
    fastModel: "ruvel-edit",
    effort: "",
    webSearch: settings.webSearch && account.config?.agent?.search !== false,
  };
}
