import babel from "@rolldown/plugin-babel";
import react, { reactCompilerPreset } from "@vitejs/plugin-react";
import { playwright } from "@vitest/browser-playwright";
import { defineConfig } from "vitest/config";
import { findChromium } from "./scripts/chromium.mjs";

/** A browser of a device with a mouse, or with a touch screen. */
const browserWith = (hasTouch: boolean) =>
  playwright({
    launchOptions: { executablePath: findChromium() ?? undefined },
    contextOptions: { hasTouch },
    // A press that cannot happen says why, before the time of its test is over.
    actionTimeout: 30_000,
  });

/**
 * Three kinds of tests: `*.test.ts` runs in Node.js, `*.browser.test.tsx` in a real browser,
 * and `e2e/` walks through the whole product against a running server.
 */
export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: "unit",
          environment: "node",
          // Password hashes take their time, above all beside a busy browser.
          testTimeout: 60_000,
          expect: { poll: { timeout: 15_000 } },
          setupFiles: ["scripts/patientTests.ts"],
          include: ["{src,server,desktop,scripts,guide}/**/*.test.{ts,tsx}"],
          exclude: ["**/*.browser.test.*", "**/node_modules/**"],
        },
      },
      {
        plugins: [react(), babel({ presets: [reactCompilerPreset()] })],
        // All of them: a package that is met later makes the browser load everything anew, in the middle of tests.
        optimizeDeps: {
          include: [
            "@noble/hashes/sha2.js",
            "d3-force",
            "fast-check",
            "idb",
            "katex",
            "lucide-react",
            "pako",
            "react",
            "react-dom",
            "react-dom/client",
            "react/compiler-runtime",
            "react/jsx-dev-runtime",
            "react/jsx-runtime",
          ],
        },
        test: {
          name: "browser",
          include: ["{src,guide}/**/*.browser.test.{ts,tsx}"],
          // Before all other styles, as in the product: it says which layer wins.
          setupFiles: ["src/ui/base.css", "scripts/patientTests.ts"],
          // On a busy machine a menu takes its time to appear: its code is compiled when it is first shown.
          expect: { poll: { timeout: 45_000 } },
          testTimeout: 120_000,
          retry: 1,
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: browserWith(false),
            // A page that was a touch screen once stays one for all tests after it.
            instances: [
              { browser: "chromium", exclude: ["**/*.touch.browser.test.tsx"] },
              {
                browser: "chromium",
                name: "browser (touch)",
                include: ["src/**/*.touch.browser.test.tsx"],
                provider: browserWith(true),
              },
            ],
          },
        },
      },
      {
        test: {
          name: "e2e",
          include: ["e2e/**/*.test.ts"],
          globalSetup: ["e2e/startServer.ts"],
          // Each wait has its own limit: this one is for what hangs.
          testTimeout: 180_000,
          hookTimeout: 60_000,
          // Many hundred presses one after another, beside two other walks.
          retry: 1,
          // Each walk keeps a browser or two and the server busy. They begin when all other tests are done.
          maxWorkers: 3,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
