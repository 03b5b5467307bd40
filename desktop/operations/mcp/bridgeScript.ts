/**
 * The script that AI apps start when they speak over their standard input. It hands each line to the port, and writes
 * each answer as a line.
 */
export const bridgeScript = (
  url: string,
  notOpen: string,
) => `// Written by Ruvel: connects an AI app with your notes.
import { createInterface } from "node:readline";

const idOf = (line) => {
  try {
    return JSON.parse(line).id ?? null;
  } catch {
    return null;
  }
};

for await (const line of createInterface({ input: process.stdin })) {
  if (!line.trim()) continue;
  const id = idOf(line);
  try {
    const answer = await fetch(${JSON.stringify(url)}, {
      method: "POST",
      headers: { "Content-Type": "application/json", Authorization: "Bearer " + process.env.RUVEL_MCP_TOKEN },
      body: line,
    });
    const text = await answer.text();
    if (!answer.ok) throw new Error("Ruvel refused the request (" + answer.status + "). Copy the set-up again.");
    if (text) process.stdout.write(text.replaceAll("\\n", " ") + "\\n");
  } catch (error) {
    const message = error instanceof TypeError ? ${JSON.stringify(notOpen)} : error.message;
    if (id !== null)
      process.stdout.write(JSON.stringify({ jsonrpc: "2.0", id, error: { code: -32000, message } }) + "\\n");
  }
}
`;
