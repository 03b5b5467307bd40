import { spawnSync } from "node:child_process";
import { existsSync, readdirSync, statSync } from "node:fs";
import { join, resolve } from "node:path";

export const root = resolve(import.meta.dirname, "..");

/** Runs a command in the project's folder; a failure ends this process with its exit code. */
export function run(command, args, options = {}) {
  const { status, error } = spawnSync(command, args, { cwd: root, stdio: "inherit", ...options });
  if (error) throw error;
  if (status !== 0) process.exit(status ?? 1);
}

/** Runs a program that the project's packages bring. */
export function runTool(name, args, options) {
  run(process.execPath, [toolPath(name), ...args], options);
}

function toolPath(name) {
  const paths = {
    vite: "vite/bin/vite.js",
    vitest: "vitest/vitest.mjs",
    tsc: "typescript/bin/tsc",
    biome: "@biomejs/biome/bin/biome",
  };
  return join(root, "node_modules", paths[name]);
}

function modifiedAt(path) {
  return existsSync(path) ? statSync(path).mtimeMs : 0;
}

/** The latest change of a file or of anything in a folder. */
export function newestIn(path) {
  if (!existsSync(path)) return 0;
  if (!statSync(path).isDirectory()) return modifiedAt(path);
  return Math.max(0, ...readdirSync(path).map((name) => newestIn(join(path, name))));
}

/** Installs the packages when they are missing or older than the list of them. */
export function installPackages() {
  const installed = modifiedAt(join(root, "node_modules/.package-lock.json"));
  if (installed >= modifiedAt(join(root, "package-lock.json"))) return;
  console.log("Installing packages (the first time takes about two minutes)…");
  run("npm", ["ci", "--no-audit", "--no-fund", "--loglevel=error"], { shell: process.platform === "win32" });
}

/** Builds the interface into web/ when a source is newer than the last build. */
export function buildInterface() {
  const sources = ["src", "guide", "public", "index.html", "terms.html", "privacy.html", "download.html"];
  const settings = ["vite.config.ts", "scripts/addons", "scripts/guide", "package-lock.json"];
  const newest = Math.max(...[...sources, ...settings].map((name) => newestIn(join(root, name))));
  if (modifiedAt(join(root, "web/index.html")) > newest) return;
  console.log("Building the interface…");
  runTool("vite", ["build", "--logLevel", "error"]);
}
