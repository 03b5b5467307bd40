import type { AccountContextValue } from "../../cloud/account/accountContext.ts";
import { confirmServerReads } from "../../cloud/voice/serverReads.ts";
import { writeOnAt } from "../../editor/list/operations/writeOn.ts";
import type { Unsubscribe } from "../../platform/desktopBridge.ts";
import { merging } from "../../store/merging.ts";
import type { WorkspaceStore } from "../../store/workspace/workspaceStore.ts";
import type { AgentSettings, AgentSpend } from "../agent/agentRecords.ts";
import { addUsage, noSpend } from "../agent/agentSpend.ts";
import { messageText } from "../agent/chats/messages.ts";
import type { ModelSource } from "../agent/modelContract.ts";
import { uniqueSources } from "../agent/models/replyParts.ts";
import { readAgentSettings } from "../agent/settings/agentSettings.ts";
import { hostedAiTeam, resolveAgentProvider, usesHostedAi } from "../agent/settings/hostedAi.ts";
import { AnswerInPage } from "./answerInPage.ts";
import { askAboutText, type TextMode, textMessage } from "./askAboutText.ts";
import { writeAtLine, writeAtLineMessage } from "./writeAtLine.ts";
import { captureWritingContext, selectCapturedRange, type WritingContext } from "./writingContext.ts";

export interface WritingSurroundings {
  store: WorkspaceStore;
  account: AccountContextValue;
  /** The page in front of the person; empty when there is none. */
  openPageId(): string;
}

type WritingMode = TextMode | "write";

/** What an answer came with. */
interface WritingOutcome {
  sources: readonly ModelSource[];
  spend: AgentSpend;
}

export interface WritingState {
  /** What it was called for; null while it is closed. */
  context: WritingContext | null;
  isRunning: boolean;
  isSearching: boolean;
  /** The answer so far; one that is written into the page stands there. */
  streamed: string;
  error: string;
  /** An answer that waits to be taken. */
  result: (WritingOutcome & { text: string }) | null;
  /** What an answer in the page came with. */
  written: WritingOutcome | null;
  /** The blocks of an answer that is being written. */
  growingIds: readonly string[];
}

const closed: WritingState = {
  context: null,
  isRunning: false,
  isSearching: false,
  streamed: "",
  error: "",
  result: null,
  written: null,
  growingIds: [],
};

/** What was asked last, and how it is answered. */
interface WritingRequest {
  context: WritingContext;
  text: string;
  settings: AgentSettings;
  /** By the server's own AI. */
  isHosted: boolean;
  signal: AbortSignal;
}

/** So often an answer is brought into the page while it comes. */
const writingPause = 150;

/** The server's own AI has no price for the person. */
const withoutPrice = (spend: AgentSpend, isHosted: boolean): AgentSpend =>
  isHosted ? { ...spend, cost: 0, unpriced: true } : spend;

/** The AI at the cursor: one request at a time, from the call for it until its answer was taken or let go. */
export class WritingDesk {
  #state = closed;
  readonly #listeners = new Set<() => void>();
  #controller: AbortController | undefined;
  #answer: AnswerInPage | undefined;
  #last: { mode: WritingMode; text: string } | undefined;

  constructor(public surroundings: WritingSurroundings) {}

  get state(): WritingState {
    return this.#state;
  }

