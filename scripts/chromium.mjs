import { execFileSync } from "node:child_process";
import { existsSync } from "node:fs";
import { delimiter, join } from "node:path";

const names = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable", "chrome"];

/** The path of the browser that tests run in: the setting CHROMIUM, else one on the PATH, else null. */
export function findChromium(chosen = process.env.CHROMIUM) {
  if (chosen) return existsSync(chosen) ? chosen : null;
  for (const folder of (process.env.PATH ?? "").split(delimiter)) {
    for (const name of names) {
      const path = join(folder, name);
      if (existsSync(path)) return path;
    }
  }
  const macPath = "/Applications/Google Chrome.app/Contents/MacOS/Google Chrome";
  return existsSync(macPath) ? macPath : null;
}

/** Finds the browser, or installs Debian's package when this process may do that; else says what to do. */
export function requireChromium(chosen = process.env.CHROMIUM) {
  const found = findChromium(chosen);
  if (found) return found;
  if (process.getuid?.() === 0 && existsSync("/etc/debian_version")) {
    console.log("Installing Chromium…");
    const quiet = { stdio: ["ignore", "ignore", "inherit"] };
    execFileSync("apt-get", ["update", "-q"], quiet);
    // Without a font for them it shows no emoji, which tests look at.
    execFileSync("apt-get", ["install", "-y", "-q", "chromium", "fonts-noto-color-emoji"], quiet);
    const installed = findChromium(chosen);
    if (installed) return installed;
  }
  throw new Error("This needs Chromium: install it, or set CHROMIUM to the path of the browser.");
}

/** The browser for the windows of the desktop program: tests may run in one that has no windows. */
export function requireWindowedChromium() {
  const { CHROMIUM = "" } = process.env;
  return requireChromium(/headless[-_]shell/.test(CHROMIUM) ? "" : CHROMIUM);
}
