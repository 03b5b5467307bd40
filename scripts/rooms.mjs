// Refuses imports that run against the order of the rooms; ARCHITECTURE.md says why.
import { readdirSync, readFileSync, statSync } from "node:fs";
import { dirname, join, relative, resolve, sep } from "node:path";

const order = [
  "platform",
  "i18n",
  "model",
  "ui",
  "formula",
  "api",
  "store",
  "cloud",
  "seams",
  "editor",
  "database",
  "pages",
  "exchange",
  "ai",
  "addons",
  "shell",
];
/** Neighbours that meet only through `seams`. */
const apart = { store: ["cloud"], database: ["editor"] };
/** What the server may use: pure code without a browser. */
const serverMayUse = ["model", "formula", "api", "exchange", "ai", "i18n"];

const root = resolve(import.meta.dirname, "..");

function* sources(folder) {
  for (const name of readdirSync(folder)) {
    const path = join(folder, name);
    if (statSync(path).isDirectory()) yield* sources(path);
    else if (/\.tsx?$/.test(name)) yield path;
  }
}

/** The room of a file under src/, "server", or null. */
function roomOf(path) {
  const parts = relative(root, path).split(sep);
  if (parts[0] === "server") return "server";
  return parts[0] === "src" && parts.length > 2 ? parts[1] : null;
}

const faults = [];
for (const folder of ["src", "server"]) {
  for (const path of sources(join(root, folder))) {
    const room = roomOf(path);
    if (!room || /(\.test|Fixture)\.tsx?$/.test(path)) continue;
    for (const [, target] of readFileSync(path, "utf8").matchAll(/(?:from|import)\s*\(?\s*"(\.[^"]+)"/g)) {
      const other = roomOf(resolve(dirname(path), target));
      if (!other || other === room) continue;
      const allowed =
        room === "server"
          ? serverMayUse.includes(other)
          : other !== "server" && order.indexOf(other) < order.indexOf(room) && !apart[room]?.includes(other);
      if (!allowed) faults.push(`${relative(root, path)} imports ${target}: ${room} must not use ${other}`);
    }
  }
}
if (faults.length > 0) {
  console.error(faults.join("\n"));
  process.exit(1);
}
