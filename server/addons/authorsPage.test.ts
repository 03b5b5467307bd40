import { execFileSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { checkAddon } from "./checkAddon.ts";

const root = resolve(import.meta.dirname, "../..");
/** A file of the page for authors: its name in the text before it, then what stands in it. */
const file = /^`([\w.]+)`.*\n\n```\w+\n([\s\S]*?)^```$/gm;

test("what the page for authors shows is built to an add-on that the server takes", async () => {
  const folder = mkdtempSync(join(tmpdir(), "ruvel-author-"));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  symlinkSync(join(root, "node_modules"), join(folder, "node_modules"));
  const page = readFileSync(join(root, "src/addons/api/README.md"), "utf8");
  for (const [, name = "", content = ""] of page.matchAll(file)) writeFileSync(join(folder, name), content);
  execFileSync(process.execPath, ["build.mjs"], { cwd: folder });

  const built = join(folder, "addons/tally/1.0.0");
  const manifest = await checkAddon(built, "tally", "1.0.0");
  expect(Object.keys(manifest.files).sort()).toEqual(["main.js", "style.css"]);
  // No React of its own, and nothing that a browser would look for by name.
  const code = readFileSync(join(built, "main.js"), "utf8");
  expect(code.length).toBeLessThan(5000);
  expect(code).not.toMatch(/\bfrom\s*"|\bimport\s*"/);
});
