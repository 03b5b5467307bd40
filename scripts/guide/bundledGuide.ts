import { readFileSync } from "node:fs";
import { extname, join, relative, sep } from "node:path";
import { tsImport } from "tsx/esm/api";
import { build, type Plugin, type Rolldown } from "vite";
import { filesIn, root } from "../addons/buildAddon.ts";

/*
 * The guide as the interface brings it along, in `guide/…`: a page for each article, with one style sheet, one
 * script and the pictures.
 */

type Files = Map<string, string | Uint8Array>;

const guideFolder = join(root, "guide");
const darkColors = /:root\[data-theme="dark"\] (\{[^}]*\})/;

/** The interface lets people choose a theme; the guide follows the system, and needs no script for that. */
const systemTheme: Plugin = {
  name: "system-theme",
  enforce: "pre",
  transform(code, id) {
    if (!id.endsWith("src/ui/tokens.css")) return null;
    if (!darkColors.test(code))
      this.error("The colours of the dark theme are not where the guide looks for them");
    return code.replace(darkColors, "@media (prefers-color-scheme: dark) { :root $1 }");
  },
};

/** The script and the style, with the fonts that the interface has, too. */
async function scriptAndStyle(writtenArticles: readonly string[]): Promise<Files> {
  const { output } = (await build({
    root,
    configFile: false,
    publicDir: false,
    logLevel: "error",
    plugins: [systemTheme],
    define: { writtenArticles: JSON.stringify(writtenArticles) },
    build: {
      write: false,
      target: "es2022",
      modulePreload: false,
      assetsInlineLimit: 0,
      cssCodeSplit: false,
      rolldownOptions: {
        input: { guide: join(guideFolder, "script/guide.ts") },
        output: {
          format: "iife",
          entryFileNames: "guide/guide.js",
          assetFileNames: ({ names }) =>
            names.some((name) => name.endsWith(".css")) ? "guide/guide.css" : "assets/[name]-[hash][extname]",
        },
      },
    },
  })) as Rolldown.RolldownOutput;
  return new Map(output.map((file) => [file.fileName, file.type === "chunk" ? file.code : file.source]));
}

async function guideFiles(supportAddress: string): Promise<Files> {
  // Read anew each time, so that a page shows what was just written.
  const { guidePages, writtenArticles }: typeof import("./guidePages.ts") = await tsImport(
    "./guidePages.ts",
    import.meta.url,
  );
  const pictures = filesIn(join(guideFolder, "img")).map(
    (path) => [`guide/${relative(guideFolder, path).replaceAll(sep, "/")}`, readFileSync(path)] as const,
  );
  const shared = await scriptAndStyle(writtenArticles());
  const fontNamed = (name: string) => `/${[...shared.keys()].find((path) => path.includes(name))}`;
  const fonts = {
    en: fontNamed("ibm-plex-sans-latin-wght-normal"),
    ar: fontNamed("ibm-plex-sans-arabic-arabic-400-normal"),
  };
  return new Map([...guidePages(supportAddress, fonts), ...shared, ...pictures]);
}

const types: Record<string, string> = {
  ".html": "text/html; charset=utf-8",
  ".js": "text/javascript",
  ".css": "text/css",
  ".webp": "image/webp",
  ".woff2": "font/woff2",
};

/** Puts the guide into the built interface, and serves it while somebody develops it. */
export function bundledGuide(): Plugin {
  let supportAddress = "";
  let files: Promise<Files> = Promise.resolve(new Map());
  const begin = () => {
    files = guideFiles(supportAddress);
    // Who waits for it below hears of a failure.
    files.catch(() => {});
  };
  return {
    name: "bundled-guide",
    configResolved({ env }) {
      supportAddress = env.VITE_RUVEL_SUPPORT_EMAIL ?? "";
    },
    buildStart() {
      if (this.environment.mode === "build") begin();
    },
    async generateBundle(_options, bundle) {
      for (const [fileName, source] of await files)
        if (!(fileName in bundle)) this.emitFile({ type: "asset", fileName, source });
    },
    configureServer(server) {
      server.middlewares.use((request, response, next) => {
        const [path = ""] = (request.url ?? "").split("?");
        if (path === "/guide" || path === "/guide/ar") {
          response.writeHead(301, { Location: `${path}/` });
          return response.end();
        }
        if (!/^\/(guide|assets)\//.test(path)) return next();
        if (/\/$|\.html$/.test(path)) begin();
        files.then((built) => {
          const name = path.slice(1).replace(/\/$/, "/index.html");
          const content = built.get(name);
          if (content === undefined) return next();
          response.setHeader("Content-Type", types[extname(name)] ?? "application/octet-stream");
          response.end(content);
        }, next);
      });
    },
  };
}
