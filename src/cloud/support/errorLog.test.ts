/*
 * Checks the error log and the support messages as pure text functions, with a fixed time where a
 * line carries one.
 */
import { expect, test } from "vitest";
import { errorValueText, logError, recentErrors, withoutSecrets } from "./errorLog.ts";
import { bugReportMessage, chatSubject, handOverMessage } from "./supportMessages.ts";

// The blank message leaves no line. Sixteen more are logged and the first drops out, so the oldest
// left is number 2. Its length of 309 is 8 for the time, 1 for the space and 300 for the cut text.
test("the log keeps the last fifteen errors, each one short line", () => {
  const now = new Date("2031-05-06T07:08:09Z");
  logError("  \n ", now);
  for (let count = 1; count <= 16; count++) logError(`${count}\n${"x ".repeat(200)}`, now);
  expect(recentErrors()).toHaveLength(15);
  expect(recentErrors()[0]).toMatch(/^07:08:09 2 x x/);
  expect(recentErrors()[0]).toHaveLength(309);
});

// The last row must stay whole: a page id of 20 characters is below the 24 at which a mix of
// letters and digits is taken for a key.
test.each([
  ["GET https://a.b/?invite=abc123&x=1 failed", "GET https://a.b/?invite=…&x=1 failed"],
  ['{"apiKey":"abc","model":"m"}', '{"apiKey":"…","model":"m"}'],
  ["Authorization: Bearer abc.def-123", "Authorization: Bearer …"],
  ["Incorrect key provided: sk-proj-4f9aB7c2D1e8F6a3B5c7", "Incorrect key provided: …"],
  ["Cannot read page_mb2k3x1a_9f3k2q", "Cannot read page_mb2k3x1a_9f3k2q"],
])("no secret stays in %s", (text, cleaned) => expect(withoutSecrets(text)).toBe(cleaned));

// JSON.stringify gives undefined for undefined, so that row covers the fallback to String.
test.each([
  [new Error("lost"), "lost"],
  ["plain", "plain"],
  [{ code: 4 }, '{"code":4}'],
  [undefined, "undefined"],
])("%o says %s", (value, text) => expect(errorValueText(value)).toBe(text));

test("a conversation that the server does not know is written out", () => {
  const messages = [
    { role: "user", content: "It breaks\nalways" },
    { role: "assistant", content: "How?" },
  ] as const;
  // Only the first line of the first message makes the subject.
  expect(chatSubject(messages)).toBe("It breaks");
  // With a chat id the transcript is left out; with null it is written in full.
  expect(handOverMessage(messages, " Help ", "chat_1")).toBe("Help");
  expect(handOverMessage(messages, " Help ", null)).toBe(
    "Help\n\nConversation with the support assistant:\n\nCustomer:\nIt breaks\nalways\n\nSupport assistant:\nHow?",
  );
  expect(bugReportMessage(" Gone ", " ", "Ruvel")).toBe("Gone\n\n---\nRuvel");
});
