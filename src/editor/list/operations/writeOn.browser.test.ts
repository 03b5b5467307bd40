import { expect, onTestFinished, test } from "vitest";
import { settleInBlock } from "./writeOn.ts";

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
