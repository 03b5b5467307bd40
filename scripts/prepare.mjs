import { spawnSync } from "node:child_process";
import { existsSync, lstatSync, readdirSync, readFileSync, statSync } from "node:fs";
import { createRequire } from "node:module";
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

function readPackages(path) {
  return existsSync(path) ? JSON.parse(readFileSync(path, "utf8")).packages : {};
}

/** Whether exactly the listed versions are there; of optional packages only those for this machine are. */
export function arePackagesInstalled(folder) {
  const wanted = readPackages(join(folder, "package-lock.json"));
  const installed = readPackages(join(folder, "node_modules/.package-lock.json"));
  return Object.entries(wanted).every(([path, { version, optional }]) => {
    if (path === "") return true;
    return installed[path] ? installed[path].version === version : optional;
  });
}

/** Whether SQLite runs here: it was compiled for the version of Node.js that installed it. */
function doesDatabaseRun() {
  try {
    const Sqlite = createRequire(import.meta.url)("better-sqlite3");
    new Sqlite(":memory:").close();
    return true;
  } catch {
    return false;
  }
}

/** Installs the packages when they are missing, others than those in the list, or made for another Node.js. */
export function installPackages() {
  if (arePackagesInstalled(root) && doesDatabaseRun()) return;
  const folder = join(root, "node_modules");
  if (lstatSync(folder, { throwIfNoEntry: false })?.isSymbolicLink()) {
    console.error(`${folder} is a link to packages of another version. Remove the link and start again.`);
    process.exit(1);
  }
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
