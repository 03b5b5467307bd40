// Starts the whole product: `npm start`.
import { spawn } from "node:child_process";
import { buildInterface, installPackages, root } from "./prepare.mjs";

const parent = process.ppid;
installPackages();
buildInterface();
const server = spawn(process.execPath, ["--import", "tsx", "server/main.ts", ...process.argv.slice(2)], {
  cwd: root,
  stdio: "inherit",
});
for (const signal of ["SIGINT", "SIGTERM"]) process.on(signal, () => server.kill(signal));
server.on("exit", (code) => process.exit(code ?? 0));

// Whoever ends npm ends the shell between it and this program, too, and that passes no signal on.
if (process.env.npm_lifecycle_event) {
  const watching = setInterval(() => {
    if (process.ppid === parent) return;
    clearInterval(watching);
    server.kill("SIGTERM");
  }, 200);
}
