import type { AgentMessage } from "../../agent/agentRecords.ts";
import { cancelledByPerson } from "../../agent/calls/runAgentTool.ts";
import { stoppedBefore } from "../../agent/chats/messages.ts";
import { truncatedCall } from "../../agent/run/runAgent.ts";

/** What became of the steps that a message answers. */
interface StepStatus {
  text: string;
  isFailure: boolean;
}

const isCancelled = (content: string) => content.startsWith(cancelledByPerson);
const isStopped = (content: string) => content === stoppedBefore;
const isCutOff = (content: string) => content === truncatedCall;

/** The one line that the chat shows for the steps that did not work; nothing when all did. */
export function stepStatus({ parts }: AgentMessage): StepStatus | undefined {
  const errors = parts.flatMap((part) => (part.type === "tool_result" && part.isError ? [part.content] : []));
  if (errors.length === 0) return undefined;
  const quiet = (text: string) => ({ text, isFailure: false });
  if (errors.every(isCutOff)) return quiet("Reply was too long; splitting it up");
  if (errors.every(isCancelled)) return quiet("Cancelled");
  if (errors.every((content) => isCancelled(content) || isStopped(content))) return quiet("Stopped");
  const isOver = parts.some((part) => part.type === "text" && part.text.trim() !== "");
  return { text: isOver ? "A step didn’t work." : "A step didn’t work; trying again.", isFailure: true };
}
