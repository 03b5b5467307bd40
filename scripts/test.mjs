// Everything that must hold before a change lands: `npm test`. With file names it runs only those tests.
import { spawnSync } from "node:child_process";
import { mkdtempSync, readFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { buildDesktop } from "./buildDesktop.mjs";
import { requireChromium } from "./chromium.mjs";
import { buildInterface, installPackages, root, run } from "./prepare.mjs";

installPackages();
try {
  process.env.CHROMIUM = requireChromium();
} catch (error) {
  console.error(error.message);
  process.exit(1);
}
const chosen = process.argv.slice(2);
if (chosen.length === 0) run(process.execPath, ["scripts/check.mjs"]);
buildInterface();
// Two tests that need it could otherwise build it at once.
await buildDesktop();

const report = join(mkdtempSync(join(tmpdir(), "ruvel-tests-")), "report.json");
const { status } = spawnSync(
  process.execPath,
  [
    join(root, "node_modules/vitest/vitest.mjs"),
    "run",
    "--reporter=default",
    "--reporter=json",
    `--outputFile.json=${report}`,
    ...chosen,
  ],
  { cwd: root, stdio: "inherit" },
);
const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(report, "utf8"));
console.log(`${numPassedTests} passed, ${numFailedTests} failed`);
process.exit(status ?? 1);
