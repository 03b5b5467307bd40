import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { chromium } from "playwright-core";
import { build } from "vite";
import { requireChromium } from "../scripts/chromium.mjs";
import type { ImportFindings } from "./importPage.ts";
import { writeLargeExport } from "./largeExport.ts";
import { atMost, type Measurement } from "./measurement.ts";

const tenGigabytes = { pages: 5000, databases: 300, files: 20_000, fileLength: 520_000 };
const megabyte = 1024 * 1024;

/** The importer as a script for an empty page. */
async function buildScript(): Promise<string> {
  const built = await build({
    configFile: false,
    logLevel: "error",
    build: {
      write: false,
      lib: { entry: resolve(import.meta.dirname, "importPage.ts"), formats: ["iife"], name: "bench" },
    },
  });
  const [bundle] = Array.isArray(built) ? built : [built];
  const script = bundle && "output" in bundle ? bundle.output[0] : undefined;
  if (!script) throw new Error("The importer could not be built.");
  return script.code;
}

/** The browser that keeps its profile in a folder, with all processes that it has started. */
function processesIn(folder: string): number[] {
  const ids = readdirSync("/proc").filter((name) => /^\d+$/.test(name));
  return ids.filter((id) => readFileSync(`/proc/${id}/cmdline`, "utf8").includes(folder)).map(Number);
}

/** Memory of its own that a process holds, in bytes; nothing once it has ended. */
function memoryOf(processId: number): number {
  const path = `/proc/${processId}/status`;
  const status = existsSync(path) ? readFileSync(path, "utf8") : "";
  return Number(/^RssAnon:\s+(\d+)/m.exec(status)?.[1] ?? 0) * 1024;
}

/** Measures the import of an export of ten gigabytes, with a file store that keeps nothing. */
export async function benchImport(size = tenGigabytes): Promise<Measurement[]> {
  const folder = mkdtempSync(join(tmpdir(), "ruvel-import-"));
  const archive = join(folder, "Export.zip");
  // With a profile, as people have one: without it the browser has no disk to put large files on.
  const executablePath = requireChromium();
  const context = await chromium.launchPersistentContext(join(folder, "profile"), { executablePath });
  try {
    writeLargeExport(archive, size);
    const page = await context.newPage();
    // Only pages that came safely may hash.
    const body = '<input type="file">';
    await page.route("http://localhost/", (route) => route.fulfill({ body, contentType: "text/html" }));
    await page.goto("http://localhost/");
    await page.addScriptTag({ content: await buildScript() });
    await page.setInputFiles("input", archive);

    const processes = processesIn(folder);
    const measure = () => processes.reduce((sum, id) => sum + memoryOf(id), 0);
    const before = measure();
    let most = before;
    const watch = setInterval(() => {
      most = Math.max(most, measure());
    }, 100);
    const found = (await page.evaluate("importPicked()")) as ImportFindings;
    clearInterval(watch);

    if (!found.isWhole || found.pages < size.pages || found.files !== size.files)
      throw new Error(`The import is not whole: ${JSON.stringify(found)}`);
    return [
      atMost("import an export of 10 GB", found.seconds, 300, "s"),
      atMost("memory that it takes", (most - before) / megabyte, 300, "MB"),
      atMost("the longest pause while it reads", found.whileReading, 100, "ms"),
      atMost("the longest pause while it makes pages", found.whileBuilding, 3000, "ms"),
    ];
  } finally {
    await context.close();
    rmSync(folder, { recursive: true });
  }
}
