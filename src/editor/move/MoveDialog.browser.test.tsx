/*
 * Drives the dialog in a real browser with the keyboard alone, and reads the focused element and
 * the calls of `onPick` to see where the arrows lead.
 */
import { createRoot, type Root } from "react-dom/client";
import { afterEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { page } from "../../model/workspaceFixture.ts";
import { MoveDialog } from "./MoveDialog.tsx";

let root: Root;
afterEach(() => root.unmount());

test("arrows lead from the search to a place or page and back", async () => {
  const element = document.createElement("div");
  document.body.replaceChildren(element);
  const pages = ["Archive", "Boats"].map((title) => page(title, [], { title }));
  const onPick = vi.fn();
  root = createRoot(element);
  root.render(
    <MoveDialog
      noun="page"
      title="Letters"
      fromPageId="letters"
      pages={Object.fromEntries(pages.map((entry) => [entry.id, entry]))}
      places={[{ id: "team", label: "Family" }]}
      onPick={onPick}
      onConfirm={vi.fn()}
      onClose={vi.fn()}
    />,
  );
  const search = () => document.activeElement?.getAttribute("aria-label");
  await expect.poll(search).toBe("Search for a page");
  // The first ArrowUp has nowhere to go. Three ArrowDown reach Family, Archive and Boats, the
  // fourth stays on Boats, and Enter presses that button.
  await userEvent.keyboard("{ArrowUp}{ArrowDown}{ArrowDown}{ArrowDown}{ArrowDown}{Enter}");
  expect(onPick).toHaveBeenLastCalledWith("Boats");
  // Three steps up lead back to the search field, where the typed letters leave Family as the
  // first stop below.
  await userEvent.keyboard("{ArrowUp}{ArrowUp}{ArrowUp}fam{ArrowDown}{Enter}");
  expect(onPick).toHaveBeenLastCalledWith("team");

  // Some browsers send the key that accepts a composed word when the composition has ended already.
  onPick.mockClear();
  // Back in the field the query still finds Family, so a plain Enter would pick it; key code 229
  // marks the key as part of a composition.
  await userEvent.keyboard("{ArrowUp}");
  const accepting = { key: "Enter", keyCode: 229, bubbles: true, cancelable: true };
  document.activeElement?.dispatchEvent(new KeyboardEvent("keydown", accepting));
  expect(onPick).not.toHaveBeenCalled();
});
