import { readdirSync, readFileSync } from "node:fs";
import { basename, join, resolve } from "node:path";
import type { Plugin } from "vite";
import type { OwnSteps } from "../buildAddon.ts";
import { editEditor } from "./editorEdits.ts";

const root = resolve(import.meta.dirname, "../../..");
const packages = join(root, "node_modules");
const editorFolder = join(packages, "@excalidraw/excalidraw/dist/prod");

const editedEditor: Plugin = {
  name: "edited-editor",
  transform: {
    filter: { id: /@excalidraw[\\/]excalidraw[\\/]dist[\\/]prod[\\/][\w-]+\.js$/ },
    handler: (code, id) => editEditor(basename(id), code),
  },
};

const fontPaths = readdirSync(join(editorFolder, "fonts"), { recursive: true, encoding: "utf8" })
  // Those for Chinese, Japanese and Korean have 12 MB; the editor's own controls find theirs by the style sheet.
  .filter((path) => path.endsWith(".woff2") && !/^(Xiaolai|Assistant)/.test(path))
  .map((path) => path.replaceAll("\\", "/"));

const { version } = JSON.parse(
  readFileSync(join(packages, "@excalidraw/excalidraw/package.json"), "utf8"),
) as { version: string };
if (version !== "0.18.1")
  throw new Error(`Look at editorEdits.ts again for version ${version} of the editor`);

export const whiteboardSteps: OwnSteps = {
  plugins: [editedEditor],
  groups: [
    {
      name: "editor",
      // With its words and a polyfill, which each start asks for: among the diagrams they would bring them all.
      test: /excalidraw[\\/]dist[\\/]prod[\\/](?!subset)|browser-fs-access|canvas-roundrect-polyfill/,
      priority: 3,
    },
    { name: "pictures", test: /node_modules[\\/](pica|image-blob-reduce)/, priority: 2 },
    { name: "diagrams", test: /node_modules/, priority: 1 },
  ],
  copies: {
    ...Object.fromEntries(fontPaths.map((path) => [`fonts/${path}`, join(editorFolder, "fonts", path)])),
    "fonts/Arabic/Marhey-Arabic.woff2": join(
      packages,
      "@fontsource/marhey/files/marhey-arabic-400-normal.woff2",
    ),
    "fonts/Arabic/OFL.txt": join(packages, "@fontsource/marhey/LICENSE"),
  },
};