  subscribe = (listener: () => void): Unsubscribe => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  #set(change: Partial<WritingState>): void {
    this.#state = { ...this.#state, ...change };
    for (const listener of [...this.#listeners]) listener();
  }

  /** Lets an answer go that was undone or whose page was deleted. What this answers ends all. */
  begin(): () => void {
    const unfollow = this.surroundings.store.subscribe(() => {
      if (this.#answer?.isGone) this.finish();
    });
    return () => {
      unfollow();
      this.stop();
    };
  }

  /** Opens at a text. What was under way elsewhere stops, and what it wrote stays. */
  open(element: HTMLElement): void {
    const { store, openPageId } = this.surroundings;
    if (!store.workspace) return;
    this.stop();
    const context = captureWritingContext(element, store.workspace, openPageId());
    this.#answer = context.target && new AnswerInPage(store, context.target);
    const error = context.isSecret
      ? "This text is behind your notes password, so Ruvel AI doesn't read it."
      : "";
    this.#set({ ...closed, context, error });
  }

  /** What came so far stays. */
  stop = (): void => this.#controller?.abort();

  /** Leaves an answer in the page as it is. */
  finish = (): void => {
    this.stop();
    this.#answer = undefined;
    this.#set(closed);
  };

  /** The same for whoever presses a button for it, and writes on behind the answer. */
  accept = (): void => {
    const last = this.#answer?.blocks.at(-1);
    this.finish();
    if (last) writeOnAt(document, last.id);
  };

  close = (): void => {
    const { context } = this.#state;
    this.finish();
    if (context) selectCapturedRange(context);
  };

  /** Brings the empty line back. */
  discard = (): void => {
    const answer = this.#answer;
    const line = this.#state.context?.target?.original;
    answer?.takeBack();
    this.finish();
    if (line) writeOnAt(document, line.id);
  };

  retry = (): void => {
    if (this.#last) void this.run(this.#last.mode, this.#last.text);
  };

  async run(mode: WritingMode, text: string): Promise<void> {
    const { context } = this.#state;
    if (!context || context.isSecret) return;
    this.stop();
    const controller = new AbortController();
    const { signal } = controller;
    this.#controller = controller;
    this.#last = { mode, text };
    const { account } = this.surroundings;
    const own = await readAgentSettings(account.user?.id ?? "");
    const settings = resolveAgentProvider(own, account);
    if (signal.aborted) return;
    if (!settings) {
      this.#set({ error: "Set up the Ruvel agent first, in the agent's settings." });
      return;
    }
    const isHosted = usesHostedAi(own, account);
    if (isHosted && !confirmServerReads(hostedAiTeam(account), "ai")) return;

    this.#set({ isRunning: true, error: "", result: null, written: null, streamed: "" });
    const request = { context, text, settings, isHosted, signal };
    try {
      if (mode !== "write") await this.#ask(mode, request);
      else if (this.#answer) await this.#write(this.#answer, request);
    } catch (error) {
      if (!signal.aborted) this.#set({ error: error instanceof Error ? error.message : String(error) });
    } finally {
      if (this.#controller === controller)
        this.#set({ isRunning: false, isSearching: false, growingIds: [] });
    }
  }

  /** Asks for a text that the person looks at before they take it. */
  async #ask(mode: TextMode, { context, text, settings, isHosted, signal }: WritingRequest): Promise<void> {
    const { store } = this.surroundings;
    if (!store.workspace) return;
    const message = textMessage(store.workspace, context, mode, text);
    const show = (streamed: string) => !signal.aborted && this.#set({ streamed });
    const { parts, sources, usage } = await askAboutText(settings, message, mode, show, signal);
    if (signal.aborted) return;
    const spend = withoutPrice(addUsage(noSpend, usage), isHosted);
    this.#set({ result: { text: messageText({ role: "assistant", parts }).trim(), sources, spend } });
  }

  /** Lets an answer grow in the page. */
  async #write(
    answer: AnswerInPage,
    { context, text: request, settings, isHosted, signal }: WritingRequest,
  ): Promise<void> {
    const { store } = this.surroundings;
    // Whatever is written after the first piece is joined with what others do.
    await merging.fetch();
    if (!store.workspace) return;
    const message = writeAtLineMessage(store.workspace, context, answer, request);
    let [latest, sources, spend]: [string, ModelSource[], AgentSpend] = ["", [], noSpend];
    let timer: ReturnType<typeof setTimeout> | undefined;
    const place = () => {
      timer = undefined;
      if (!latest || answer.isGone) return;
      if (!answer.write(latest)) this.stop();
      else if (!signal.aborted) this.#set({ growingIds: answer.blocks.map(({ id }) => id) });
    };
    try {
      latest = await writeAtLine(
        settings,
        message,
        {
          onText: (text) => {
            latest = text;
            timer ??= setTimeout(place, writingPause);
          },
          onSearching: (isSearching) => {
            if (isSearching !== this.#state.isSearching && !signal.aborted) this.#set({ isSearching });
          },
          onSources: (found) => {
            sources = [...sources, ...found];
          },
          onUsage: (usage) => {
            spend = addUsage(spend, usage);
          },
        },
        signal,
      );
    } finally {
      clearTimeout(timer);
      place();
      if (this.#answer === answer && !answer.isGone) {
        const written = { sources: uniqueSources(sources), spend: withoutPrice(spend, isHosted) };
        this.#set({ written });
      }
    }
  }

  /** Puts the answer where the cursor was, or in place of what was selected. */
  insert = (): void => {
    const { context, result } = this.#state;
    if (!context || !result) return;
    const { element, selected, before } = context;
    const { text } = result;
    if (text && !element.isConnected) {
      void navigator.clipboard?.writeText(text).catch(() => {});
      this.#set({
        error:
          "That paragraph isn't on screen any more, so the text is copied instead: paste it where you want it.",
      });
      return;
    }
    this.close();
    if (!text) return;
    const needsSpace = !selected && before !== "" && !/\s$/.test(before) && !text.includes("\n");
    pasteText(element, needsSpace ? ` ${text}` : text);
  };
}

/** The editor makes blocks of lines, as it does with whatever people paste. */
function pasteText(element: HTMLElement, text: string): void {
  const clipboardData = new DataTransfer();
  clipboardData.setData("text/plain", text);
  const isFree = element.dispatchEvent(
    new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true }),
  );
  // Nobody took it: the field of some code takes plain text by itself, and only from real clipboards.
  if (isFree && element instanceof HTMLTextAreaElement) document.execCommand("insertText", false, text);
}
