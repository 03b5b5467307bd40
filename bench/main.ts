/*
 * Runs the benchmarks named on the command line, or all of them if none is named, and prints a
 * line for each measurement. The exit code is 1 as soon as one value exceeded its limit.
 */
import { benchAgent } from "./agent.ts";
import { benchDatabase } from "./database.ts";
import { benchDesktop } from "./desktop.ts";
import { benchEditor } from "./editor.ts";
import { benchGraph } from "./graph.ts";
import { benchGuide } from "./guide.ts";
import { benchImport } from "./import.ts";
import { benchModules } from "./modules.ts";
import { benchServer } from "./server.ts";
import { benchSpelling } from "./spelling.ts";
import { benchStore } from "./store.ts";
import { benchStudy } from "./study.ts";
import { benchYears } from "./years.ts";

/**
 * The keys are the names to give on the command line, and their order is the order of the runs.
 */
const parts = {
  store: benchStore,
  server: benchServer,
  editor: benchEditor,
  database: benchDatabase,
  modules: benchModules,
  graph: benchGraph,
  study: benchStudy,
  guide: benchGuide,
  spelling: benchSpelling,
  agent: benchAgent,
  import: benchImport,
  desktop: benchDesktop,
  years: benchYears,
};
const chosen = process.argv.slice(2);

/** Nothing runs beside a measurement, so that each has the machine for itself. */
let hasFailed = false;
for (const [name, measure] of Object.entries(parts)) {
  if (chosen.length > 0 && !chosen.includes(name)) continue;
  for (const { name: what, value, limit, ok } of await measure()) {
    console.log(`${ok ? "ok  " : "SLOW"} ${value.padStart(12)}  (limit ${limit})  ${what}`);
    hasFailed ||= !ok;
  }
}
// Ends the process outright, whatever handles a benchmark may have left open.
process.exit(hasFailed ? 1 : 0);
