// Prints what the first screen loads, the largest parts first: `node scripts/firstScreen.mjs`.
import { gzipSync } from "node:zlib";
import { build } from "vite";
import { root } from "./prepare.mjs";

const listed = 40;

/** The room or package that a module belongs to, two folders deep. */
function partOf(id) {
  const [, packageName] = /.*node_modules\/((?:@[^/]+\/)?[^/]+)/.exec(id) ?? [];
  return packageName ?? id.replace(`${root}/`, "").split("/").slice(0, 3).join("/");
}

/** The files that a page's script brings along at once. */
function firstFilesOf(entry, files) {
  const reached = new Set([entry.fileName]);
  for (const name of reached) for (const other of files.get(name)?.imports ?? []) reached.add(other);
  return [...reached].map((name) => files.get(name));
}

const { output } = await build({ root, logLevel: "error", build: { write: false } });
const files = new Map(output.filter((file) => file.type === "chunk").map((file) => [file.fileName, file]));
const entry = [...files.values()].find((file) => file.isEntry && file.name === "index");

for (const { fileName, code, modules } of firstFilesOf(entry, files)) {
  const size = gzipSync(code).length / 1024;
  console.log(`${size.toFixed(1).padStart(6)} KB  ${fileName}`);
  const lengths = new Map();
  let whole = 0;
  for (const [id, { renderedLength }] of Object.entries(modules)) {
    lengths.set(partOf(id), (lengths.get(partOf(id)) ?? 0) + renderedLength);
    whole += renderedLength;
  }
  // Compressed together they have no sizes of their own: each gets its share.
  const parts = [...lengths].sort(([, one], [, other]) => other - one).slice(0, listed);
  for (const [part, length] of parts) {
    const share = (size * length) / whole;
    if (share >= 0.5) console.log(`${share.toFixed(1).padStart(14)}  ${part}`);
  }
}
