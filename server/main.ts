import { systemCodeOf } from "./frame/apiError.ts";
import { readSettings } from "./frame/settings.ts";
import { startServer } from "./start.ts";
import { seedWhenEmpty } from "./testing/seed.ts";

// A log that cannot be written, on a full disk or to a program that ended, must not take the server along.
for (const output of [process.stdout, process.stderr]) output.on("error", () => {});

try {
  const server = await startServer(readSettings(process.env, process.argv.slice(2)));
  if (server.context.settings.test) await seedWhenEmpty(server.context);
  console.log(`Ruvel is ready at ${server.url}`);
  // Work that nobody waits for may fail without taking everybody's connection along.
  process.on("unhandledRejection", (error) => server.context.log.failure("the background", error));
  for (const signal of ["SIGINT", "SIGTERM"] as const) {
    process.once(signal, () => void server.close().then(() => process.exit(0)));
  }
} catch (error) {
  const isPortTaken = systemCodeOf(error) === "EADDRINUSE";
  const reason = error instanceof Error ? error.message : String(error);
  console.error(isPortTaken ? "Another program uses this port. Choose another RUVEL_PORT." : reason);
  process.exit(1);
}
