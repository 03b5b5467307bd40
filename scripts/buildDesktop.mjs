import { existsSync } from "node:fs";
import { join } from "node:path";
import { newestIn, root } from "./prepare.mjs";

export const desktopFolder = join(root, "built/desktop");

/** Builds the desktop program when a source is newer than the last build: the program itself, and its script for pages. */
export async function buildDesktop() {
  const sources = [
    "desktop",
    "src/platform",
    "src/model",
    "server/frame",
    "server/website",
    "scripts/buildDesktop.mjs",
  ];
  const newest = Math.max(...sources.map((name) => newestIn(join(root, name))));
  const page = join(desktopFolder, "page.js");
  if (existsSync(page) && newestIn(page) > newest) return;
  const { build } = await import("vite");
  // A build sets it for its whole process, and tests that follow would get the React of production.
  const { NODE_ENV } = process.env;
  const common = { configFile: false, root, logLevel: "error", publicDir: false };
  const output = { outDir: desktopFolder, target: "es2023" };
  await build({
    ...common,
    build: {
      ...output,
      ssr: "desktop/main.ts",
      emptyOutDir: true,
      rolldownOptions: { output: { entryFileNames: "main.js" } },
    },
  });
  await build({
    ...common,
    build: {
      ...output,
      emptyOutDir: false,
      lib: { entry: "desktop/page/main.ts", formats: ["iife"], name: "page", fileName: () => "page.js" },
    },
  });
  if (NODE_ENV) process.env.NODE_ENV = NODE_ENV;
  else delete process.env.NODE_ENV;
}
