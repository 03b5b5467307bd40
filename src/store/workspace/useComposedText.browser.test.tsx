/*
 * Composes Korean letters in a real field over the browser's DevTools protocol while the stored
 * text changes from outside. `stored` and `draw` form a small external store with a single
 * listener, and `write` serves both the field and the supposed others. Field and store are checked
 * separately, as they differ until the composition ends.
 */
import { useSyncExternalStore } from "react";
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test } from "vitest";
import { cdp, page, userEvent } from "vitest/browser";
import { merging } from "../merging.ts";
import { useComposedText } from "./useComposedText.ts";

let stored = "";
let draw = () => {};
const write = (text: string) => {
  stored = text;
  draw();
};

function Field() {
  const text = useSyncExternalStore(
    (listener) => {
      draw = listener;
      return () => {};
    },
    () => stored,
  );
  return <input aria-label="Title" {...useComposedText(text, write)} />;
}

test("what others write in a field waits until an input method has finished there", async () => {
  await merging.fetch();
  stored = "Plan for May";
  const root = createRoot(document.body.appendChild(document.createElement("div")));
  onTestFinished(() => root.unmount());
  root.render(<Field />);
  const compose = (text: string) =>
    cdp().send("Input.imeSetComposition", { text, selectionStart: text.length, selectionEnd: text.length });
  const field = page.getByRole("textbox", { name: "Title" });

  await userEvent.type(field, " ");
  await compose("하");
  // The field keeps "Plan for May 하"; the next letter makes that the base and merges it into "Our
  // Plan for May 한".
  write(`Our ${stored}`);
  await compose("한");
  await expect.element(field).toHaveValue("Plan for May 한");
  expect(stored).toBe("Our Plan for May 한");
  write(stored.replace("May", "June"));
  await cdp().send("Input.insertText", { text: "한" });
  await expect.element(field).toHaveValue("Our Plan for June 한");
  expect(stored).toBe("Our Plan for June 한");
  await userEvent.keyboard("글");
  expect(stored).toBe("Our Plan for June 한글");
});
