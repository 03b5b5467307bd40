/*
 * Signs up in a real browser twice, first switching to Arabic in the settings on a phone-sized
 * screen, then starting with an Egyptian Arabic browser. Both tests check the page direction and
 * gather the Latin words left on screen, so a missing translation fails with its own text in the
 * list. The first also checks mirroring and width, the second how numbers and dates are written.
 */
import type { Page } from "playwright-core";
import { afterEach, expect, test } from "vitest";
import { closeDevices, eventually, newPerson, openDevice, signUp } from "./people.ts";

afterEach(closeDevices);

/** Texts of the interface that still read English; what people wrote is theirs. */
const englishTexts = (tab: Page) =>
  tab.evaluate(() => {
    const found: string[] = [];
    const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    for (let node = walker.nextNode(); node; node = walker.nextNode()) {
      // The product's name stays in Latin letters, so it is taken out before the search for
      // English.
      const text = (node.nodeValue ?? "").replaceAll("Ruvel", "");
      const isTheirs = node.parentElement?.closest("[dir=auto], [translate=no], script, style");
      // Three Latin letters in a row count as a word, so "Save" is reported and a unit such as
      // "kg" is not.
      if (!isTheirs && /[A-Za-z]{3}/.test(text)) found.push(text);
    }
    return found;
  });

test("the interface in Arabic runs from right to left, speaks Arabic and fits a phone", async () => {
  const device = await openDevice({ viewport: { width: 390, height: 844 }, hasTouch: true });
  const { tab } = device;
  const edgeOf = async (selector: string) => (await tab.locator(selector).first().boundingBox())?.x ?? 0;
  await signUp(device, newPerson("Ghada"));
  await device.clicks("Settings");
  await tab.getByText("العربية", { exact: true }).click();
  await eventually(() => tab.evaluate(() => document.documentElement.dir)).toBe("rtl");

  await device.clicks("الإعدادات");
  await tab.getByRole("dialog").waitFor();
  expect(await englishTexts(tab)).toEqual([]);
  await device.press("Escape");

  await device.newPage("خطة الحديقة", "- الفول", "البصل");
  expect(await device.blocks()).toEqual(["bulleted: الفول", "bulleted: البصل"]);
  // Read from the right, the bullet comes first and so has the larger x.
  expect(await edgeOf(".line-mark")).toBeGreaterThan(await edgeOf(".text-line .editable-text"));
  // A scroll width equal to the 390 pixel viewport means that nothing sticks out sideways.
  expect(await tab.evaluate(() => document.documentElement.scrollWidth)).toBe(390);
  expect(await englishTexts(tab)).toEqual([]);
});

test("whoever's browser reads Arabic can sign up in Arabic", async () => {
  const { tab } = await openDevice({ locale: "ar-EG" });
  await tab.getByRole("button", { name: "العربية" }).click();
  await tab.getByRole("button", { name: "إنشاء حساب" }).waitFor();
  expect(await tab.evaluate(() => document.documentElement.dir)).toBe("rtl");
  expect(await englishTexts(tab)).toEqual([]);

  const written = await tab.evaluate(() => [
    (1234.5).toLocaleString(),
    new Intl.NumberFormat(undefined, { style: "currency", currency: "EUR" }).format(17),
    new Date(2026, 3, 17).toLocaleDateString(),
    (17).toLocaleString("ar-EG"),
  ]);
  // Currency signs, separators and direction marks are stripped. Month 3 is April, so 1742026 is
  // 17, 4 and 2026 with the day first. Without a named locale the digits are Latin; asked for
  // "ar-EG" outright, they are Arabic.
  expect(written.map((text) => text.replace(/[^\p{Nd}.,]/gu, ""))).toEqual([
    "1,234.5",
    "17.00",
    "1742026",
    "١٧",
  ]);
});
