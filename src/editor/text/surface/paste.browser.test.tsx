/*
 * Sends made-up clipboard events to the first surface of an opened page and reads back what the
 * page then holds. In the marked strings one bar is the caret, and two bars are the ends of a
 * selection. Results are polled, since a paste may have to wait for its readers and finish after
 * the event is over.
 */
import { afterEach, expect, test } from "vitest";
import {
  closePage,
  contents,
  firstSurface,
  markedText,
  openText,
  press,
} from "../../testing/pageFixture.tsx";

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

test("a picture that takes its time stands where it was pasted, and what is written meanwhile behind it", async () => {
  await openText("one two|");
  const canvas = new OffscreenCanvas(2, 2);
  canvas.getContext("2d")?.fillRect(0, 0, 2, 2);
  const picture = new File([await canvas.convertToBlob()], "dot.png", { type: "image/png" });
  paste({}, [picture]);
  // Typed without waiting for the picture: the paste still splits the text at the place where it
  // began, into "one two" and " three".
  await press(" three");
  await expect.poll(contents).toEqual(["one two", "image", " three"]);
});

test("copied text keeps its marks and mentions here, and reads well elsewhere", async () => {
  await openText("see |**big** @[page:p] [li|nk](https://a.b)");
  const clipboardData = new DataTransfer();
  const cut = new ClipboardEvent("cut", { clipboardData, bubbles: true, cancelable: true });
  firstSurface().dispatchEvent(cut);
  expect(clipboardData.getData("text/plain")).toBe("big Untitled li");
  await expect.poll(markedText).toBe("see |[nk](https://a.b)");
  // Carries over the app's own type as well, so that the paste receives the records beside the
  // text and the HTML.
  const copied = Object.fromEntries(clipboardData.types.map((type) => [type, clipboardData.getData(type)]));
  paste(copied);
  await expect.poll(markedText).toBe("see **big** @[page:p] [li](https://a.b)|[nk](https://a.b)");
});
