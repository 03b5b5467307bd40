// Runs interface and server side by side and reloads both as you type: `npm run dev`.
import { spawn } from "node:child_process";
import { join } from "node:path";
import { installPackages, root } from "./prepare.mjs";

installPackages();
const interfacePort = process.env.RUVEL_DEV_PORT ?? "8080";
const serverPort = process.env.RUVEL_PORT ?? "8081";
/**
 * Both programs get the same ports. The public address defaults to the interface's port, 8080, and
 * not to the server's, since that is where the browser goes.
 */
const env = {
  ...process.env,
  RUVEL_PORT: serverPort,
  RUVEL_DEV_PORT: interfacePort,
  RUVEL_PUBLIC_URL: process.env.RUVEL_PUBLIC_URL ?? `http://localhost:${interfacePort}`,
};
const programs = [
  ["node_modules/tsx/dist/cli.mjs", "watch", "--clear-screen=false", "server/main.ts"],
  ["node_modules/vite/bin/vite.js"],
].map(([tool, ...args]) =>
  spawn(process.execPath, [join(root, tool), ...args], { cwd: root, stdio: "inherit", env }),
);
/**
 * Neither program outlives the other: a signal, or the end of either one, stops both.
 */
const stop = () => {
  for (const program of programs) program.kill();
};
for (const signal of ["SIGINT", "SIGTERM"]) process.on(signal, stop);
for (const program of programs) program.on("exit", stop);
