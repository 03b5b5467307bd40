import {
  handleMcpMessage,
  invalidRequest,
  type McpAnswer,
  type McpServer,
  parseError,
  refusedCall,
} from "./handleMcpMessage.ts";

/** One request with thousands of calls would keep everybody else waiting. */
const mostMessages = 100;
/** Nothing that a tool takes is nested this deep, and whoever reads it would fail. */
const deepest = 60;

const isTooDeep = (value: unknown, left = deepest): boolean =>
  typeof value === "object" &&
  value !== null &&
  (left === 0 || Object.values(value).some((part) => isTooDeep(part, left - 1)));

const tooLong = "This answer has no room beside the others. Ask for it alone, or a little later.";

async function writeAnswer(answer: McpAnswer, server: McpServer): Promise<string> {
  const text = JSON.stringify(answer);
  if (!server.hold || (await server.hold(text))) return text;
  // The other calls of a list were made, and their app must hear of them.
  return JSON.stringify({ ...answer, result: refusedCall(tooLong) });
}

/** The text to send back for the body of a request, in pieces; none when nothing is to be answered. */
export async function* answerMcpRequest(body: string, server: McpServer): AsyncGenerator<string, void> {
  let message: unknown;
  try {
    message = JSON.parse(body);
  } catch {
    yield JSON.stringify(parseError);
    return;
  }
  const isList = Array.isArray(message);
  const messages = Array.isArray(message) ? message : [message];
  if (isTooDeep(message) || messages.length === 0 || messages.length > mostMessages) {
    yield JSON.stringify(invalidRequest());
    return;
  }
  let isFirst = true;
  // One after another: a later call may build on an earlier one.
  for (const one of messages) {
    const answer = await handleMcpMessage(one, server);
    if (!answer) continue;
    if (isList) yield isFirst ? "[" : ",";
    isFirst = false;
    yield await writeAnswer(answer, server);
  }
  if (isList && !isFirst) yield "]";
}

/** The whole of that text; empty when nothing is to be answered. */
export async function handleMcpRequest(body: string, server: McpServer): Promise<string> {
  let text = "";
  for await (const piece of answerMcpRequest(body, server)) text += piece;
  return text;
}
