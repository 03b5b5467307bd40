import { expect, test } from "vitest";
import { page, paragraph, workspace } from "../../model/testWorkspaces.ts";
import { captureWritingContext } from "./writingContext.ts";

const notes = workspace([
  page("open", [paragraph("a")]),
  page("secret", [paragraph("b")], { passwordLocked: true }),
]);

/** Of the template of a row only the page is known on which it is edited. */
test.each([
  ["a", "open", false],
  ["b", "secret", true],
  ["in-template", "open", false],
  ["in-template", "secret", true],
])("the text of “%s”, seen on the page “%s”, is secret: %s", (blockId, openPageId, isSecret) => {
  document.body.innerHTML = `<div class="block-shell" data-block-id="${blockId}"><p>Words</p></div>`;
  const text = document.querySelector("p") as HTMLElement;
  expect(captureWritingContext(text, notes, openPageId).isSecret).toBe(isSecret);
});
