import { createHash } from "node:crypto";
import { existsSync, readdirSync, readFileSync } from "node:fs";
import { join, relative, resolve, sep } from "node:path";
import babel from "@rolldown/plugin-babel";
import react, { reactCompilerPreset } from "@vitejs/plugin-react";
import { build, type Plugin, type Rolldown } from "vite";
import type { AddonManifest } from "../../src/platform/addonManifest.ts";
import { hostModules, houseList, isHouseModule } from "./hostModules.ts";
import { whiteboardSteps } from "./whiteboard/whiteboardSteps.ts";

export const root = resolve(import.meta.dirname, "../..");
export const addonsFolder = join(root, "src/addons");

/** What the bundle of one add-on needs beyond the others. */
export interface OwnSteps {
  plugins: Plugin[];
  /** Scripts that stand together in one file: each file more is a hash more in the first page. */
  groups: Rolldown.CodeSplittingGroup[];
  /** Files that are copied as they are: their paths in the bundle with those on the disk. */
  copies: Record<string, string>;
}

const ownSteps: Record<string, Partial<OwnSteps>> = {
  whiteboard: whiteboardSteps,
  modules: {
    groups: [
      { name: "settings", test: /[\\/]addons[\\/]modules[\\/]connect[\\/]/, priority: 2 },
      { name: "tiles", test: /[\\/]src[\\/](?!addons[\\/]modules[\\/]main\.tsx)/, priority: 1 },
    ],
  },
  graph: {
    groups: [
      { name: "graph", test: /lucide-react|[\\/]src[\\/](?!addons[\\/]graph[\\/]main\.tsx)/, priority: 11 },
    ],
  },
  study: {
    groups: [
      {
        name: "study",
        // All but `main.tsx` and what waits there for its moment.
        test: /lucide-react|[\\/]src[\\/](?!addons[\\/]study[\\/](main|.*(scheduleHighlightReminders|watchFocusSessions))\.)/,
        priority: 11,
      },
    ],
  },
};

export interface BuiltAddon {
  manifest: AddonManifest;
  files: Map<string, Buffer>;
  /** The sources outside of the packages that went into it. */
  sources: string[];
}

/** The files in a folder and the folders in it; none when it is missing. */
export function filesIn(folder: string): string[] {
  if (!existsSync(folder)) return [];
  const entries = readdirSync(folder, { recursive: true, withFileTypes: true });
  return entries.filter((entry) => entry.isFile()).map((entry) => join(entry.parentPath, entry.name));
}

export const sha256 = (content: string | Uint8Array) => createHash("sha256").update(content);

/** Makes the folder of an add-on as it is served: `manifest.json` names every file with its hash. */
export async function buildAddon(id: string): Promise<BuiltAddon> {
  const folder = join(addonsFolder, id);
  const described = JSON.parse(readFileSync(join(folder, "manifest.json"), "utf8")) as AddonManifest;
  const { plugins = [], groups = [], copies = {} } = ownSteps[id] ?? {};
  const { output, sources, usesHouse } = await bundle(folder, plugins, groups);

  const files = new Map<string, Buffer>();
  for (const path of filesIn(join(folder, "assets")))
    files.set(relative(folder, path).replaceAll(sep, "/"), readFileSync(path));
  for (const [path, original] of Object.entries(copies)) files.set(path, readFileSync(original));
  for (const file of output)
    files.set(file.fileName, Buffer.from(file.type === "chunk" ? file.code : file.source));

  const paths = Array.from(files.keys()).sort();
  for (const path of [described.main, ...(described.styles ?? [])])
    if (!files.has(path)) throw new Error(`The bundle of ${id} lacks ${path}`);
  const sizes = paths.map((path) => files.get(path)?.length ?? 0);
  const manifest: AddonManifest = {
    ...described,
    ...(usesHouse && { usesHouse }),
    files: Object.fromEntries(
      paths.map((path, index) => [
        path,
        { sha256: sha256(files.get(path) ?? "").digest("hex"), size: sizes[index] ?? 0 },
      ]),
    ),
    size: { install: sizes.reduce((sum, size) => sum + size, 0), onDemand: 0 },
  };
  files.set("manifest.json", Buffer.from(JSON.stringify(manifest)));
  return { manifest, files, sources };
}

/** What the first script of an add-on has in common with those that it fetches later. */
const sharedScripts: Rolldown.CodeSplittingGroup = {
  name: "shared",
  test: /^\0host:|preload-helper|lucide-react|[\\/]src[\\/]model[\\/]/,
  priority: 10,
};

async function bundle(folder: string, plugins: Plugin[], groups: Rolldown.CodeSplittingGroup[]) {
  const sources: string[] = [];
  let usesHouse = false;
  const noteSources: Plugin = {
    name: "note-sources",
    generateBundle() {
      const modules = Array.from(this.getModuleIds(), (id) => id.replace(/\?.*/, ""));
      usesHouse = modules.some(isHouseModule);
      const files = usesHouse ? [...modules, houseList] : modules;
      sources.push(...files.filter((id) => existsSync(id) && !id.includes("node_modules")));
    },
  };
  // The development server, which may be asking, has set it otherwise, and React would be another one.
  const { NODE_ENV } = process.env;
  process.env.NODE_ENV = "production";
  const result = (await build({
    root: folder,
    configFile: false,
    publicDir: false,
    logLevel: "error",
    // Files find each other wherever the folder lies.
    base: "",
    plugins: [hostModules(), ...plugins, react(), babel({ presets: [reactCompilerPreset()] }), noteSources],
    build: {
      write: false,
      target: "es2022",
      cssCodeSplit: false,
      modulePreload: false,
      assetsInlineLimit: 0,
      rolldownOptions: {
        input: join(folder, "main.tsx"),
        preserveEntrySignatures: "strict",
        output: {
          entryFileNames: "[name].js",
          chunkFileNames: "[name]-[hash].js",
          assetFileNames: ({ names: [name = ""] }) =>
            name.endsWith(".css") ? "style.css" : "assets/[name][extname]",
          codeSplitting: { groups: [sharedScripts, ...groups] },
        },
      },
    },
  }).finally(() => {
    if (NODE_ENV) process.env.NODE_ENV = NODE_ENV;
    else delete process.env.NODE_ENV;
  })) as Rolldown.RolldownOutput;
  for (const file of result.output) {
    // Its address carries a query: without one it would be fetched and run a second time.
    if (file.type === "chunk" && file.imports.includes("main.js"))
      throw new Error(`${file.fileName} imports the main module of ${folder}`);
  }
  return { output: result.output, sources, usesHouse };
}
