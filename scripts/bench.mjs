// Prints how fast the system is beside how fast it must be: `npm run bench`.
import { buildInterface, installPackages, run } from "./prepare.mjs";

installPackages();
buildInterface();
run(process.execPath, ["--import", "tsx", "bench/main.ts", ...process.argv.slice(2)]);
