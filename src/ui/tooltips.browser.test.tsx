/*
 * Checks in a real browser that a tooltip is translated along with the rest of the document,
 * unless its button is marked translate="no". The translator follows the whole body, so it also
 * reaches tooltips drawn later.
 */
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test } from "vitest";
import { page as screen } from "vitest/browser";
import { documentTranslator } from "../i18n/documentTranslator.ts";
import { Tooltips } from "./Tooltips.tsx";

test("a tooltip speaks the language of the interface, but leaves people's own words alone", async () => {
  const translation = documentTranslator((text) => (text === "Done" ? "تم" : undefined)).follow(
    document.body,
  );
  const root = createRoot(document.body.appendChild(document.createElement("div")));
  onTestFinished(() => {
    translation.disconnect();
    root.unmount();
  });
  root.render(
    <>
      <button type="button" data-tip="Done">
        1
      </button>
      <button type="button" data-tip="Done" translate="no">
        2
      </button>
      <Tooltips />
    </>,
  );
  const tooltip = () => document.querySelector(".tooltip")?.textContent;
  await screen.getByRole("button", { name: "1" }).hover();
  await expect.poll(tooltip).toBe("تم");
  await screen.getByRole("button", { name: "2" }).hover();
  await expect.poll(tooltip).toBe("Done");
  // A translation could still come just after the text appears, so the text must be unchanged a
  // frame later.
  await new Promise(requestAnimationFrame);
  expect(tooltip()).toBe("Done");
});
