import { readFileSync } from "node:fs";
import { dirname, join, relative, resolve, sep } from "node:path";
import { parseSync, traverse } from "@babel/core";
import type { Plugin } from "vite";

/** What the interface shares with every add-on (`src/addons/host/sharedModules.ts`), as code that reads it. */
const shared: Record<string, string> = {
  react: '__norviShared["react"]',
  "react-dom": '__norviShared["react-dom"]',
  "react-dom/client": '__norviShared["react-dom/client"]',
  "react/jsx-runtime": '__norviShared["react/jsx-runtime"]',
  // React offers the helper of its compiler under this name, too.
  "react/compiler-runtime": '__norviShared["react"].__COMPILER_RUNTIME',
};

const sources = resolve(import.meta.dirname, "../../src");
/** Where these parts are listed. */
export const houseList = join(sources, "addons/host/houseModules.ts");

/** Pure code that remembers nothing: each add-on may carry a copy of what it uses. */
const copied = /^(model|addons|platform|database\/engine\/modules)\//;

/** The exports that the interface shares with the add-ons of this repository, by their file's path in `src/`. */
function readHouseModules(): ReadonlyMap<string, readonly string[]> {
  const tree = parseSync(readFileSync(houseList, "utf8"), {
    filename: houseList,
    configFile: false,
    babelrc: false,
    parserOpts: { plugins: ["typescript"] },
  });
  if (!tree) throw new Error(`${houseList} could not be read`);
  const found = new Map<string, string[]>();
  traverse(tree, {
    ObjectProperty({ node: { key, value } }) {
      if (key.type !== "StringLiteral" || value.type !== "ObjectExpression") return;
      const names = value.properties.flatMap((property) =>
        property.type === "ObjectProperty" && property.key.type === "Identifier" ? [property.key.name] : [],
      );
      found.set(key.value, names);
    },
  });
  return found;
}

const prefix = "\0host:";

/** Whether a module is read from the interface's own parts, and not only from its React. */
export const isHouseModule = (id: string) => id.startsWith(prefix) && !Object.hasOwn(shared, id.slice(6));

/**
 * Add-ons draw within the interface: they take its React and its own parts, and a bundle never carries one of
 * its own.
 */
export function hostModules(): Plugin {
  let house: ReturnType<typeof readHouseModules>;
  return {
    name: "host-modules",
    enforce: "pre",
    buildStart() {
      house = readHouseModules();
    },
    resolveId(id, importer) {
      if (Object.hasOwn(shared, id)) return prefix + id;
      if (/^(react|react-dom|scheduler)(\/|$)/.test(id))
        throw new Error(`${importer} imports ${id}, which the interface does not share with add-ons`);
      if (!id.startsWith(".") || !importer?.startsWith(sources)) return undefined;
      const path = relative(sources, join(dirname(importer), id)).replaceAll(sep, "/");
      if (house.has(path)) return prefix + path;
      if (path.startsWith("../") || copied.test(path)) return undefined;
      throw new Error(`${importer} imports ${path}: name what it uses in ${relative(sources, houseList)}`);
    },
    load(id) {
      if (!id.startsWith(prefix)) return undefined;
      const name = id.slice(prefix.length);
      if (Object.hasOwn(shared, name)) return `module.exports = globalThis.${shared[name]};`;
      const names = house.get(name)?.join(", ");
      return `const { ${names} } = globalThis.__norviShared["${name}"]; export { ${names} };`;
    },
  };
}
