import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { extname, join } from "node:path";
import type { Plugin } from "vite";
import type { AddonManifest } from "../../src/platform/addonManifest.ts";
import { addonsFolder, type BuiltAddon, buildAddon, filesIn, root, sha256 } from "./buildAddon.ts";

/*
 * The add-ons of this repository, as the interface brings them along: `bundled-addons/<id>/<version>/…` with
 * the catalogue in front. An add-on is a folder in src/addons/ that holds a manifest.json.
 */

const cacheFolder = join(root, "node_modules/.cache/ruvel-addons");
const webFolder = "bundled-addons";

interface Kept {
  /** What the sources were then, the packages and these scripts included. */
  fingerprint: string;
  sources: string[];
  manifest: AddonManifest;
  files: Record<string, string>;
}

function fingerprintOf(id: string, sources: readonly string[]): string {
  const own = [...filesIn(join(addonsFolder, id)), ...filesIn(join(root, "scripts/addons"))];
  const all = new Set(
    [...own, ...sources, join(root, "package-lock.json")].filter((path) => !/\.test\./.test(path)),
  );
  const hash = sha256("");
  for (const path of Array.from(all).sort()) hash.update(path.slice(root.length)).update(contentOf(path));
  return hash.digest("hex");
}

function contentOf(path: string): Buffer | string {
  try {
    return readFileSync(path);
  } catch {
    return "";
  }
}

function readKept(path: string): Kept | null {
  try {
    return JSON.parse(readFileSync(path, "utf8")) as Kept;
  } catch {
    return null;
  }
}

/** An add-on as it was built last, if nothing in it has changed since; else built anew. */
async function builtAddon(id: string): Promise<Omit<BuiltAddon, "sources">> {
  const path = join(cacheFolder, `${id}.json`);
  const kept = readKept(path);
  if (kept && kept.fingerprint === fingerprintOf(id, kept.sources)) {
    const files = Object.entries(kept.files).map(
      ([name, text]) => [name, Buffer.from(text, "base64")] as const,
    );
    return { manifest: kept.manifest, files: new Map(files) };
  }
  const { manifest, files, sources } = await buildAddon(id);
  const next: Kept = {
    fingerprint: fingerprintOf(id, sources),
    sources,
    manifest,
    files: Object.fromEntries(Array.from(files, ([name, bytes]) => [name, bytes.toString("base64")])),
  };
  mkdirSync(cacheFolder, { recursive: true });
  // Another build may be reading it.
  writeFileSync(`${path}.${process.pid}`, JSON.stringify(next));
  renameSync(`${path}.${process.pid}`, path);
  return { manifest, files };
}

/** Every file of all add-ons, the catalogue included, by its path in the built interface. */
async function builtFiles(): Promise<Map<string, Buffer>> {
  const ids = readdirSync(addonsFolder).filter((id) => existsSync(join(addonsFolder, id, "manifest.json")));
  const files = new Map<string, Buffer>();
  const manifests: AddonManifest[] = [];
  for (const id of ids) {
    const addon = await builtAddon(id);
    manifests.push(addon.manifest);
    for (const [path, bytes] of addon.files)
      files.set(`${webFolder}/${id}/${addon.manifest.version}/${path}`, bytes);
  }
  const catalog = { issuedAt: new Date().toISOString(), addons: manifests };
  return files.set(`${webFolder}/catalog.json`, Buffer.from(JSON.stringify(catalog)));
}

/**
 * Scripts that an add-on fetches by itself, with the hashes that the browser compares them with. The add-on host
 * sees to the main module, whose address has a query.
 */
function importMapOf(files: ReadonlyMap<string, Buffer>): string {
  const scripts = Array.from(files).filter(([path]) => path.endsWith(".js") && !path.endsWith("/main.js"));
  const integrity = scripts.map(([path, bytes]) => [`/${path}`, `sha256-${sha256(bytes).digest("base64")}`]);
  return JSON.stringify({ integrity: Object.fromEntries(integrity) });
}

const types: Record<string, string> = {
  ".js": "text/javascript",
  ".css": "text/css",
  ".json": "application/json",
  ".svg": "image/svg+xml",
};

/** Puts the add-ons into the built interface, and serves them while somebody develops it. */
export function bundledAddons(): Plugin {
  let files = Promise.resolve(new Map<string, Buffer>());
  return {
    name: "bundled-addons",
    buildStart() {
      // Together with everything else. Who waits for it below hears of a failure.
      if (this.environment.mode === "build") files = builtFiles();
      files.catch(() => {});
    },
    async generateBundle() {
      for (const [fileName, source] of await files) this.emitFile({ type: "asset", fileName, source });
    },
    transformIndexHtml: {
      order: "post",
      async handler(page, { bundle, path }) {
        if (!bundle || path !== "/index.html") return page;
        const map = `<script type="importmap">${importMapOf(await files)}</script>\n    `;
        return page.replace('<script src="/theme.js"', (script) => map + script);
      },
    },
    configureServer(server) {
      server.middlewares.use(`/${webFolder}`, (request, response, next) => {
        const path = (request.url ?? "").replace(/^\/|\?.*/g, "");
        // With the catalogue the page begins anew, perhaps with changed sources.
        if (path === "catalog.json") files = builtFiles();
        files.then((built) => {
          const bytes = built.get(`${webFolder}/${path}`);
          if (!bytes) return next();
          response.setHeader("Content-Type", types[extname(path)] ?? "application/octet-stream");
          response.end(bytes);
        }, next);
      });
    },
  };
}
