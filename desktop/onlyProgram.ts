import { createHash } from "node:crypto";
import { rename, rm } from "node:fs/promises";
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

/** Hands a link to the program that listens; false when nobody does. */
function handOver(place: string, link: string): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(place, () => socket.end(`${link}\n`));
    socket.on("error", () => resolve(false));
    socket.on("data", () => resolve(true));
    socket.on("close", () => resolve(false));
  });
}

function listen(place: string, onLink: (link: string) => void): Promise<Server | null> {
  const take = (socket: Socket) => {
    let text = "";
    socket.setEncoding("utf8");
    socket.on("error", () => {});
    socket.on("data", (part) => {
      text += part;
      if (text.length > longestLink) socket.destroy();
      else if (text.endsWith("\n")) {
        socket.end("taken\n");
        onLink(text.trim());
      }
    });
  };
  return new Promise((resolve, reject) => {
    const server = createServer({ allowHalfOpen: true }, take);
    server.once("error", (error: NodeJS.ErrnoException) =>
      error.code === "EADDRINUSE" ? resolve(null) : reject(error),
    );
    server.listen(place, () => resolve(server));
  });
}

/**
 * Makes this the one program of a data folder, which must be the current one; `onLink` hears of later starts. Null
 * when another program has it: that one has the link now.
 */
export async function becomeOnlyProgram(
  folder: string,
  link: string,
  onLink: (link: string) => void,
): Promise<Server | null> {
  const place = placeIn(folder);
  for (;;) {
    const server = await listen(place, onLink);
    if (server) return server;
    if (await handOver(place, link)) return null;
    // Nobody answers: it is left over from a program that was killed. Moved away first, since two may find it.
    const leftOver = `${place}.${process.pid}`;
    if (
      !(await rename(place, leftOver).then(
        () => true,
        () => false,
      ))
    )
      continue;
    const isTaken = await handOver(leftOver, link);
    if (isTaken) {
      await rename(leftOver, place);
      return null;
    }
    await rm(leftOver, { force: true });
  }
}
