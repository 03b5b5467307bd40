/*
 * Runs growFields against a real TextArea whose own growing is switched off by its style. Values
 * set from outside test the MutationObserver, and typing tests the input listener.
 */
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test } from "vitest";
import { userEvent } from "vitest/browser";
import { growFields } from "./growingFields.ts";
import { TextArea } from "./TextField.tsx";

test("a field grows with its text where the browser has no property for it", async () => {
  const root = createRoot(document.body.appendChild(document.createElement("div")));
  const stop = growFields();
  onTestFinished(() => {
    stop();
    root.unmount();
  });
  const field = () => document.querySelector("textarea");
  // The fallbacks make a field that is not there yet count as cut off, so polling goes on until it
  // is drawn.
  const isWhole = () => (field()?.scrollHeight ?? 1) <= (field()?.clientHeight ?? 0);
  const show = (value?: string) =>
    root.render(
      <TextArea style={{ fieldSizing: "fixed" } as object} rows={1} value={value} onChange={() => {}} />,
    );

  show("one\ntwo\nthree");
  await expect.poll(isWhole).toBe(true);
  const before = field()?.clientHeight ?? 0;
  show("one\ntwo\nthree\nfour\nfive");
  await expect.poll(() => field()?.clientHeight).toBeGreaterThan(before);
  expect(isWhole()).toBe(true);
  // Shrinking works only because fitHeight sets the height to auto before it measures.
  show("one");
  await expect.poll(() => field()?.clientHeight).toBeLessThan(before);

  // The new key makes React replace the field. The empty value shows that the old one, which held
  // "one", is gone before the typing starts.
  root.render(<TextArea key="typed" style={{ fieldSizing: "fixed" } as object} rows={1} />);
  await expect.poll(() => field()?.value).toBe("");
  await userEvent.type(field() as Element, "one{Enter}two{Enter}three");
  await expect.poll(isWhole).toBe(true);
});
