import { type ChildProcess, spawn } from "node:child_process";
import { join } from "node:path";

/** Starts the server as a program of its own on any free port, for tests that kill or measure it. */
export async function startServerProgram(
  dataFolder: string,
  settings: Record<string, string> = {},
  { nodeOptions = [], options = [] }: { nodeOptions?: string[]; options?: string[] } = {},
): Promise<{ url: string; program: ChildProcess }> {
  const main = join(import.meta.dirname, "../main.ts");
  const program = spawn(process.execPath, [...nodeOptions, "--import", "tsx", main, ...options], {
    env: { ...process.env, RUVEL_DATA: dataFolder, RUVEL_PORT: "0", RUVEL_PUBLIC_URL: "", ...settings },
    stdio: ["ignore", "pipe", "inherit"],
  });
  return new Promise((resolve, reject) => {
    let text = "";
    program.stdout.on("data", (chunk: Buffer) => {
      // Read on after the start, too: a full pipe would stop the server.
      if (text.includes("\nready")) return;
      text += chunk;
      const url = text.match(/Ruvel is ready at (\S+)\n/)?.[1];
      if (!url) return;
      text = "\nready";
      resolve({ url, program });
    });
    program.on("exit", () => reject(new Error(`The server did not start: ${text}`)));
  });
}
