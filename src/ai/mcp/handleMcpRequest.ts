import {
  handleMcpMessage,
  invalidRequest,
  type McpAnswer,
  type McpServer,
  parseError,
} from "./handleMcpMessage.ts";

/** One request with thousands of calls would keep everybody else waiting. */
const mostMessages = 100;
/** Nothing that a tool takes is nested this deep, and whoever reads it would fail. */
const deepest = 60;

const isTooDeep = (value: unknown, left = deepest): boolean =>
  typeof value === "object" &&
  value !== null &&
  (left === 0 || Object.values(value).some((part) => isTooDeep(part, left - 1)));

async function answerTo(body: string, server: McpServer): Promise<McpAnswer | McpAnswer[] | null> {
  let message: unknown;
  try {
    message = JSON.parse(body);
  } catch {
    return parseError;
  }
  if (isTooDeep(message)) return invalidRequest();
  if (!Array.isArray(message)) return handleMcpMessage(message, server);
  if (message.length === 0 || message.length > mostMessages) return invalidRequest();
  const answers: McpAnswer[] = [];
  // One after another: a later call may build on an earlier one.
  for (const one of message) {
    const answer = await handleMcpMessage(one, server);
    if (answer) answers.push(answer);
  }
  return answers.length > 0 ? answers : null;
}

/** The text to send back for the body of a request; empty when nothing is to be answered. */
export async function handleMcpRequest(body: string, server: McpServer): Promise<string> {
  const answer = await answerTo(body, server);
  return answer ? JSON.stringify(answer) : "";
}
