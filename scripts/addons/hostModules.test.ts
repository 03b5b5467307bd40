import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { build, type Rolldown } from "vite";
import { afterEach, beforeEach, expect, test } from "vitest";
import { hostModules } from "./hostModules.ts";

let folder = "";
beforeEach(() => {
  folder = mkdtempSync(resolve("src/addons/trial-"));
});
afterEach(() => rmSync(folder, { recursive: true }));

async function bundle(code: string): Promise<string> {
  writeFileSync(join(folder, "main.ts"), code);
  const { output } = (await build({
    configFile: false,
    logLevel: "silent",
    plugins: [hostModules()],
    build: {
      write: false,
      minify: false,
      rolldownOptions: { input: join(folder, "main.ts"), preserveEntrySignatures: "strict" },
    },
  })) as Rolldown.RolldownOutput;
  return output[0].code;
}

test("an add-on reads the interface's own parts, and carries only what is pure", async () => {
  const code = await bundle(`
    export { useLayer } from "../../ui/layers.ts";
    export { indexDatabases } from "../../model/databaseIndex.ts";
    export { dateValueLabel } from "../../model/dateValues.ts";
  `);
  expect(code).toContain('__norviShared["ui/layers.ts"]');
  expect(code).toContain('__norviShared["model/databaseIndex.ts"]');
  // Its dates are copied; the translation that they ask is the interface's.
  expect(code).toContain("function dateValueLabel");
  expect(code).toContain('__norviShared["i18n/localize.ts"]');
});

test.each([
  ["a part that is not shared", 'export { Tooltips } from "../../ui/Tooltips.tsx";', /houseModules\.ts/],
  ["an export that is not shared", 'export { isLayerOpen } from "../../ui/layers.ts";', /isLayerOpen/],
  ["a package that must not stand twice", 'export * from "react-dom/server";', /does not share/],
])("refuses %s", async (_, code, message) => {
  await expect(bundle(code)).rejects.toThrow(message);
});
