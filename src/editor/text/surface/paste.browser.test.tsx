import { afterEach, expect, test } from "vitest";
import {
  closePage,
  contents,
  currentBlocks,
  firstSurface,
  markedText,
  openText,
  press,
} from "../openSurface.tsx";

afterEach(closePage);

function paste(data: Record<string, string>, files: File[] = []): void {
  const clipboardData = new DataTransfer();
  for (const [type, text] of Object.entries(data)) clipboardData.setData(type, text);
  for (const file of files) clipboardData.items.add(file);
  firstSurface().dispatchEvent(
    new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true }),
  );
}

test.each([
  ["an address over a word", "see |this| now", "https://a.b/(x) ", "see [this](https://a.b/%28x%29)| now"],
  ["a line beside a mention", "@[page:p] a|b", "- 5", "@[page:p] a- 5|b"],
  ["an address without a selection", "see |", "https://a.b/", "see https://a.b/|"],
])("pasting %s", async (_name, before, text, after) => {
  await openText(before);
  paste({ "text/plain": text });
  await expect.poll(markedText).toBe(after);
});

test("a picture becomes a block where the caret stands once it has been read", async () => {
  await openText("one two|");
  const canvas = new OffscreenCanvas(2, 2);
  canvas.getContext("2d")?.fillRect(0, 0, 2, 2);
  const picture = new File([await canvas.convertToBlob()], "dot.png", { type: "image/png" });
  paste({}, [picture]);
  await press(" three");
  await expect.poll(() => currentBlocks().map((block) => block.type)).toContain("image");
  expect(contents().join("|").replace("image", "").replaceAll("|", "")).toBe("one two three");
});
