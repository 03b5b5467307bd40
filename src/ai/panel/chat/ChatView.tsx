/*
 * Draws the chat in view as a scrolling log with the message box below it. The log picks its
 * messages, proposal, busy flag and error from the run, and each change to one of them moves its
 * scroll position. The box takes its text from the desk, and hands typing, sending and stopping
 * back to it, so nothing that is written is kept here. An open proposal takes the place of the
 * working lines, though the run is still busy.
 */
import { Fragment, useLayoutEffect, useRef } from "react";
import { useOpenStore, useWorkspaceStatus } from "../../../store/workspace/useWorkspace.ts";
import { ApprovalCard } from "../card/ApprovalCard.tsx";
import { AgentComposer } from "../composer/AgentComposer.tsx";
import { TargetRow } from "../composer/TargetRow.tsx";
import { sendAgentMessage } from "../desk/askAgent.ts";
import { useDesk, useDeskState, useRun } from "../desk/useDesk.ts";
import { AfterRun } from "./AfterRun.tsx";
import { AgentMessageView } from "./AgentMessageView.tsx";
import { EmptyChat } from "./EmptyChat.tsx";
import { focusComposer } from "./focusComposer.ts";
import { RunError } from "./RunError.tsx";
import { Sources } from "./Sources.tsx";
import { WorkingLines } from "./WorkingLines.tsx";

/** The chat in view, with the box in which people write. */
export function ChatView() {
  // As the key of the fragment, another id makes React mount the log and the box afresh: scroll
  // position, focus and a dictation under way don't pass from one chat to the next.
  const chatId = useDeskState((state) => state.chatId);
  return (
    <Fragment key={chatId}>
      <ChatLog />
      <ChatComposer />
    </Fragment>
  );
}

function ChatLog() {
  const log = useRef<HTMLDivElement>(null);
  const messages = useRun((run) => run.messages);
  const proposal = useRun((run) => run.proposal);
  const isBusy = useRun((run) => run.isBusy);
  const error = useRun((run) => run.error);
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever comes to the chat brings its end into view
  useLayoutEffect(() => {
    // The growing draft is not among the triggers of this effect. WorkingLines follows it by
    // itself, and only while the reader is near the end.
    const element = log.current;
    if (!element) return;
    const card = element.querySelector<HTMLElement>(".approval-card");
    // A long card is read from its beginning: its buttons are in sight all the same.
    const end = element.scrollHeight - element.clientHeight;
    // With a content height of 1000 and a view of 400, the end is 600. A card at 500 scrolls to
    // 494, six pixels above it; a card at 800 stops at 600.
    element.scrollTop = card ? Math.min(end, card.offsetTop - 6) : end;
  }, [messages, proposal, isBusy, error]);

  const answer = (yes: boolean) => {
    proposal?.answer(yes);
    focusComposer();
  };
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: long chats are scrolled with the keyboard, too
    <div ref={log} className="agent-log" role="log" aria-label="Chat" tabIndex={0}>
      {messages.length === 0 && !isBusy && !error && <EmptyChat />}
      {messages.map((message, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: messages are only added at the end
        <AgentMessageView key={index} message={message} />
      ))}
      <Sources />
      {proposal && <ApprovalCard proposal={proposal} onAnswer={answer} />}
      {isBusy && !proposal && <WorkingLines />}
      <RunError />
      {!isBusy && messages.length > 0 && <AfterRun />}
    </div>
  );
}

function ChatComposer() {
  const desk = useDesk();
  const text = useDeskState((state) => state.text);
  const isBusy = useRun((run) => run.isBusy);
  const isEmpty = useRun((run) => run.messages.length === 0);
  const { readOnly } = useWorkspaceStatus(useOpenStore());
  // Read-only is asked first, so it also wins in a chat without messages.
  const placeholder = readOnly ? "This workspace is read-only" : isEmpty ? "Build me…" : "Ask for a change…";
  return (
    <AgentComposer
      text={text}
      onChange={desk.write}
      isBusy={isBusy}
      placeholder={placeholder}
      onSend={() => void sendAgentMessage(desk)}
      onStop={desk.stop}
    >
      <TargetRow />
    </AgentComposer>
  );
}
