/*
 * Reads the guide that the server under test delivers: reached from the app and searched with the
 * keyboard, checked for barriers in light and dark, and opened with scripts turned off. The first
 * test follows the guide into the tab it opens in, while the others go straight to its address.
 */
import { afterEach, expect, inject, test } from "vitest";
import { barriers } from "./barriers.ts";
import { closeDevices, eventually, openDevice, seededPerson, signIn } from "./people.ts";

afterEach(closeDevices);

const serverUrl = inject("serverUrl");

test("two presses lead to the guide, and a word to the place in it", async () => {
  const device = await openDevice();
  await signIn(device, seededPerson("Guest"));
  await device.clicks("Help and feedback");
  // The wait for the new tab begins together with the click; begun afterwards, it could miss a tab
  // that opened quickly.
  const [guide] = await Promise.all([
    device.context.waitForEvent("page"),
    device.clicks("User guide", "menuitem"),
  ]);
  await guide.getByRole("heading", { name: "The Ruvel guide" }).waitFor();
  await guide.getByRole("searchbox").waitFor();
  await guide.keyboard.press("/");
  await guide.keyboard.type("restore trash");
  await guide.locator(".results a").first().waitFor();
  await guide.keyboard.press("Enter");
  // The `#` matters: a search result leads to a place within the article, not just to its top.
  await eventually(() => guide.url()).toContain("/guide/pages.html#");
  await guide.getByRole("link", { name: "العربية" }).click();
  await guide.getByRole("heading", { name: "أنشئ صفحاتك ونظّمها" }).waitFor();
});

test.each(["light", "dark"] as const)(
  "the guide can be used by ear and by keyboard, %s",
  async (colorScheme) => {
    const device = await openDevice({ colorScheme }, `${serverUrl}/guide/pages.html`);
    const { tab } = device;
    expect(await barriers(device)).toEqual([]);
    await tab.getByRole("searchbox").fill("page");
    await tab.locator(".results a").first().waitFor();
    // Checked again after each step, because results and map were not there when the page was
    // first examined.
    expect(await barriers(device)).toEqual([]);
    await tab.getByRole("button", { name: "Guide map" }).click();
    await tab.locator(".map-node").first().waitFor();
    expect(await barriers(device)).toEqual([]);
    await tab.goto(`${serverUrl}/guide/ar`);
    await tab.locator(".cards a").first().waitFor();
    expect(await barriers(device)).toEqual([]);
  },
);

test("an article is read without scripts, and fits a phone", async () => {
  const phone = { javaScriptEnabled: false, viewport: { width: 360, height: 740 } };
  const { tab } = await openDevice(phone, `${serverUrl}/guide/ar/pages.html`);
  await tab.locator("main .lede").waitFor();
  // The picture takes 320 of the 360 pixels, which leaves 40 for what surrounds it.
  await eventually(() => tab.locator("figure img").first().boundingBox()).toMatchObject({ width: 320 });
  const hasSideways = await tab.locator("html").evaluate((page) => page.scrollWidth > page.clientWidth);
  expect(hasSideways).toBe(false);
});
