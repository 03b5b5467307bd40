import { basename } from "node:path";
import type { Plugin, Rolldown } from "vite";

/**
 * Lets each part that comes late name by itself all files that it needs, however deep they lie, so that the browser
 * fetches them together. Otherwise the first screen would carry these lists.
 */
export const importsAhead: Plugin = {
  name: "imports-ahead",
  apply: "build",
  config: () => ({
    build: {
      modulePreload: {
        resolveDependencies: (_file, needed, { hostType }) => (hostType === "html" ? needed : []),
      },
    },
  }),
  generateBundle: {
    order: "post",
    handler(_options, bundle) {
      for (const part of Object.values(bundle)) {
        if (part.type !== "chunk" || !part.isDynamicEntry) continue;
        const deeper = neededBy(part, bundle).filter((file) => !part.imports.includes(file));
        part.code = deeper.map((file) => `import"./${basename(file)}";`).join("") + part.code;
      }
    },
  },
};

/** In the order in which they run: what a file needs comes before it. */
function neededBy(
  part: Rolldown.OutputChunk,
  bundle: Rolldown.OutputBundle,
  seen = new Set<string>(),
): string[] {
  return part.imports.flatMap((file) => {
    const other = bundle[file];
    if (other?.type !== "chunk" || seen.has(file)) return [];
    seen.add(file);
    return [...neededBy(other, bundle, seen), file];
  });
}
