// Opens Ruvel in a window of its own: `npm run desktop`.
import { join } from "node:path";
import { buildDesktop, desktopFolder } from "./buildDesktop.mjs";
import { requireWindowedChromium } from "./chromium.mjs";
import { buildInterface, installPackages, root } from "./prepare.mjs";

installPackages();
// With RUVEL_WEB set, the window uses the interface in that folder, so none is built.
if (!process.env.RUVEL_WEB) buildInterface();
await buildDesktop();
try {
  // Imported only here because buildDesktop has to finish first; an import at the top would be
  // loaded before it ran.
  const { runDesktop } = await import(join(desktopFolder, "main.js"));
  await runDesktop(process.argv.slice(2), {
    root,
    web: process.env.RUVEL_WEB ?? join(root, "web"),
    pageScript: join(desktopFolder, "page.js"),
    chromium: requireWindowedChromium(),
  });
  process.exit(0);
} catch (error) {
  console.error(error.message);
  process.exit(1);
}
