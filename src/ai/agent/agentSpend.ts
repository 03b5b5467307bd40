/*
 * Sums what model replies used into a running total and words it for people; `noSpend` is where
 * the sum starts.
 */
import type { AgentSpend, ModelUsage } from "./agentRecords.ts";

export const noSpend: AgentSpend = { tokens: 0, cost: 0, unpriced: false };

/** The spend with one more reply. */
export function addUsage(spend: AgentSpend, usage: ModelUsage | undefined): AgentSpend {
  if (!usage) return spend;
  const { input = 0, output = 0, cacheRead = 0, cacheWrite = 0, cost } = usage;
  const tokens = input + output + cacheRead + cacheWrite;
  // A reply without a price marks the sum only if it used tokens; the mark then stays.
  return {
    tokens: spend.tokens + tokens,
    cost: spend.cost + (cost ?? 0),
    unpriced: spend.unpriced || (tokens > 0 && cost === undefined),
  };
}

/** Such as "1.2K tokens · $0.0042". Without a price there are only tokens. */
export function spendText({ tokens, cost, unpriced }: AgentSpend): string {
  const count = tokens.toLocaleString("en", { notation: "compact", maximumFractionDigits: 1 });
  if (unpriced && cost === 0) return `${count} tokens`;
  // Sums below a cent get four decimals, as 0.0042 would otherwise read $0.00.
  return `${count} tokens · ${unpriced ? "at least " : ""}$${cost.toFixed(cost < 0.01 ? 4 : 2)}`;
}
