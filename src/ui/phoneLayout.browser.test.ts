/*
 * Checks that isPhoneLayout keeps its last screen answer during print emulation and measures again
 * afterwards.
 */
import { expect, onTestFinished, test } from "vitest";
import { cdp, page } from "vitest/browser";
import { isPhoneLayout } from "./phoneLayout.ts";

test("a window keeps its layout while it is printed on narrow paper", async () => {
  const show = (media: string) => cdp().send("Emulation.setEmulatedMedia", { media });
  onTestFinished(async () => {
    await show("");
    await page.viewport(1000, 800);
  });
  await page.viewport(1000, 800);
  // This reading also stores the false that is returned during printing; afterwards 500 is within
  // the 720 limit.
  expect(isPhoneLayout()).toBe(false);
  await show("print");
  await page.viewport(500, 800);
  expect(matchMedia("print").matches).toBe(true);
  expect(isPhoneLayout()).toBe(false);
  await show("");
  expect(isPhoneLayout()).toBe(true);
});
