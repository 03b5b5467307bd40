/*
 * Carries one run of the agent from the request to its end and keeps the chat's state on the desk
 * in step with it. runChat marks the chat busy, records the messages and hands runAgent a set of
 * callbacks, through which drafts, usage, sources, built pages and questions come back into the
 * run's state. One abort signal ties it together: it stops the agent, refuses an open question and
 * keeps a stopped run from showing an error.
 */
import { reportOnboardingStep } from "../../../cloud/onboarding/reportOnboardingStep.ts";
import type { AgentRunCallbacks, OpenPage } from "../../agent/agentHost.ts";
import type { AgentMessage, AgentSettings } from "../../agent/agentRecords.ts";
import { addUsage } from "../../agent/agentSpend.ts";
import type { ChangeProposal } from "../../agent/changeProposal.ts";
import type { ModelDraft } from "../../agent/modelContract.ts";
import { AgentPausedError } from "../../agent/run/agentPausedError.ts";
import { firstBuildPrompt } from "../../agent/run/firstBuildPrompt.ts";
import { runAgent } from "../../agent/run/runAgent.ts";
import { endFirstBuild } from "../firstBuild/endFirstBuild.ts";
import type { AgentDesk } from "./agentDesk.ts";
import { pickedPage, toldPage } from "./agentTarget.ts";
import { toolHost } from "./toolHost.ts";

/** A reply comes in hundreds of pieces each second; so often it is drawn. */
const draftPause = 100;

/** Hands on the latest draft now and then, until `end`. */
function draftsFor(desk: AgentDesk, chatId: string) {
  let latest: ModelDraft | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const show = () => {
    timer = undefined;
    // Takes the draft that is newest when the timer fires, so those in between are never drawn.
    desk.changeRun(chatId, () => ({ draft: latest }));
  };
  return {
    add: (draft: ModelDraft) => {
      latest = draft;
      // Starts a timer only when none is waiting. Drafts at 0, 30 and 90 ms share the first timer,
      // and at about 100 ms the one from 90 ms is drawn.
      timer ??= setTimeout(show, draftPause);
    },
    // Only drops the waiting timer; a later draft may start a new one.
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
      // Unhooked with the answer, so that a later stop does not refuse this card again.
      signal.removeEventListener("abort", refuse);
      desk.changeRun(chatId, () => ({ proposal: null }));
      resolve(yes);
    };
    const refuse = () => answer(false);
    // A signal that is already aborted fires no further event, so a listener added now would wait
    // forever.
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
  // Taken once, before the first await: the run keeps the target and selection it was sent with,
  // also when the person moves on.
  const picked = store.workspace && pickedPage(store.workspace, targetId, blockIds);
  const open = currentPage();
  // Lays the present title over the place and keeps its selection, which toldPage does not return.
  // When the page can no longer be found, the earlier values stay.
  const renamed = <Place extends OpenPage>(place: Place | null | undefined) =>
    place ? { ...place, ...(store.workspace && toldPage(store.workspace, place.id)) } : undefined;
  const began = performance.now();
  // Where this run's changes begin in the list. With three applied before, endFirstBuild takes
  // those from index 3 on.
  const appliedBefore = desk.run(chatId).applied.length;
  const controller = new AbortController();
  const { signal } = controller;
  const drafts = draftsFor(desk, chatId);
  desk.changeRun(chatId, () => ({
    error: "",
    isPaused: false,
    sources: [],
    isBusy: true,
    controller,
    appliedBefore,
  }));
  desk.record(chatId, messages);

  const callbacks: AgentRunCallbacks = {
    onMessages: (list) => {
      // A draft still waiting would otherwise be drawn again after the finished messages are
      // recorded.
      drafts.end();
      desk.record(chatId, list);
    },
    onDraft: drafts.add,
    onUsage: (usage) => desk.changeRun(chatId, ({ spent }) => ({ spent: addUsage(spent, usage) })),
    onSources: (list) => desk.changeRun(chatId, ({ sources }) => ({ sources: [...sources, ...list] })),
    confirm: async (proposal) => isFirstBuild || askPerson(desk, chatId, proposal, signal),
    onBuilt: (pageId) => {
      desk.changeRun(chatId, ({ built }) => ({ built: [...built, pageId] }));
      // The page is noted in any case, but opened only while its chat is in view and the run has
      // not been stopped.
      if (chatId === desk.state.chatId && !signal.aborted) onOpenPage(pageId);
    },
  };

  try {
    const answered = await runAgent({
      settings,
      messages,
      host: toolHost(desk, chatId),
      callbacks,
      signal,
      // A function, so that each call gives the titles as they are then, also after a page was
      // renamed during the run.
      places: () => ({ picked: renamed(picked), open: renamed(open) }),
      extraPrompt: isFirstBuild ? firstBuildPrompt : "",
    });
    const duration = performance.now() - began;
    if (isFirstBuild) endFirstBuild(desk, { chatId, asked: messages, answered, duration });
  } catch (error) {
    // After a stop the failure is not shown or reported.
    if (!signal.aborted) {
      if (isFirstBuild) reportOnboardingStep(account.api, "failed");
      const message = error instanceof Error && error.message ? error.message : String(error);
      desk.changeRun(chatId, () => ({ error: message, isPaused: error instanceof AgentPausedError }));
    }
  } finally {
    // Comes before the state is cleared for good, since a late timer would put a draft into a chat
    // that is no longer busy.
    drafts.end();
    desk.changeRun(chatId, () => ({ isBusy: false, proposal: null, controller: null, draft: null }));
  }
}
