import type { AccountContextValue } from "../../../cloud/account/accountContext.ts";
import type { Unsubscribe } from "../../../platform/desktopBridge.ts";
import { keepUnsent, readUnsent } from "../../../store/device/useUnsentText.ts";
import type { TeamFileStore } from "../../../store/files/teamFileStore.ts";
import type { WorkspaceStore } from "../../../store/workspace/workspaceStore.ts";
import type { OpenPage } from "../../agent/agentHost.ts";
import type { AgentChat, AgentMessage, AgentSettings } from "../../agent/agentRecords.ts";
import { type AgentRunState, newAgentRunState } from "../../agent/agentRunState.ts";
import {
  type ChatSyncLink,
  deleteRemoteChat,
  scheduleChatUpload,
  syncAgentChats,
} from "../../agent/chats/chatSync.ts";
import { chatTitle } from "../../agent/chats/messages.ts";
import { readSavedChat, readSavedChats, removeSavedChat, saveChat } from "../../agent/chats/savedChats.ts";
import { readAgentSettings, writeAgentSettings } from "../../agent/settings/agentSettings.ts";
import { resolveAgentProvider } from "../../agent/settings/hostedAi.ts";
import type { FirstBuiltRecord } from "../firstBuild/firstBuiltRecord.ts";

/** What the agent works with outside its panel. */
export interface DeskSurroundings {
  store: WorkspaceStore;
  account: AccountContextValue;
  files: TeamFileStore | null;
  workspaceId: string;
  /** Absent where chats stay on the device. */
  chatSync?: ChatSyncLink;
  /** The page, or the row, in front of the person. */
  currentPage(): OpenPage | undefined;
  onOpenPage(pageId: string): void;
  onOpen(): void;
  onFirstBuilt(built: FirstBuiltRecord): void;
  showToast(message: string, kind: "error"): void;
}

/** What the panel shows besides the workspace. */
export interface DeskState {
  view: "chat" | "history" | "settings";
  /** The chat in view. */
  chatId: string;
  /** The chats that were touched since the workspace was opened. */
  runs: Readonly<Record<string, AgentRunState>>;
  /** Those that are kept for this workspace, newest first. */
  chats: readonly AgentChat[];
  /** Undefined until the device has read them. */
  settings: AgentSettings | undefined;
  /** What stands in the message box. */
  text: string;
  /** The page or row to work in; empty for a new page. */
  targetId: string;
  /** Blocks on it that were handed over: nothing else is to change. */
  blockIds: readonly string[];
  /** The error that was sent to support last. */
  reportedError: string;
}

const emptyRun = newAgentRunState();

/** Also where a page has no secure origin, which `randomUUID` asks for. */
function newChatId(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  const digits = Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
  const parts = [
    digits.slice(0, 8),
    digits.slice(8, 12),
    `4${digits.slice(13, 16)}`,
    `a${digits.slice(17, 20)}`,
  ];
  return [...parts, digits.slice(20)].join("-");
}

/**
 * The chats of the open workspace and what the person does with them. It lives as long as the workspace is open,
 * whether the panel is or not: runs go on behind the launcher.
 */
export class AgentDesk {
  #state: DeskState;
  readonly #listeners = new Set<() => void>();
  /** When the chats in `runs` were stored as they stand there. */
  readonly #stored = new Map<string, number>();
  #settings: Promise<AgentSettings> | undefined;
  #hasGreeted = false;
  #hasEnded = false;

  constructor(public surroundings: DeskSurroundings) {
    const chatId = newChatId();
    this.#state = {
      view: "chat",
      chatId,
      runs: { [chatId]: newAgentRunState() },
      chats: [],
      settings: undefined,
      text: readUnsent(this.#unsentKey) ?? "",
      targetId: "",
      blockIds: [],
      reportedError: "",
    };
  }

  get state(): DeskState {
    return this.#state;
  }
  /** Whose chats and keys these are; empty while nobody is signed in. */
  get userId(): string {
    return this.surroundings.account.user?.id ?? "";
  }

