import { mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { basename, join, resolve } from "node:path";
import { chromium } from "playwright-core";
import { requireChromium } from "../chromium.mjs";

const folder = import.meta.dirname;
const target = resolve(folder, "../../public/assets/covers");

/** The ids of all covers, or of those that hold one of the given texts. */
export function coverIds(wanted) {
  return readdirSync(join(folder, "paintings"))
    .map((name) => basename(name, ".js"))
    .filter((id) => wanted.length === 0 || wanted.some((part) => id.includes(part)));
}

/** A browser page in which covers are made. `make` calls a function of drawCover.js and keeps the result. */
export async function openStudio() {
  const browser = await chromium.launch({ executablePath: requireChromium() });
  const page = await browser.newPage();
  await page.route("http://covers.test/**", (route) => {
    const path = new URL(route.request().url()).pathname;
    if (path === "/") return route.fulfill({ contentType: "text/html", body: "<!doctype html>" });
    return route.fulfill({ contentType: "text/javascript", body: readFileSync(join(folder, path)) });
  });
  await page.goto("http://covers.test/");
  mkdirSync(target, { recursive: true });

  return {
    async make(id, operation, argument) {
      const files = await page.evaluate(
        async ([name, value]) => (await import("/drawCover.js"))[name](value),
        [operation, argument],
      );
      for (const [suffix, base64] of Object.entries(files))
        writeFileSync(join(target, `${id}${suffix}.webp`), Buffer.from(base64, "base64"));
      console.log(id);
    },
    close: () => browser.close(),
  };
}
