/*
 * Draws what stands in a chat before its first message: an invitation and a few ideas as buttons.
 * A press hands the idea straight to sendAgentMessage, so it never passes through the message box.
 */
import { localize } from "../../../i18n/localize.ts";
import { AgentFace } from "../../../ui/brand/AgentFace.tsx";
import { sendAgentMessage } from "../desk/askAgent.ts";
import { useDesk } from "../desk/useDesk.ts";

/**
 * Each text is also the React key of its button, so no two may be alike. What is sent is the
 * result of localize for that text.
 */
const emptyChatSuggestions = [
  "Build an e-learning system: courses, students, enrollments, coaching sessions, with revenue per course",
  "Make a beautiful income & expense tracker with categories, monthly charts and totals",
  "Turn my databases into a dashboard with charts",
] as const;

/** What the agent is for, before anything was said. */
export function EmptyChat() {
  const desk = useDesk();
  return (
    <div className="agent-empty">
      <span className="agent-orb">
        <AgentFace />
      </span>
      <h3>What should we build?</h3>
      <p>
        Tell me what to build. I make linked databases, rollups, formulas, dashboards and pages, and show you
        each change before it happens.
      </p>
      <div className="agent-ideas">
        {emptyChatSuggestions.map((suggestion) => (
          <button
            key={suggestion}
            type="button"
            onClick={() => void sendAgentMessage(desk, localize(suggestion))}
          >
            {suggestion}
          </button>
        ))}
      </div>
    </div>
  );
}
