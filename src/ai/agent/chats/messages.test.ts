/*
 * Checks how conversations are repaired before they are sent, how chats get their titles, how long
 * texts are cut and how emphasis is found. `read` and `write` turn messages into short lines and
 * back, so that each case fits in a table row.
 */
import { expect, test } from "vitest";
import type { AgentMessage, MessagePart } from "../agentRecords.ts";
import { parseChatEmphasis } from "./chatEmphasis.ts";
import { cutText } from "./cutText.ts";
import { chatTitle, normalizeMessages, stoppedBefore } from "./messages.ts";

/** "user: a, =1" is a message with the text "a" and the result of call 1; "+1" is the call itself. */
function read(line: string): AgentMessage {
  const [role, parts = ""] = line.split(": ");
  const part = (text: string): MessagePart => {
    if (text.startsWith("+")) return { type: "tool_call", id: text.slice(1), name: "fetch", args: {} };
    if (text.startsWith("=")) return { type: "tool_result", id: text.slice(1), content: "fine" };
    return { type: "text", text };
  };
  return { role: role as AgentMessage["role"], parts: parts.split(", ").map(part) };
}
const write = ({ role, parts }: AgentMessage) => {
  const texts = parts.map((part) => {
    if (part.type === "text") return part.text;
    if (part.type === "tool_call") return `+${part.id}`;
    // "!" stands for an answer that the repair added. `read` doesn't know this mark, so it shows
    // up only in expected lines.
    return `${part.isError && part.content === stoppedBefore ? "!" : "="}${part.id}`;
  });
  return `${role}: ${texts.join(", ")}`;
};

// In the third row the given answer =2 moves to the front, the added !1 follows, and the person's
// text comes last. In the last row no user message follows the call, so one is put in between.
test.each([
  ["user: a | user: b", "user: a, b"],
  ["user: a | assistant: +1, +2", "user: a | assistant: +1, +2 | user: !1, !2"],
  ["assistant: +1, +2 | user: more, =2", "assistant: +1, +2 | user: =2, !1, more"],
  ["assistant: +1 | user: =1 | user: more", "assistant: +1 | user: =1, more"],
  ["assistant: +1 | assistant: so | user: on", "assistant: +1 | user: !1 | assistant: so | user: on"],
])("%s is sent as %s", (before, after) => {
  const repaired = normalizeMessages(before.split(" | ").map(read));
  expect(repaired.map(write).join(" | ")).toBe(after);
  // Repairing twice must change nothing more, or answers would pile up whenever a conversation is
  // sent again.
  expect(normalizeMessages(repaired)).toEqual(repaired);
});

test("a chat is called by the first request, and a long one by its beginning", () => {
  expect(chatTitle([read("user: =1"), read("user: Plan my week")])).toBe("Plan my week");
  expect(chatTitle([read(`user: ${"a".repeat(100)}`)])).toBe(`${"a".repeat(70)}…`);
  expect(chatTitle([read("assistant: Hello")])).toBe("New chat");
});

test("a text is cut once, and says how much is missing", () => {
  const cut = cutText("a".repeat(4500), 4000);
  expect(cut).toBe(`${"a".repeat(4000)}… (cut: 500 more characters)`);
  // The cut text is longer than 4000, but without its note it has exactly 4000 characters and is
  // left alone.
  expect(cutText(cut, 4000)).toBe(cut);
  expect(cutText("a".repeat(4000), 4000)).toHaveLength(4000);
});

// The fourth row keeps its marks: those within words don't count, and neither does a star with a
// space after it. In the fifth, a run may not reach over a line break.
test.each([
  ["a **b c** d", "a [bold b c] d"],
  ["__b__ and `x_y *z*`", "[bold b] and [code x_y *z*]"],
  ["*lean* and _slant_", "[italic lean] and [italic slant]"],
  ["snake_case_name, 2*3*4, * a * b", "snake_case_name, 2*3*4, * a * b"],
  ["**two\nlines**", "**two\nlines**"],
])("%j is shown as %j", (text, shown) => {
  // A run has at most one look, so its first remaining key names it; plain text has none.
  const runs = parseChatEmphasis(text).map(({ text: inner, ...look }) => {
    const [kind] = Object.keys(look);
    return kind ? `[${kind} ${inner}]` : inner;
  });
  expect(runs.join("")).toBe(shown);
});
