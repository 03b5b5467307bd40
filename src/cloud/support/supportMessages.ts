export interface ChatMessage {
  role: "user" | "assistant";
  content: string;
}

/** What a handed-over conversation is called. */
export function chatSubject(messages: readonly ChatMessage[]): string {
  return (messages[0]?.content.split("\n")[0] ?? "").slice(0, 80);
}

/**
 * The message that asks for a person. The server knows a chat by its id; one that it never heard of is
 * written out, so that nothing typed is lost.
 */
export function handOverMessage(
  messages: readonly ChatMessage[],
  input: string,
  chatId: string | null,
): string {
  if (chatId) return input.trim();
  const transcript = messages.map(
    ({ role, content }) => `${role === "user" ? "Customer" : "Support assistant"}:\n${content}`,
  );
  return [input.trim(), "Conversation with the support assistant:", ...transcript]
    .filter(Boolean)
    .join("\n\n");
}

export function bugReportMessage(message: string, steps: string, diagnostics: string): string {
  return [message.trim(), steps.trim() && `What I did just before:\n${steps.trim()}`, `---\n${diagnostics}`]
    .filter(Boolean)
    .join("\n\n");
}
