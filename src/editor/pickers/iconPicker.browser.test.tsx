/*
 * Checks the icon picker and its helpers in a real browser, because focus, canvas and fonts decide
 * the results. Each test starts with empty local storage, a cleared onPick mock and a new React
 * root in an otherwise empty body. Some tests draw the picker, others call the helpers directly.
 */
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { drawnEmoji } from "./drawnEmoji.ts";
import { IconPicker, type IconPickerProps } from "./IconPicker.tsx";
import { readImageAsWebp } from "./iconPicture.ts";
import { readRecentIcons, rememberRecentIcon } from "./recentIcons.ts";

let root: Root;
const onPick = vi.fn();
beforeEach(() => {
  localStorage.clear();
  onPick.mockClear();
  const host = document.createElement("div");
  document.body.replaceChildren(host);
  root = createRoot(host);
});
afterEach(() => root.unmount());
const open = (props: Partial<IconPickerProps> = {}) => root.render(<IconPicker onPick={onPick} {...props} />);

test("an emoji is found by its name and picked with the keyboard", async () => {
  open();
  await expect.element(page.getByRole("textbox", { name: "Filter" })).toHaveFocus();
  // The groups load asynchronously; this heading shows that they have arrived before anything is
  // typed.
  await expect.element(page.getByText("Food & Drink")).toBeInTheDocument();
  // The capitals show that case does not matter. The arrow down moves from the filter to the first
  // find, where Enter presses the focused button.
  await userEvent.keyboard("OCTO{ArrowDown}{Enter}");
  expect(onPick).toHaveBeenCalledWith("🐙");
  expect(readRecentIcons()).toEqual(["🐙"]);
  await page.getByRole("textbox", { name: "Filter" }).fill("no such thing");
  await expect.element(page.getByText("No results")).toBeVisible();
});

test("it offers only what its caller takes", async () => {
  open({ emojiOnly: true });
  // Waits until the picker is drawn; the counts of zero below would hold on an empty page too.
  await expect.element(page.getByRole("button", { name: "Emoji", exact: true })).toBeVisible();
  expect(page.getByRole("button", { name: "Upload" }).elements()).toHaveLength(0);
  expect(page.getByRole("button", { name: "Remove" }).elements()).toHaveLength(0);
});

test("recent icons are few, newest first, and survive a damaged list", () => {
  for (let count = 0; count < 30; count++) rememberRecentIcon(String(count));
  // Of 0 to 29 the newest 24 remain, 29 down to 6. Picking 20 again moves it to the front and adds
  // no second one.
  rememberRecentIcon("20");
  expect(readRecentIcons()).toHaveLength(24);
  expect(readRecentIcons().slice(0, 2)).toEqual(["20", "29"]);
  for (const [stored, icons] of [
    ["{", []],
    ['{"a":1}', []],
    ['["🌊",3,null]', ["🌊"]],
  ] as const) {
    // Must be the same key as storageKey in recentIcons.ts, or the damaged entry would never be
    // read.
    localStorage.setItem("norvi.recentIcons", stored);
    expect(readRecentIcons()).toEqual(icons);
  }
});

async function sizeOf(dataUrl: string): Promise<string> {
  const picture = new Image();
  picture.src = dataUrl;
  // The natural size is known only once the picture has been decoded.
  await picture.decode();
  return `${picture.naturalWidth}x${picture.naturalHeight}`;
}

test.each([
  [2000, 1000, "512x256"],
  [100, 100, "100x100"],
  [4000, 1, "512x1"],
])("an icon of %d by %d pixels becomes one of %s", async (width, height, size) => {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><rect width="9" height="9"/></svg>`;
  const icon = await readImageAsWebp(new Blob([svg], { type: "image/svg+xml" }));
  expect(icon).toMatch(/^data:image\/webp/);
  // For 4000 by 1 the scale is 512 / 4000 = 0.128; the height would round to 0 and is raised to 1.
  expect(await sizeOf(icon)).toBe(size);
});

test("what is no picture is refused in words", async () => {
  await expect(readImageAsWebp(new Blob(["x"]))).rejects.toThrow("Ruvel could not read that image.");
});

test("emoji that the device cannot draw are not offered", () => {
  // Version 99.0 lies above the known version 11 and forces a trial drawing; 1.0 lies below it, so
  // that unassigned sign is kept untried.
  const of = (emoji: string, emoji_version = "99.0") => ({ emoji, emoji_version });
  // One that fonts know, an unassigned sign, and a joined one that comes out as two pictures.
  const emojis = [of("🐙"), of("\u{1FAFF}"), of("🐙\u200D🍕"), of("\u{1FAFE}", "1.0")];
  expect(drawnEmoji(emojis)).toEqual([emojis[0], emojis[3]]);
});
