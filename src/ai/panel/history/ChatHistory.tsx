/*
 * Lists the saved chats or, when there are none, says where chats are kept. List and entries read
 * the state of the desk and hand opening and deleting back to it. Deleting runs through the list
 * and not the entry, because the place of the next focus depends on the whole list.
 */
import { Trash2 } from "lucide-react";
import { useRef } from "react";
import { localize } from "../../../i18n/localize.ts";
import { IconButton } from "../../../ui/IconButton.tsx";
import type { AgentChat } from "../../agent/agentRecords.ts";
import { useDesk, useDeskState } from "../desk/useDesk.ts";
import "./history.css";

/** The chats of this workspace, newest first. */
export function ChatHistory() {
  const desk = useDesk();
  const list = useRef<HTMLUListElement>(null);
  const chats = useDeskState((state) => state.chats);
  if (chats.length === 0)
    return (
      <p className="agent-history-empty">
        {desk.surroundings.chatSync
          ? "No saved chats yet. Chats are kept in your account and open on every device you sign in on."
          : "No saved chats yet. Chats are kept on this device from now on."}
      </p>
    );
  const remove = (chatId: string) => {
    const index = chats.findIndex(({ id }) => id === chatId);
    desk.deleteChat(chatId);
    // The next one takes the focus, so that several can be deleted in a row.
    setTimeout(() => {
      // Of three chats, deleting the second gives min(1, 1), the former third; deleting the last
      // gives min(2, 1), the one before it. After the only chat the list is gone, so the index is
      // -1 and nothing is focused. Without the timer, the button of the deleted chat could still
      // be counted.
      const buttons = list.current?.querySelectorAll<HTMLElement>(".icon-button") ?? [];
      buttons[Math.min(index, buttons.length - 1)]?.focus();
    });
  };
  return (
    <ul ref={list} className="agent-history">
      {chats.map((chat) => (
        <SavedChat key={chat.id} chat={chat} onDelete={() => remove(chat.id)} />
      ))}
    </ul>
  );
}

function SavedChat({ chat, onDelete }: { chat: AgentChat; onDelete(): void }) {
  const desk = useDesk();
  const isInView = useDeskState(({ chatId }) => chatId === chat.id);
  // A proposal is checked first, so a chat that has one and is busy too reads as needing approval.
  const state = useDeskState((_state, { run }) => {
    const { proposal, isBusy } = run(chat.id);
    return proposal ? "waits" : isBusy ? "works" : undefined;
  });
  const when = new Date(chat.updated).toLocaleString(undefined, { dateStyle: "medium", timeStyle: "short" });
  // `undefined` leaves `aria-current` out, where `false` would be written as an attribute.
  return (
    <li aria-current={isInView || undefined}>
      <button type="button" onClick={() => desk.openChat(chat)}>
        <span dir="auto">{chat.title}</span>
        <small>
          {state && (
            <>
              <b>{state === "waits" ? "Needs approval" : "Working"}</b>
              {" · "}
            </>
          )}
          <bdi dir="auto">{chat.workspace}</bdi>
          {" · "}
          <time translate="no">{when}</time>
        </small>
      </button>
      <IconButton
        icon={Trash2}
        translate="no"
        label={localize("Delete chat {0}", chat.title)}
        data-tip={localize("Delete chat")}
        onClick={onDelete}
      />
    </li>
  );
}
