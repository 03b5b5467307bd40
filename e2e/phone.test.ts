import { afterEach, expect, test } from "vitest";
import { closeDevices, type Device, eventually, newPerson, openDevice, signUp } from "./people.ts";

afterEach(closeDevices);

const openPhone = () => openDevice({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true });

/** The keyboard on the screen, which covers the lower end of the window. */
const openKeyboard = ({ tab }: Device, height: number) =>
  tab.evaluate((covered) => {
    Object.defineProperty(visualViewport, "height", { configurable: true, value: innerHeight - covered });
    visualViewport?.dispatchEvent(new Event("resize"));
  }, height);

/** Types as such keyboards do: nobody hears of any key. */
async function typeWithoutKeys({ tab }: Device, text: string): Promise<void> {
  for (const letter of text) await tab.keyboard.insertText(letter);
}

/** The line being written, the menu below it and the tools on the keyboard, from top to bottom. */
const edges = ({ tab }: Device) =>
  tab.evaluate(() => {
    const boxOf = (selector: string) => document.querySelector(selector)?.getBoundingClientRect();
    const [line, menu] = [boxOf(".editable-text:focus"), boxOf(".floating-menu")];
    return [line?.top, line?.bottom, menu?.top, menu?.bottom, boxOf(".block-tools")?.top];
  });

const areInOrder = (places: (number | undefined)[]) =>
  places.every((place, index) => place !== undefined && place >= (places[index - 1] ?? 0));

test("what is written on a phone, and the menus at it, stand above the keyboard and its tools", async () => {
  const device = await openPhone();
  await signUp(device, newPerson("Lina"));
  await device.newPage("Shopping", ...Array.from({ length: 16 }, (_, index) => `Line ${index}`), "");
  await openKeyboard(device, 336);
  await typeWithoutKeys(device, "[] milk");
  await eventually(async () => (await device.blocks()).at(-1)).toBe("todo: milk");
  await eventually(async () => {
    const [top, bottom, , , tools] = await edges(device);
    return areInOrder([top, bottom, tools]);
  }).toBe(true);
  for (const [sign, list] of [
    ["/", "Add a block"],
    ["@", "Mention"],
  ] as const) {
    await device.press("Enter");
    await typeWithoutKeys(device, sign);
    await device.tab.getByRole("listbox", { name: list }).waitFor();
    await eventually(async () => areInOrder(await edges(device))).toBe(true);
    await device.press("Escape", "Backspace");
  }
});

test("choosing what a new page begins with opens no keyboard on a phone", async () => {
  const device = await openPhone();
  await signUp(device, newPerson("Mona"));
  await device.press("Control+Alt+n");
  await device.tab.getByRole("textbox", { name: "Search templates" }).waitFor();
  expect(await device.tab.locator(":is(input, textarea):focus").count()).toBe(0);
});
