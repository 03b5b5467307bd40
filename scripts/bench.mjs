// Prints how fast the system is beside how fast it must be: `npm run bench`.
import { spawnSync } from "node:child_process";
import { buildInterface, installPackages, root } from "./prepare.mjs";

installPackages();
buildInterface();
const { status } = spawnSync(
  process.execPath,
  ["--import", "tsx", "bench/main.ts", ...process.argv.slice(2)],
  {
    cwd: root,
    stdio: "inherit",
  },
);
process.exit(status ?? 1);
