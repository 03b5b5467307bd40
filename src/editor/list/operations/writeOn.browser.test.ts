import { expect, onTestFinished, test } from "vitest";
import { keepFocus, settleInBlock } from "./writeOn.ts";

test("a block that is drawn late still gets the focus from the text that it takes the place of", async () => {
  const list = document.body.appendChild(document.createElement("div"));
  onTestFinished(() => list.remove());
  list.innerHTML = `<div class="block-shell" data-block-id="new"><div class="block-content">
    <p contenteditable="true" data-editable="true">/database</p></div></div>`;
  const content = list.querySelector(".block-content") as HTMLElement;
  content.querySelector("p")?.focus();
  settleInBlock(list, "new");
  await new Promise((resolve) => setTimeout(resolve, 50));
  content.innerHTML = `<input value="Untitled database">`;
  await expect.poll(() => document.activeElement).toBe(content.querySelector("input"));
});

test("a block that takes the place of a text has the focus before the next key can come", async () => {
  const list = document.body.appendChild(document.createElement("div"));
  onTestFinished(() => list.remove());
  list.innerHTML = `<div class="block-shell" data-block-id="new"><div class="block-content">
    <p contenteditable="true" data-editable="true">/table</p></div></div>`;
  const content = list.querySelector(".block-content") as HTMLElement;
  content.querySelector("p")?.focus();
  settleInBlock(list, "new");
  content.innerHTML = "<textarea></textarea>";
  // A key is handled after what was to be done in this turn, and may come before any timer.
  await Promise.resolve();
  expect(document.activeElement).toBe(content.querySelector("textarea"));
});

test("what follows a form that was filled in has the focus before the next key can come", async () => {
  const content = document.body.appendChild(document.createElement("div"));
  onTestFinished(() => content.remove());
  content.innerHTML = "<form><input></form>";
  const letGo = keepFocus(content);
  content.querySelector("input")?.focus();
  content.innerHTML = "<textarea></textarea>";
  await Promise.resolve();
  expect(document.activeElement).toBe(content.querySelector("textarea"));
  letGo?.();
});