  get #unsentKey(): string {
    return `agent:${this.userId}:${this.surroundings.workspaceId}`;
  }

  subscribe = (listener: () => void): Unsubscribe => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  set(change: Partial<DeskState>): void {
    this.#state = { ...this.#state, ...change };
    for (const listener of [...this.#listeners]) listener();
  }

  /** Puts a text into the message box, where it outlasts a reload. */
  write = (text: string): void => {
    this.set({ text });
    keepUnsent(this.#unsentKey, text || null);
  };

  /** The chat as it stands; an empty one when it is not known here. */
  run = (chatId = this.#state.chatId): AgentRunState => this.#state.runs[chatId] ?? emptyRun;

  /** Whether a run can begin. Its chat may be deleted, and the workspace closed, while it is prepared. */
  canRun(chatId: string): boolean {
    const run = this.#state.runs[chatId];
    return !this.#hasEnded && run !== undefined && !run.isBusy;
  }

  /** A run that still ends may report what happens in a chat that was deleted: that changes nothing. */
  changeRun(chatId: string, change: (run: AgentRunState) => Partial<AgentRunState>): void {
    const { runs } = this.#state;
    const run = runs[chatId];
    if (run) this.set({ runs: { ...runs, [chatId]: { ...run, ...change(run) } } });
  }

  /** Keeps what was said, on the device and for the person's others. */
  record(chatId: string, messages: AgentMessage[]): void {
    this.changeRun(chatId, () => ({ messages, draft: null }));
    const run = this.#state.runs[chatId];
    const { store, workspaceId, chatSync } = this.surroundings;
    if (!run || messages.length === 0) return;
    const updated = Date.now();
    this.#stored.set(chatId, updated);
    const title = chatTitle(messages);
    const workspace = store.workspace?.name ?? "";
    const chat = { id: chatId, title, workspace, workspaceId, updated, messages, spent: run.spent };
    void saveChat(this.userId, chat).then((kept) => chatSync && scheduleChatUpload(chatSync, kept));
  }

  newChat = (): void => {
    this.showChat(newChatId());
  };

  showChat(chatId: string): void {
    const { view, runs } = this.#state;
    this.set({
      chatId,
      runs: { ...runs, [chatId]: this.run(chatId) },
      view: view === "history" ? "chat" : view,
    });
  }

  /** Brings a chat into view that waits for an answer, if there is one. */
  showWaiting(): void {
    const waiting = Object.entries(this.#state.runs).find(([, { proposal }]) => proposal);
    if (!waiting) return;
    if (!this.run().proposal) this.showChat(waiting[0]);
    this.set({ view: "chat" });
  }

  /** Brings a saved chat into view. */
  openChat(chat: AgentChat): void {
    this.#adopt([chat]);
    this.showChat(chat.id);
  }

  /** Takes up what another device or tab added to a chat. */
  async readNewest(chatId: string): Promise<void> {
    const chat = await readSavedChat(this.userId, chatId).catch(() => undefined);
    if (chat && this.#belongs(chat)) this.#adopt([chat]);
  }

  deleteChat(chatId: string): void {
    const { [chatId]: run, ...runs } = this.#state.runs;
    const { chatSync } = this.surroundings;
    const chats = this.#state.chats.filter(({ id }) => id !== chatId);
    if (chatId === this.#state.chatId) {
      const next = newChatId();
      this.set({ chats, chatId: next, runs: { ...runs, [next]: newAgentRunState() } });
    } else this.set({ chats, runs });
    run?.controller?.abort();
    void removeSavedChat(this.userId, chatId);
    if (chatSync) void deleteRemoteChat(this.userId, chatSync, chatId);
  }

  toggleHistory(): void {
    const isOpening = this.#state.view !== "history";
    this.set({ view: isOpening ? "history" : "chat" });
    void this.refreshChats();
    if (isOpening) void this.syncChats();
  }

  #belongs = ({ workspaceId, workspace }: AgentChat): boolean =>
    workspaceId === undefined
      ? workspace === this.surroundings.store.workspace?.name
      : workspaceId === this.surroundings.workspaceId;

  refreshChats = async (): Promise<void> => {
    const chats = (await readSavedChats(this.userId)).filter(this.#belongs);
    this.#adopt(chats.filter(({ id }) => id in this.#state.runs));
    this.set({ chats });
  };

  /** Without a connection the next time brings another try. */
  syncChats = async (): Promise<void> => {
    const { chatSync } = this.surroundings;
    if (!chatSync) return;
    await syncAgentChats(this.userId, chatSync, this.#belongs).catch(() => {});
    await this.refreshChats();
  };

  /** How the agent runs for this person; read once. */
  readSettings(): Promise<AgentSettings> {
    this.#settings ??= readAgentSettings(this.userId);
    return this.#settings;
  }

  changeSettings(settings: AgentSettings): void {
    this.#settings = Promise.resolve(settings);
    this.set({ settings });
    void writeAgentSettings(this.userId, settings);
  }

  begin(): void {
    this.#hasEnded = false;
    void this.readSettings().then((settings) => this.set({ settings }));
    void this.syncChats();
  }

  /** Whoever opens the panel for the first time and has no key yet sees where to put one. */
  greet(): void {
    const { settings } = this.#state;
    if (this.#hasGreeted || !settings) return;
    this.#hasGreeted = true;
    if (!resolveAgentProvider(settings, this.surroundings.account)) this.set({ view: "settings" });
  }

  /** Another device or tab may have gone on with a chat since: it counts, unless a run is on here. */
  #adopt(chats: readonly AgentChat[]): void {
    const runs = { ...this.#state.runs };
    for (const { id, updated, messages, spent } of chats) {
      if (runs[id]?.isBusy || updated <= (this.#stored.get(id) ?? 0)) continue;
      this.#stored.set(id, updated);
      runs[id] = { ...(runs[id] ?? newAgentRunState()), messages, spent };
    }
    this.set({ runs });
  }

  stop = (): void => this.run().controller?.abort();

  /** Ends all that is under way, and lets nothing begin. */
  end(): void {
    this.#hasEnded = true;
    for (const { controller } of Object.values(this.#state.runs)) controller?.abort();
  }
}
