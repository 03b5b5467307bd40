import { type ChildProcess, spawn } from "node:child_process";

/* Somebody who has only this repository gets the server of `npm start` with the program. */

export const ownServerAddress = `http://localhost:${process.env.RUVEL_PORT || 8080}`;

/** Ends the server also when this program is killed: its input then closes. */
const endWithProgram = `data:text/javascript,process.stdin.resume().on("end",()=>process.kill(process.pid,"SIGTERM"))`;

async function answers(): Promise<boolean> {
  try {
    const answer = await fetch(`${ownServerAddress}/api/config`, { signal: AbortSignal.timeout(2000) });
    return ((await answer.json()) as { appName?: string }).appName === "Ruvel";
  } catch {
    return false;
  }
}

/** Starts the server where nothing answers yet; resolves when it does, or has ended. Null when it was there. */
export async function startOwnServer(root: string): Promise<ChildProcess | null> {
  if (await answers()) return null;
  const server = spawn(process.execPath, ["--import", "tsx", "--import", endWithProgram, "server/main.ts"], {
    cwd: root,
    stdio: ["pipe", "ignore", "inherit"],
    // Ctrl+C in the terminal ends it only after the windows have made their last saves.
    detached: true,
  });
  server.on("error", (error) => console.error("The server could not be started", error));
  while (server.exitCode === null && server.pid !== undefined && !(await answers()))
    await new Promise((resolve) => setTimeout(resolve, 100));
  return server;
}
