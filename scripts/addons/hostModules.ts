import type { Plugin } from "vite";

/** What the interface shares with add-ons (`src/addons/host/sharedModules.ts`), as code that reads it. */
const shared: Record<string, string> = {
  react: '__norviShared["react"]',
  "react-dom": '__norviShared["react-dom"]',
  "react-dom/client": '__norviShared["react-dom/client"]',
  "react/jsx-runtime": '__norviShared["react/jsx-runtime"]',
  // React offers the helper of its compiler under this name, too.
  "react/compiler-runtime": '__norviShared["react"].__COMPILER_RUNTIME',
};

/** Add-ons draw within the interface: they take its React, and a bundle never carries one of its own. */
export const hostModules: Plugin = {
  name: "host-modules",
  enforce: "pre",
  resolveId(id, importer) {
    if (Object.hasOwn(shared, id)) return `\0host:${id}`;
    if (/^(react|react-dom|scheduler)(\/|$)/.test(id))
      throw new Error(`${importer} imports ${id}, which the interface does not share with add-ons`);
    return undefined;
  },
  load(id) {
    return id.startsWith("\0host:") ? `module.exports = globalThis.${shared[id.slice(6)]};` : undefined;
  },
};
