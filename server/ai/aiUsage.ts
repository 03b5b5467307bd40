import type { Database } from "better-sqlite3";
import type { Id } from "../../src/api/contract/records.ts";
import { ApiError } from "../frame/apiError.ts";
import type { ServerContext } from "../frame/context.ts";

const monthOf = ({ clock }: ServerContext) => new Date(clock.now()).toISOString().slice(0, 7);

/** The longest answer that a model is asked for. */
export const mostTokens = 16_000;

/** What each person's running calls may take: it is counted only once they end. By server. */
const runningByServer = new WeakMap<Database, Map<Id, number>>();

function runningOn({ db }: ServerContext): Map<Id, number> {
  const running = runningByServer.get(db) ?? new Map<Id, number>();
  runningByServer.set(db, running);
  return running;
}

function tokensLeft(server: ServerContext, userId: Id): number {
  const { db, settings } = server;
  const used = db
    .prepare<[Id, string], number>("SELECT tokens FROM ai_usage WHERE user = ? AND month = ?")
    .pluck()
    .get(userId, monthOf(server));
  return (settings.ai?.monthlyTokens ?? 0) - (used ?? 0);
}

/** Whether a person has not used up what the month holds for them. */
export const hasTokensLeft = (server: ServerContext, userId: Id): boolean => tokensLeft(server, userId) > 0;

export function requireTokensLeft(server: ServerContext, userId: Id): void {
  const left = tokensLeft(server, userId);
  if (left <= 0) throw new ApiError("ai_quota");
  // Some of it may be left when they end.
  if (left <= (runningOn(server).get(userId) ?? 0)) throw new ApiError("slow_down", 10);
}

/** Runs a call that costs tokens, if any are left. Until it has ended and is counted, its estimate counts. */
export async function whileTokensLast<Result>(
  server: ServerContext,
  userId: Id,
  estimate: number,
  call: () => Promise<Result>,
): Promise<Result> {
  requireTokensLeft(server, userId);
  const running = runningOn(server);
  running.set(userId, (running.get(userId) ?? 0) + estimate);
  try {
    return await call();
  } finally {
    const others = (running.get(userId) ?? 0) - estimate;
    if (others > 0) running.set(userId, others);
    else running.delete(userId);
  }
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

/** What a recording counts: services charge for its time, of which its size tells. */
export const tokensOfRecording = (bytes: number): number => Math.ceil(bytes / 100);

/** Tokens as the model reported them. One that was interrupted, or never says, is guessed from what went to and fro. */
export function tokensOf(usage: ReportedUsage | null, sentBytes: number, receivedTokens: number): number {
  if (usage) return (usage.prompt_tokens ?? 0) + (usage.completion_tokens ?? 0);
  return sentBytes / 4 + receivedTokens;
}
