import type { AppliedChange } from "../tools/appliedChange.ts";
import type { AgentMessage, AgentSpend } from "./agentRecords.ts";
import { noSpend } from "./agentSpend.ts";
import type { ChangeProposal } from "./changeProposal.ts";
import type { ModelDraft, ModelSource } from "./modelContract.ts";

/** A change that waits for the person, and how to answer it. */
interface WaitingProposal extends ChangeProposal {
  answer(yes: boolean): void;
}

/** What the panel knows of one chat as long as it is open. */
export interface AgentRunState {
  messages: AgentMessage[];
  isBusy: boolean;
  /** Why the last run ended; empty when it did not fail. */
  error: string;
  /** The run only paused, and can go on. */
  isPaused: boolean;
  proposal: WaitingProposal | null;
  /** Of the current run. */
  sources: ModelSource[];
  /** Ids of the pages that this chat built or changed, in order. */
  built: string[];
  /** Oldest first: "Undo last change" takes the last one. */
  applied: AppliedChange[];
  /** How many of them there were when the last run began. */
  appliedBefore: number;
  controller: AbortController | null;
  draft: ModelDraft | null;
  spent: AgentSpend;
}

export const newAgentRunState = (
  messages: AgentMessage[] = [],
  spent: AgentSpend = noSpend,
): AgentRunState => ({
  messages,
  isBusy: false,
  error: "",
  isPaused: false,
  proposal: null,
  sources: [],
  built: [],
  applied: [],
  appliedBefore: 0,
  controller: null,
  draft: null,
  spent,
});
