/*
 * Puts the error of the chat in view into words for support and posts them. errorReport gathers
 * the error, the provider, the last written request and the latest failed steps, and takes the
 * known keys out of the chat's texts before it shortens them. reportAgentError adds the version
 * and the team, then either notes which error was reported or shows a toast.
 */
import { appVersion } from "../../../platform/appVersion.ts";
import { withoutKey } from "../../agent/models/providerErrors.ts";
import { hostedProvider } from "../../agent/models/providers.ts";
import { linesOf } from "../../agent/models/replyParts.ts";
import { usesHostedAi } from "../../agent/settings/hostedAi.ts";
import type { AgentDesk } from "./agentDesk.ts";

/**
 * Counted as slice counts, in UTF-16 units. Five steps of 400 and a request of 1500 make 3500,
 * which leaves under 1500 of the 5000 for the error and the headings. The error stands first and
 * has no limit of its own in the message, so a long one pushes out what follows.
 */
const longest = { message: 5000, request: 1500, step: 400, subject: 120 };
const mostSteps = 5;

/** What support is told of the error in view. Keys never go with it, also where a provider repeats one. */
function errorReport(desk: AgentDesk): { subject: string; message: string } {
  const { settings } = desk.state;
  const { messages, error } = desk.run();
  const isHosted = settings !== undefined && usesHostedAi(settings, desk.surroundings.account);
  const secrets = [settings?.apiKey ?? "", desk.surroundings.account.api.token ?? ""];
  const withoutKeys = (text: string) => secrets.reduce((rest, apiKey) => withoutKey(rest, { apiKey }), text);

  // A user message without any text part is passed over.
  const request = messages.findLast(
    ({ role, parts }) => role === "user" && parts.some(({ type }) => type === "text"),
  );
  const failed = messages
    .flatMap(({ parts }) =>
      parts.flatMap((part) =>
        // A cut through a key would leave half of it.
        part.type === "tool_result" && part.isError ? [withoutKeys(part.content).slice(0, longest.step)] : [],
      ),
    )
    .slice(-mostSteps);
  const parts = [
    `Error: ${withoutKeys(error)}`,
    `Provider: ${isHosted ? hostedProvider : settings?.provider}`,
    request && `Last request:\n${withoutKeys(linesOf(request)).slice(0, longest.request)}`,
    failed.length > 0 && `Failed steps:\n${failed.join("\n---\n")}`,
  ];
  return {
    subject: `Ruvel AI: ${withoutKeys(error).slice(0, longest.subject)}`,
    message: parts.filter(Boolean).join("\n\n").slice(0, longest.message),
  };
}

/** Sends the error in view to support. */
export async function reportAgentError(desk: AgentDesk): Promise<void> {
  // Read before the await, so that reportedError names the error that was sent, even if the run
  // shows another by then.
  const { error } = desk.run();
  const { account, showToast } = desk.surroundings;
  const teamId = (account.activeTeam ?? account.cloudTeam)?.id;
  try {
    await account.api.post("/api/support", { kind: "ai_error", ...errorReport(desk), appVersion, teamId });
    desk.set({ reportedError: error });
  } catch (failure) {
    showToast((failure instanceof Error && failure.message) || "Could not send the report", "error");
  }
}
