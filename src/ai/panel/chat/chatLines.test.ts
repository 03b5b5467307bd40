/*
 * Checks the two functions that turn agent records and reply text into what the chat draws. One
 * table feeds failed tool results to stepStatus, the other feeds single lines to lineOf.
 */
import { expect, test } from "vitest";
import type { AgentMessage, MessagePart } from "../../agent/agentRecords.ts";
import { stoppedBefore } from "../../agent/chats/messages.ts";
import { truncatedCall } from "../../agent/run/runAgent.ts";
import { lineOf } from "./replyLines.ts";
import { stepStatus } from "./stepStatus.ts";

/**
 * One result that worked stands in every message, so each case also shows that stepStatus passes
 * over it.
 */
const message = (errors: string[], text?: string): AgentMessage => ({
  role: "user",
  parts: [
    { type: "tool_result", id: "fine", content: "{}" },
    ...errors.map(
      (content, index): MessagePart => ({ type: "tool_result", id: `${index}`, content, isError: true }),
    ),
    ...(text ? [{ type: "text", text } as const] : []),
  ],
});

/**
 * Written out in full because stepStatus asks only how a result begins: this has to start with
 * cancelledByPerson.
 */
const cancelled = "The person cancelled this change. Nothing was made.";

test.each([
  [[], undefined],
  [[truncatedCall, truncatedCall], "Reply was too long; splitting it up"],
  [[cancelled], "Cancelled"],
  [[cancelled, stoppedBefore], "Stopped"],
  [[stoppedBefore, "Not built: no database"], "A step didn’t work; trying again."],
])("the results %j read as %j", (errors, text) => {
  // With no errors stepStatus gives undefined, which the optional access hands on as the expected
  // value.
  expect(stepStatus(message(errors))?.text).toBe(text);
});

test("nothing is tried again once the person has gone on", () => {
  expect(stepStatus(message(["Not built: no database"], "Never mind"))).toEqual({
    text: "A step didn’t work.",
    isFailure: true,
  });
});

// The near misses matter most: without a space behind the mark, "##What" and "-5" stay plain text.
test.each([
  ["## What I made", { kind: "heading", text: "What I made" }],
  ["##What I made", { kind: "plain", text: "##What I made" }],
  ["  - a row", { kind: "item", mark: "•", text: "a row" }],
  ["12) a row", { kind: "item", mark: "12.", text: "a row" }],
  ["-5 degrees", { kind: "plain", text: "-5 degrees" }],
  ["   ", { kind: "gap" }],
])("the line %j is drawn as %j", (line, drawn) => {
  expect(lineOf(line)).toEqual(drawn);
});
