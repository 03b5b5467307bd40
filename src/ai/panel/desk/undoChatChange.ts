import { Refusal } from "../../../model/changeGate.ts";
import { undoAgentChange } from "../../tools/undoAgentChange.ts";
import type { AgentDesk } from "./agentDesk.ts";

const editedSince =
  "Those pages were edited after my change, so I can't undo it safely. Use Ctrl+Z (Cmd+Z) or change them back by hand.";

/** Takes back the last change that was made in a chat; answers why that is not possible, or nothing. */
export function undoChatChange(desk: AgentDesk, chatId: string): string | undefined {
  const change = desk.run(chatId).applied.at(-1);
  if (!change) return "There is no change of mine left to undo.";
  const undone = desk.surroundings.store.update(
    (now) => {
      const before = undoAgentChange(change, now);
      return [before ?? now, before !== null] as const;
    },
    { by: "undo" },
  );
  if (undone instanceof Refusal) return undone.message;
  if (!undone) return editedSince;
  desk.changeRun(chatId, ({ applied }) => ({ applied: applied.filter((one) => one !== change) }));
  return undefined;
}
