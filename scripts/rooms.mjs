// Refuses imports that run against the order of the rooms, and styles outside the layer of their room;
// ARCHITECTURE.md says why.
import { existsSync, readdirSync, readFileSync, statSync } from "node:fs";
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
  "addons",
  "ai",
  "shell",
];
/** Neighbours that meet only through `seams`. */
const apart = { store: ["cloud"], database: ["editor"] };
/** What the server may use: pure code without a browser. Of databases that is what computes, not what draws. */
const serverMayUse = [
  "model",
  "formula",
  "api",
  "exchange",
  "i18n",
  "database/engine",
  "ai/markdown",
  "ai/tools",
  "ai/mcp",
];
/**
 * The desktop program and its parts: what each may use. Of the server that is how the interface is sent, and which
 * addresses are open to everybody.
 */
const desktopMayUse = {
  "desktop/operations": ["desktop/operations", "src/platform", "src/model", "server/frame/publicAddress.ts"],
  "desktop/page": ["desktop/page", "src/platform", "desktop/operations/hostOperations.ts"],
  desktop: [
    "desktop",
    "src/platform",
    "src/model",
    "server/website/interfaceHeaders.ts",
    "server/frame/fileTypes.ts",
  ],
};
/** A pure part of a room that also draws, and all that it may use: no packages, and none of its neighbours. */
const pureParts = {
  "database/engine": ["model", "formula", "i18n"],
  "ai/markdown": ["model", "formula", "i18n", "database/engine"],
  "ai/tools": ["model", "formula", "i18n", "database/engine", "ai/markdown"],
  "ai/mcp": ["model", "formula", "i18n", "database/engine", "ai/markdown", "ai/tools"],
};

const root = resolve(import.meta.dirname, "..");

function* files(folder, ending) {
  for (const name of readdirSync(folder)) {
    const path = join(folder, name);
    if (statSync(path).isDirectory()) yield* files(path, ending);
    else if (ending.test(name)) yield path;
  }
}

/** What the files of a folder import: each file with the name as written, and the path where that is one. */
function* importsIn(folder) {
  for (const path of files(join(root, folder), /\.tsx?$/)) {
    if (/(\.test|Fixture)\.tsx?$/.test(path)) continue;
    for (const [, name] of readFileSync(path, "utf8").matchAll(/(?:from|import)\s*\(?\s*"([^"]+)"/g))
      yield { path, name, target: name.startsWith(".") ? resolve(dirname(path), name) : null };
  }
}

/** The room of a file under src/, "server", or null. */
function roomOf(path) {
  const parts = relative(root, path).split(sep);
  if (parts[0] === "server") return "server";
  return parts[0] === "src" && parts.length > 2 ? parts[1] : null;
}

const isIn = (path, folders) => folders.some((folder) => path.startsWith(join(root, "src", folder) + sep));

const faults = [];
for (const { path, name, target } of [...importsIn("src"), ...importsIn("server")]) {
  const [room, other] = [roomOf(path), target && roomOf(target)];
  if (!room || !other || other === room) continue;
  const isAllowed =
    room === "server"
      ? isIn(target, serverMayUse)
      : other !== "server" && order.indexOf(other) < order.indexOf(room) && !apart[room]?.includes(other);
  if (!isAllowed) faults.push(`${relative(root, path)} imports ${name}: ${room} must not use ${other}`);
}
for (const [part, others] of Object.entries(pureParts).filter(([part]) =>
  existsSync(join(root, "src", part)),
)) {
  for (const { path, name, target } of importsIn(join("src", part))) {
    if (target && isIn(target, [part, ...others])) continue;
    faults.push(`${relative(root, path)} imports ${name}: ${part} must stay pure, for the server`);
  }
}
for (const { path, name, target } of importsIn("desktop")) {
  if (!target) continue;
  const part = Object.keys(desktopMayUse).find((folder) => path.startsWith(join(root, folder) + sep));
  const isAllowed = desktopMayUse[part].some((place) =>
    `${target}${sep}`.startsWith(join(root, place) + sep),
  );
  if (!isAllowed) faults.push(`${relative(root, path)} imports ${name}: ${part} must not use it`);
}
for (const { path, name, target } of [...importsIn("src"), ...importsIn("server")]) {
  if (target?.startsWith(join(root, "desktop") + sep))
    faults.push(`${relative(root, path)} imports ${name}: nobody uses the desktop program`);
}
for (const path of files(join(root, "src"), /\.css$/)) {
  const room = roomOf(path);
  // What every room shares comes in the layers before it.
  const layers = room === "ui" ? ["reset", "tokens", "ui"] : [room];
  for (const [, layer] of readFileSync(path, "utf8").matchAll(/^@layer ([\w-]+) \{/gm)) {
    if (!layers.includes(layer))
      faults.push(`${relative(root, path)}: its layer must be ${layers.at(-1)}, not ${layer}`);
  }
}
if (faults.length > 0) {
  console.error(faults.join("\n"));
  process.exit(1);
}
