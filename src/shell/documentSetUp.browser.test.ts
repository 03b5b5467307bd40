/*
 * Sends cancelable drops to the body and reads what dispatchEvent answers: false when a listener
 * called preventDefault, true when the drop was left to the browser.
 */
import { expect, test } from "vitest";
import { setUpDocument } from "./documentSetUp.ts";

test("a file dropped beside everything does not open in the window, dragged text goes on", () => {
  setUpDocument();
  const drop = (data: DataTransfer) =>
    document.body.dispatchEvent(
      new DragEvent("drop", { dataTransfer: data, bubbles: true, cancelable: true }),
    );
  const files = new DataTransfer();
  files.items.add(new File(["x"], "notes.pdf"));
  const text = new DataTransfer();
  text.setData("text/plain", "words");
  expect(drop(files)).toBe(false);
  expect(drop(text)).toBe(true);
});
