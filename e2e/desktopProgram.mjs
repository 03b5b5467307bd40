// Runs the desktop program for a test, which looks into its windows through the port that comes first.
import { join } from "node:path";
import { buildDesktop, desktopFolder } from "../scripts/buildDesktop.mjs";
import { requireWindowedChromium } from "../scripts/chromium.mjs";
import { root } from "../scripts/prepare.mjs";

const [port, ...given] = process.argv.slice(2);
const moreArguments = process.env.E2E_CHROMIUM_ARGUMENTS?.split(" ") ?? [];
await buildDesktop();
const { runDesktop } = await import(join(desktopFolder, "main.js"));
await runDesktop(["--headless", ...given], {
  root,
  web: process.env.E2E_WEB ?? join(root, "web"),
  pageScript: join(desktopFolder, "page.js"),
  chromium: requireWindowedChromium(),
  chromiumArguments: [`--remote-debugging-port=${port}`, ...moreArguments],
});
process.exit(0);
