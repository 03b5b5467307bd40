import { spawn } from "node:child_process";
import { dirname } from "node:path";
import type { SystemPrograms } from "./operations/hostOperations.ts";

const opener = { darwin: "open", win32: "explorer.exe" }[process.platform as string] ?? "xdg-open";

/** Lets the system open something; its program lives on without this one. */
function open(what: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(opener, [what], { stdio: "ignore", detached: true });
    child.once("error", reject);
    child.once("spawn", () => {
      child.unref();
      resolve();
    });
  });
}

export const systemPrograms: SystemPrograms = {
  openAddress: open,
  openFile: open,
  showInFolder: (path) => open(dirname(path)),
  registerLinks: async () => {},
};
