import type { Id } from "../../src/api/contract/records.ts";
import { ApiError } from "../frame/apiError.ts";
import type { ServerContext } from "../frame/context.ts";

const monthOf = ({ clock }: ServerContext) => new Date(clock.now()).toISOString().slice(0, 7);

/** Whether a person has not used up what the month holds for them. */
export function hasTokensLeft(server: ServerContext, userId: Id): boolean {
  const { db, settings } = server;
  const used = db
    .prepare<[Id, string], number>("SELECT tokens FROM ai_usage WHERE user = ? AND month = ?")
    .pluck()
    .get(userId, monthOf(server));
  return (used ?? 0) < (settings.ai?.monthlyTokens ?? 0);
}

export function requireTokensLeft(server: ServerContext, userId: Id): void {
  if (!hasTokensLeft(server, userId)) throw new ApiError("ai_quota");
}

export function countTokens(server: ServerContext, userId: Id, tokens: number): void {
  try {
    server.db
      .prepare(
        `INSERT INTO ai_usage (user, month, tokens) VALUES (?, ?, ?)
         ON CONFLICT DO UPDATE SET tokens = tokens + excluded.tokens`,
      )
      .run(userId, monthOf(server), Math.max(0, Math.round(tokens)));
  } catch (error) {
    // On a full disk the answer still reaches whoever asked.
    server.log.failure("counting tokens", error);
  }
}

export interface ReportedUsage {
  prompt_tokens?: number;
  completion_tokens?: number;
}

/** Tokens as the model reported them. One that was interrupted, or never says, is guessed from what went to and fro. */
export function tokensOf(usage: ReportedUsage | null, sentBytes: number, receivedTokens: number): number {
  if (usage) return (usage.prompt_tokens ?? 0) + (usage.completion_tokens ?? 0);
  return sentBytes / 4 + receivedTokens;
}
