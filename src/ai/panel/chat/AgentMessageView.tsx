import type { AgentMessage } from "../../agent/agentRecords.ts";
import { messageText } from "../../agent/chats/messages.ts";
import { AgentRichText } from "./AgentRichText.tsx";
import { stepStatus } from "./stepStatus.ts";
import { toolProgress } from "./toolProgressLabels.ts";
import "./chat.css";

/** What one message adds to the chat; the results of tools stay out of sight. */
export function AgentMessageView({ message }: { message: AgentMessage }) {
  return message.role === "user" ? <Said message={message} /> : <Answered message={message} />;
}

function Said({ message }: { message: AgentMessage }) {
  const text = messageText(message);
  const status = stepStatus(message);
  return (
    <>
      {status && <p className={status.isFailure ? "agent-step failed" : "agent-step"}>{status.text}</p>}
      {text !== "" && (
        <p className="agent-said" dir="auto">
          {text}
        </p>
      )}
    </>
  );
}

function Answered({ message: { parts } }: { message: AgentMessage }) {
  return parts.map((part, index) => {
    // biome-ignore-start lint/suspicious/noArrayIndexKey: the parts of a message stay as they are
    if (part.type === "text" && part.text.trim() !== "")
      return (
        <div key={index} className="agent-reply">
          <AgentRichText text={part.text.trim()} />
        </div>
      );
    if (part.type === "tool_call")
      return (
        <p key={index} className="agent-step">
          {toolProgress(part.name)}
        </p>
      );
    // biome-ignore-end lint/suspicious/noArrayIndexKey: the parts of a message stay as they are
    return null;
  });
}
