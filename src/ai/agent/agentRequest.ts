/** Something that another part of the interface asks of the agent. */
export interface AgentRequest {
  /** When it was made. A new id is a new request. */
  id: number;
  /** Empty to be shown how the agent runs. */
  prompt: string;
  /** Goes on with this chat, if it is still there. */
  chatId?: string;
  /** Builds at once, without asking before each change. */
  firstBuild?: true;
  /** Told once the agent begins with it. Otherwise the prompt waits in its message box. */
  onTaken?(): void;
}
