import { readFileSync, writeFileSync } from "node:fs";
import { join, relative, sep } from "node:path";
import { build, type Plugin, type Rolldown } from "vite";
import { filesIn, root, sha256 } from "./addons/buildAddon.ts";

/** The scripts and styles whose names change with their content. */
const isHashed = (path: string) => /^(assets|bundled-addons)\/.*-[A-Za-z0-9_-]{8}\.\w+$/.test(path);

/** Every file of the built interface, with what tells its versions apart. */
function listFiles(folder: string) {
  const paths = filesIn(folder).map((path) => relative(folder, path).replaceAll(sep, "/"));
  return paths.sort().flatMap((path) => {
    // The guide is large, and read where there is a server.
    if ((path.endsWith(".html") && path !== "index.html") || path.startsWith("guide/")) return [];
    const revision = isHashed(path)
      ? null
      : sha256(readFileSync(join(folder, path)))
          .digest("hex")
          .slice(0, 16);
    return { url: path === "index.html" ? "/" : `/${path}`, revision };
  });
}

/** Adds the service worker that keeps the interface in the browser (`src/shell/offline/`). */
export const interfaceWorker: Plugin = {
  name: "interface-worker",
  apply: "build",
  async writeBundle({ dir = "" }) {
    const keptFiles = listFiles(dir);
    const { output } = (await build({
      root,
      configFile: false,
      publicDir: false,
      logLevel: "error",
      define: { keptFiles: JSON.stringify(keptFiles), "process.env.NODE_ENV": '"production"' },
      build: {
        write: false,
        target: "es2022",
        modulePreload: false,
        rolldownOptions: {
          input: join(root, "src/shell/offline/interfaceWorker.ts"),
          output: { format: "iife" },
        },
      },
    })) as Rolldown.RolldownOutput;
    writeFileSync(join(dir, "worker.js"), output[0].code);
  },
};
