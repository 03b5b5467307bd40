import { reportOnboardingStep } from "../../../cloud/onboarding/reportOnboardingStep.ts";
import type { AgentRunCallbacks } from "../../agent/agentHost.ts";
import type { AgentMessage, AgentSettings } from "../../agent/agentRecords.ts";
import type { FirstBuiltRecord } from "../../agent/agentRequest.ts";
import { addUsage } from "../../agent/agentSpend.ts";
import type { ChangeProposal } from "../../agent/changeProposal.ts";
import type { ModelDraft } from "../../agent/modelContract.ts";
import { linesOf } from "../../agent/models/replyParts.ts";
import { AgentPausedError } from "../../agent/run/agentPausedError.ts";
import { firstBuildPrompt } from "../../agent/run/firstBuildPrompt.ts";
import { runAgent } from "../../agent/run/runAgent.ts";
import { parseSuggestions } from "../firstBuild/parseSuggestions.ts";
import { collectSampleRows } from "../firstBuild/sampleRows.ts";
import type { AgentDesk } from "./agentDesk.ts";
import { pickedPage } from "./agentTarget.ts";
import { toolHost } from "./toolHost.ts";

/** A reply comes in hundreds of pieces each second; so often it is drawn. */
const draftPause = 100;

/** Hands on the latest draft now and then, until `end`. */
function draftsFor(desk: AgentDesk, chatId: string) {
  let latest: ModelDraft | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const show = () => {
    timer = undefined;
    desk.changeRun(chatId, () => ({ draft: latest }));
  };
  return {
    add: (draft: ModelDraft) => {
      latest = draft;
      timer ??= setTimeout(show, draftPause);
    },
    end: () => {
      clearTimeout(timer);
      timer = undefined;
    },
  };
}

/** Shows the card and waits; the end of the run answers no. */
function askPerson(desk: AgentDesk, chatId: string, proposal: ChangeProposal, signal: AbortSignal) {
  return new Promise<boolean>((resolve) => {
    const answer = (yes: boolean) => {
      signal.removeEventListener("abort", refuse);
      desk.changeRun(chatId, () => ({ proposal: null }));
      resolve(yes);
    };
    const refuse = () => answer(false);
    if (signal.aborted) return resolve(false);
    signal.addEventListener("abort", refuse);
    desk.changeRun(chatId, () => ({ proposal: { ...proposal, answer }, draft: null }));
  });
}

interface RunOptions {
  /** Builds at once, without asking before each change. */
  isFirstBuild: boolean;
}

/** Lets the agent work on a chat until it has answered, failed or was stopped. */
export async function runChat(
  desk: AgentDesk,
  chatId: string,
  messages: AgentMessage[],
  settings: AgentSettings,
  { isFirstBuild }: RunOptions = { isFirstBuild: false },
): Promise<void> {
  const { store, account, currentPage, onOpenPage } = desk.surroundings;
  const { targetId, blockIds } = desk.state;
  const began = performance.now();
  const changesBefore = desk.run(chatId).applied.length;
  const controller = new AbortController();
  const { signal } = controller;
  const drafts = draftsFor(desk, chatId);
  desk.changeRun(chatId, () => ({ error: "", isPaused: false, sources: [], isBusy: true, controller }));
  desk.record(chatId, messages);

  const callbacks: AgentRunCallbacks = {
    onMessages: (list) => {
      drafts.end();
      desk.record(chatId, list);
    },
    onDraft: drafts.add,
    onUsage: (usage) => desk.changeRun(chatId, ({ spent }) => ({ spent: addUsage(spent, usage) })),
    onSources: (list) => desk.changeRun(chatId, ({ sources }) => ({ sources: [...sources, ...list] })),
    confirm: async (proposal) => isFirstBuild || askPerson(desk, chatId, proposal, signal),
    onBuilt: (pageId) => {
      desk.changeRun(chatId, ({ built }) => ({ built: [...built, pageId] }));
      if (chatId === desk.state.chatId && !signal.aborted) onOpenPage(pageId);
    },
  };
  const report = (step: Parameters<typeof reportOnboardingStep>[1], ms?: number) => {
    if (isFirstBuild) reportOnboardingStep(account.api, step, ms);
  };

  try {
    const answered = await runAgent({
      settings,
      messages,
      host: toolHost(desk, chatId),
      callbacks,
      signal,
      pickedPage: store.workspace ? pickedPage(store.workspace, targetId, blockIds) : undefined,
      openPage: currentPage(),
      extraPrompt: isFirstBuild ? firstBuildPrompt : "",
    });
    const built = isFirstBuild ? firstBuilt(desk, chatId, messages, answered, changesBefore) : undefined;
    if (built) {
      desk.surroundings.onFirstBuilt(built);
      const hasFailed = answered
        .slice(messages.length)
        .some(({ parts }) => parts.some((part) => part.type === "tool_result" && part.isError));
      report(hasFailed ? "built_retried" : "built_clean", performance.now() - began);
    } else report("failed");
  } catch (error) {
    if (!signal.aborted) {
      report("failed");
      const message = error instanceof Error && error.message ? error.message : String(error);
      desk.changeRun(chatId, () => ({ error: message, isPaused: error instanceof AgentPausedError }));
    }
  } finally {
    drafts.end();
    desk.changeRun(chatId, () => ({ isBusy: false, proposal: null, controller: null, draft: null }));
  }
}

/** What the banner over the page tells of a first build; nothing when none was built. */
function firstBuilt(
  desk: AgentDesk,
  chatId: string,
  asked: readonly AgentMessage[],
  answered: readonly AgentMessage[],
  changesBefore: number,
): FirstBuiltRecord | undefined {
  const { applied, built } = desk.run(chatId);
  const { workspace } = desk.surroundings.store;
  const [request, reply] = [asked.at(-1), answered.at(-1)];
  const pageId = built[0];
  if (!workspace || !pageId || !request || !reply) return undefined;
  return {
    pageId,
    chatId,
    prompt: linesOf(request),
    samples: collectSampleRows(applied.slice(changesBefore), workspace),
    builtAt: Date.now(),
    suggestions: parseSuggestions(linesOf(reply)),
  };
}
