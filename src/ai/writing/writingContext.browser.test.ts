/*
 * Checks, in a real document, what is captured at a cursor and how a selection is found again
 * after its text changed. Each case shows one block in the body and captures it against the same
 * small workspace.
 */
import { expect, test } from "vitest";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { captureWritingContext, selectCapturedRange } from "./writingContext.ts";

/**
 * A block such as “in-template” is on neither page, so no holder is found and the page that is
 * open decides about secrecy.
 */
const notes = workspace([
  page("open", [paragraph("a")]),
  page("secret", [paragraph("b")], { passwordLocked: true }),
]);

/** Shows the text of a block. */
function showText(blockId: string, words: string): HTMLElement {
  document.body.innerHTML = `<div class="block-shell" data-block-id="${blockId}"><p contenteditable></p></div>`;
  const text = document.querySelector("p") as HTMLElement;
  text.textContent = words;
  return text;
}

// The selection covers offsets 0 to 16. Ten characters come in front of it, so it has to move to
// 10 to 26.
test("what was selected is selected again after others wrote in the same text", () => {
  const text = showText("a", "Exams begin soon. Be ready.");
  document.getSelection()?.setBaseAndExtent(text.firstChild as Node, 0, text.firstChild as Node, 16);
  const context = captureWritingContext(text, notes, "open");
  text.textContent = "Dear all! Exams begin soon, I hear. Be ready.";
  selectCapturedRange(context);
  expect(String(document.getSelection())).toBe("Exams begin soon");
});

/** Of the template of a row only the page is known on which it is edited. */
test.each([
  ["a", "open", false],
  ["b", "secret", true],
  ["in-template", "open", false],
  ["in-template", "secret", true],
])("the text of “%s”, seen on the page “%s”, is secret: %s", (blockId, openPageId, isSecret) => {
  expect(captureWritingContext(showText(blockId, "Words"), notes, openPageId).isSecret).toBe(isSecret);
});
