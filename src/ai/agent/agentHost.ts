import type { Refusal } from "../../model/changeGate.ts";
import type { MediaRef, Workspace } from "../../model/records.ts";
import type { ToolContext } from "../tools/tool.ts";
import type { AgentMessage, ModelUsage } from "./agentRecords.ts";
import type { ChangeProposal } from "./changeProposal.ts";
import type { ModelDraft, ModelSource } from "./modelContract.ts";

/** The open workspace as a run of the agent reaches it. */
export interface AgentToolHost {
  /** The newest workspace, whole. */
  workspace(): Workspace;
  /** For whom the tools work now. */
  context(): ToolContext;
  readonly readOnly: boolean;
  /**
   * One `store.update` by the agent, with a step of undo of its own. The chat remembers the workspaces before and
   * after it, for "Undo last change". Answers what the change handed out, or why it was refused.
   */
  update<Result>(change: (workspace: Workspace) => readonly [Workspace, Result]): Result | Refusal;
  /** Takes the chat's last change back; answers why that was not possible, or nothing. */
  undo?(): string | undefined;
  /** Downloads a picture, as a data URL; only the desktop program can. It fails with a message for the model. */
  fetchImage?(url: string): Promise<string>;
  /** Puts a data URL among the files of the workspace. */
  storeImage?(dataUrl: string): Promise<MediaRef>;
}

/** What a run tells while it goes on. */
export interface AgentRunCallbacks {
  /** The whole conversation, each time it grows. */
  onMessages(messages: AgentMessage[]): void;
  onDraft(draft: ModelDraft): void;
  /** After every call of a model, also of those whose reply is not used. */
  onUsage(usage: ModelUsage): void;
  onSources(sources: ModelSource[]): void;
  /** Shows a change and waits for the answer; the end of the run answers no. */
  confirm(proposal: ChangeProposal): Promise<boolean>;
  /** A change was applied, and this page shows it. */
  onBuilt(pageId: string): void;
}

/** The page, or that of a database row, in front of the person. */
export interface OpenPage {
  id: string;
  title: string;
  /** For a row: the page that holds its database. */
  heldBy?: { id: string; title: string };
}

/** The page that a person picked for the agent to work in. */
export interface PickedPage extends OpenPage {
  /** Blocks that they selected on it, as lines of block Markdown. */
  selection?: string;
}
