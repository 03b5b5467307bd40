import { createHash } from "node:crypto";
import { mkdir, rm, stat } from "node:fs/promises";
import { connect, createServer, type Server, type Socket } from "node:net";

/* One program for a data folder: a second start hands its wish to the first one, and ends. */

/** Relative to the data folder, since the system allows only short paths here. */
const socketName = "program.sock";
const longestLink = 2000;

/** Windows has pipes with names of their own in place of sockets in folders. */
const placeIn = (folder: string) =>
  process.platform === "win32"
    ? `\\\\.\\pipe\\ruvel-${createHash("sha256").update(folder).digest("hex").slice(0, 32)}`
    : socketName;

/** "taken": the program that listens has the link. "wait": it is about to end. */
type Answer = "taken" | "wait";

/** Hands a link to the program that listens; null when nobody does. */
function handOver(place: string, link: string): Promise<Answer | null> {
  return new Promise((resolve) => {
    const socket = connect(place, () => socket.end(`${link}\n`));
    socket.setEncoding("utf8");
    socket.on("error", () => resolve(null));
    socket.on("data", (answer) => resolve(`${answer}`.trim() === "taken" ? "taken" : "wait"));
    socket.on("close", () => resolve(null));
  });
}

function listen(place: string, takeLink: (link: string) => boolean): Promise<Server | null> {
  const hear = (socket: Socket) => {
    let text = "";
    socket.setEncoding("utf8");
    socket.on("error", () => {});
    socket.on("data", (part) => {
      text += part;
      if (text.length > longestLink) socket.destroy();
      else if (text.endsWith("\n")) {
        const answer: Answer = takeLink(text.trim()) ? "taken" : "wait";
        socket.end(`${answer}\n`);
      }
    });
  };
  return new Promise((resolve, reject) => {
    const server = createServer({ allowHalfOpen: true }, hear);
    server.once("error", (error: NodeJS.ErrnoException) =>
      error.code === "EADDRINUSE" ? resolve(null) : reject(error),
    );
    server.listen(place, () => resolve(server));
  });
}

/**
 * Makes this the one program of a data folder, which must be the current one. `takeLink` gets the links of later
 * starts, and answers false once this program is about to end. Null when another program has the folder: that one
 * has the link now.
 */
export async function becomeOnlyProgram(
  folder: string,
  link: string,
  takeLink: (link: string) => boolean,
): Promise<Server | null> {
  const place = placeIn(folder);
  for (;;) {
    const server = await listen(place, takeLink);
    if (server) return server;
    const answer = await handOver(place, link);
    if (answer === "taken") return null;
    if (answer === "wait") await new Promise((resolve) => setTimeout(resolve, 100));
    else if (await removeLeftOver(place, link)) return null;
  }
}

/**
 * Removes the socket of a program that was killed, one start after the other: the second one could otherwise remove what
 * the first has put there. True when somebody took the link after all.
 */
async function removeLeftOver(place: string, link: string): Promise<boolean> {
  const turn = `${place}.turn`;
  try {
    await mkdir(turn);
  } catch {
    // Somebody else is at it, or was killed at it.
    await new Promise((resolve) => setTimeout(resolve, 20));
    const { mtimeMs = Date.now() } = (await stat(turn).catch(() => null)) ?? {};
    if (Date.now() - mtimeMs > 5000) await rm(turn, { recursive: true, force: true });
    return false;
  }
  // Whoever has just put one there may not listen yet.
  await new Promise((resolve) => setTimeout(resolve, 50));
  const answer = await handOver(place, link);
  if (!answer) await rm(place, { force: true });
  await rm(turn, { recursive: true, force: true });
  return answer === "taken";
}
