import { once } from "node:events";
import { createWriteStream, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import type { TestProject } from "vitest/node";
import { startServerProgram } from "../server/testing/serverProgram.ts";

declare module "vitest" {
  interface ProvidedContext {
    /** Where the product runs. */
    serverUrl: string;
    /** Everything the server keeps: its database, files and log. */
    serverFolder: string;
  }
}

/** Runs the whole product for these tests: the built interface (or the one in E2E_WEB) and a server of its own. */
export async function setup(project: TestProject): Promise<() => Promise<void>> {
  const folder = mkdtempSync(join(tmpdir(), "ruvel-e2e-"));
  const { url, program } = await startServerProgram(join(folder, "data"), {
    RUVEL_WEB: resolve(process.env.E2E_WEB ?? "web"),
    RUVEL_TEST: "on",
    RUVEL_MAIL: "folder",
  });
  program.stdout?.pipe(createWriteStream(join(folder, "server.log")));
  project.provide("serverUrl", url);
  project.provide("serverFolder", folder);
  return async () => {
    const ended = once(program, "exit");
    program.kill();
    await ended;
    rmSync(folder, { recursive: true, force: true });
  };
}
