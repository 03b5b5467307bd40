import { execFileSync } from "node:child_process";
import { gzipSync } from "node:zlib";
import { afterEach, expect, test } from "vitest";
import { closeDevices, openDevice, seededPerson, signIn } from "./people.ts";

afterEach(closeDevices);

/** In kilobytes, compressed. What the first screen does not show comes after it: `ui/lazyPart.tsx` tells how. */
const limit = 240;

const sizeOf = async (address: string): Promise<number> =>
  gzipSync(await (await fetch(address)).arrayBuffer()).length / 1024;

/** What the script of the first screen consists of, the largest parts first. */
const listParts = (): string =>
  execFileSync(process.execPath, ["scripts/firstScreen.mjs"], {
    env: { ...process.env, NODE_ENV: "production" },
    encoding: "utf8",
  });

test.each(["en", "ar"])("the first screen of a team needs little script (%s)", async (language) => {
  const device = await openDevice();
  await signIn(device, seededPerson("Owner"));
  await device.chooseWorkspace("Seed team");
  await device.context.addInitScript((chosen) => {
    localStorage.setItem("norvi.language", chosen);
    // What is not shown yet is fetched in idle moments: here there are none.
    window.requestIdleCallback = () => 0;
  }, language);
  await device.reload();
  await device.tab.locator(".page-document .block-shell").first().waitFor();

  const loaded = await device.tab.evaluate(() =>
    performance.getEntriesByType("resource").map((resource) => resource.name),
  );
  const scripts = [...new Set(loaded)].filter((address) => address.endsWith(".js"));
  const sizes = await Promise.all(scripts.map(sizeOf));
  const whole = sizes.reduce((sum, size) => sum + size, 0);
  const files = scripts.map((address, index) => `${sizes[index]?.toFixed(1)} KB ${address}`);
  expect(scripts.length).toBeGreaterThan(2);
  expect(whole, whole > limit ? [...files, listParts()].join("\n") : "").toBeLessThanOrEqual(limit);
});
