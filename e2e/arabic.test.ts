import { afterEach, expect, test } from "vitest";
import { closeDevices, eventually, newPerson, openDevice, signUp } from "./people.ts";

afterEach(closeDevices);

test("the interface in Arabic runs from right to left and fits a phone", async () => {
  const device = await openDevice({ viewport: { width: 390, height: 844 }, hasTouch: true });
  const { tab } = device;
  await signUp(device, newPerson("Ghada"));
  await device.clicks("Settings");
  await tab.getByText("العربية", { exact: true }).click();
  await eventually(() => tab.evaluate(() => document.documentElement.dir)).toBe("rtl");
  await tab.screenshot({ path: "/tmp/q1/ar1.png" });
  await device.newPage("خطة الحديقة", "- الفول", "البصل");
  await tab.screenshot({ path: "/tmp/q1/ar2.png" });
  expect(await tab.evaluate(() => document.documentElement.scrollWidth)).toBe(390);
});
