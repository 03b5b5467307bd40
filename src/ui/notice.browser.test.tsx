/*
 * Checks in a real browser that an extremely long message does not push a notice's action button
 * out of the viewport.
 */
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test } from "vitest";
import { page } from "vitest/browser";
import { Notice } from "./Notice.tsx";

test("what a notice offers stays in sight, however long the name is that it says", async () => {
  const root = createRoot(document.body.appendChild(document.createElement("div")));
  onTestFinished(() => root.unmount());
  // The repeated word can wrap at its spaces; the unbroken run of 1000 letters cannot.
  const message = `Moved “${"Garden ".repeat(1000)}${"x".repeat(1000)}” to Trash`;
  root.render(<Notice message={message} action={{ label: "Restore", run: () => {} }} />);
  await expect.element(page.getByRole("button", { name: "Restore" })).toBeInViewport();
});
