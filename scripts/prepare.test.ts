import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { arePackagesInstalled, root } from "./prepare.mjs";

test("packages are installed anew when versions differ, whatever the files' times say", () => {
  const folder = mkdtempSync(join(tmpdir(), "ruvel-packages-"));
  mkdirSync(join(folder, "node_modules"));
  const write = (path: string, packages: object) =>
    writeFileSync(join(folder, path), JSON.stringify({ packages }));
  write("package-lock.json", {
    "": { version: "1.0.0" },
    "node_modules/used": { version: "2.0.0" },
    "node_modules/for-windows": { version: "1.0.0", optional: true },
  });
  expect(arePackagesInstalled(folder)).toBe(false);
  const installed = "node_modules/.package-lock.json";
  write(installed, { "node_modules/used": { version: "2.0.0" } });
  expect(arePackagesInstalled(folder)).toBe(true);
  write(installed, { "node_modules/used": { version: "1.9.0" } });
  expect(arePackagesInstalled(folder)).toBe(false);
  rmSync(folder, { recursive: true });
  expect(arePackagesInstalled(root)).toBe(true);
});
