import babel from "@rolldown/plugin-babel";
import react, { reactCompilerPreset } from "@vitejs/plugin-react";
import { defineConfig, type Plugin } from "vite";
import { bundledAddons } from "./scripts/addons/bundledAddons.ts";
import { bundledGuide } from "./scripts/guide/bundledGuide.ts";
import { importsAhead } from "./scripts/importsAhead.ts";
import { interfaceWorker } from "./scripts/interfaceWorker.ts";

/** Where the server listens while the development server stands in front of it. */
const serverPort = Number(process.env.RUVEL_PORT ?? 8081);
const devPort = Number(process.env.RUVEL_DEV_PORT ?? 8080);
const toServer = { target: `http://127.0.0.1:${serverPort}`, changeOrigin: false };

/**
 * What the workspace needs at its start comes as one file: divided among all who share a part of it, it
 * would be a hundred, and larger. The documents (terms and such) load only the languages.
 */
const firstFiles = [
  {
    name: "language",
    test: /[\\/]src[\\/]i18n[\\/]|vite[\\/](preload-helper|modulepreload-polyfill)/,
    tags: ["$initial" as const],
    priority: 3,
  },
  {
    name: "workspace",
    test: (id: string) => !/\.html|[\\/]shell[\\/](main|documentPage)\./.test(id),
    tags: ["$initial" as const],
    priority: 2,
  },
  // Many tiny files would be named over and over.
  { name: "icons", test: /[\\/]lucide-react[\\/]/ },
  { name: "merging", test: /[\\/]model[\\/]merge[\\/](?!patch)/ },
  // Sync reads these at its start, when there is nothing to merge yet.
  {
    name: "documents",
    test: /[\\/](trashedPages|escapedPages|foreignBlocks|mediaWalk|syncPath|tabTurn)\.ts/,
    priority: 1,
  },
];

/**
 * Tells `theme.js` where the Arabic texts of the first screen are: whoever reads Arabic fetches them beside the
 * code, and not after it.
 */
const arabicAhead: Plugin = {
  name: "arabic-ahead",
  transformIndexHtml: {
    order: "post",
    handler(page, { bundle = {} }) {
      const texts = Object.values(bundle).find(
        (file) => file.type === "chunk" && file.name === "arabicInterface",
      );
      return texts && page.replace('/theme.js"', `/theme.js" data-arabic="/${texts.fileName}"`);
    },
  },
};

export default defineConfig({
  plugins: [
    react(),
    babel({ presets: [reactCompilerPreset()] }),
    arabicAhead,
    bundledAddons(),
    bundledGuide(),
    importsAhead,
    interfaceWorker,
  ],
  build: {
    outDir: "web",
    target: "es2022",
    rolldownOptions: {
      input: { index: "index.html", terms: "terms.html", privacy: "privacy.html", download: "download.html" },
      output: { codeSplitting: { groups: firstFiles } },
    },
  },
  server: {
    port: devPort,
    strictPort: true,
    proxy: {
      "/api": toServer,
      "/s/": toServer,
      "/share/": toServer,
      "/feeds/": toServer,
      "/addons/": toServer,
      "/download/": toServer,
    },
  },
});
