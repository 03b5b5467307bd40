import { reportOnboardingStep } from "../../../cloud/onboarding/reportOnboardingStep.ts";
import type { AgentMessage } from "../../agent/agentRecords.ts";
import { linesOf } from "../../agent/models/replyParts.ts";
import type { AgentDesk } from "../desk/agentDesk.ts";
import type { FirstBuiltRecord } from "./firstBuiltRecord.ts";
import { parseSuggestions } from "./parseSuggestions.ts";
import { collectSampleRows } from "./sampleRows.ts";

/** A first build that ran to its end. */
interface EndedBuild {
  chatId: string;
  /** The chat up to the request. */
  asked: readonly AgentMessage[];
  /** The whole chat. */
  answered: readonly AgentMessage[];
  /** Milliseconds. */
  duration: number;
}

/** What the banner over the page tells of the build; nothing when none was built. */
function firstBuilt(desk: AgentDesk, { chatId, asked, answered }: EndedBuild): FirstBuiltRecord | undefined {
  const { applied, appliedBefore, built } = desk.run(chatId);
  const { workspace } = desk.surroundings.store;
  const [request, reply] = [asked.at(-1), answered.at(-1)];
  const pageId = built[0];
  if (!workspace || !pageId || !request || !reply) return undefined;
  return {
    pageId,
    chatId,
    prompt: linesOf(request),
    samples: collectSampleRows(applied.slice(appliedBefore), workspace),
    builtAt: Date.now(),
    suggestions: parseSuggestions(linesOf(reply)),
  };
}

/** Puts the banner over what was built, and tells the server how it went. */
export function endFirstBuild(desk: AgentDesk, build: EndedBuild): void {
  const { account, onFirstBuilt } = desk.surroundings;
  const built = firstBuilt(desk, build);
  if (!built) {
    reportOnboardingStep(account.api, "failed");
    return;
  }
  onFirstBuilt(built);
  const steps = build.answered.slice(build.asked.length).flatMap(({ parts }) => parts);
  const hasFailed = steps.some((part) => part.type === "tool_result" && part.isError);
  reportOnboardingStep(account.api, hasFailed ? "built_retried" : "built_clean", build.duration);
}
