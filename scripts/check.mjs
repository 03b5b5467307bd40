// Types, format, lint, import cycles and the order of the rooms: `npm run check`.
import { installPackages, run, runTool } from "./prepare.mjs";

installPackages();
runTool("tsc", ["--project", "."]);
runTool("biome", ["ci", "--error-on-warnings", "."]);
run(process.execPath, ["scripts/rooms.mjs"]);
run(process.execPath, ["--import", "tsx", "scripts/texts.ts"]);
