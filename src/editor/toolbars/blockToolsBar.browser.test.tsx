/*
 * Draws the real tools bar in a browser and moves a pretended keyboard under it, to check where
 * the bar stands and when it sends "dismiss". The second half removes the text instead.
 */
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test, vi } from "vitest";
import { page } from "vitest/browser";
import { BlockToolsBar } from "./BlockToolsBar.tsx";

/** The keyboard of a phone, which covers the lower end of the window. */
function moveKeyboard(height: number): void {
  // An own property hides the `height` that the viewport inherits. Deleting it when the test ends
  // brings the real one back.
  Object.defineProperty(window.visualViewport, "height", {
    configurable: true,
    value: window.innerHeight - height,
  });
  window.visualViewport?.dispatchEvent(new Event("resize"));
}

test("the tools stand on the keyboard, and go with it and with their text", async () => {
  const run = vi.fn();
  const root = createRoot(document.body.appendChild(document.createElement("div")));
  onTestFinished(() => {
    root.unmount();
    Reflect.deleteProperty(window.visualViewport ?? {}, "height");
  });
  const text = document.body.appendChild(document.createElement("p"));
  const show = () =>
    root.render(
      <BlockToolsBar
        element={text}
        run={run}
        text
        canOutdent={false}
        turnInto={() => []}
        colors={() => []}
      />,
    );
  show();
  const tools = page.getByRole("toolbar", { name: "Block tools" });
  await expect.element(tools).toBeVisible();
  moveKeyboard(200);
  await expect
    .poll(() => Math.round(tools.element().getBoundingClientRect().bottom))
    .toBe(window.innerHeight - 200);
  // Nothing may be dismissed before the keyboard has been up and gone down again.
  expect(run).not.toHaveBeenCalled();
  moveKeyboard(0);
  await expect.poll(() => run.mock.calls).toEqual([["dismiss"]]);

  run.mockClear();
  text.remove();
  // The bar notices a removed text only when it renders, so it is drawn once more. The keyboard
  // stays at 0, so this call can come only from that check.
  show();
  await expect.poll(() => run.mock.calls).toEqual([["dismiss"]]);
});
