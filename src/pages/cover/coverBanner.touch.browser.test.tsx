/*
 * Checks on a narrow screen that the first tap on a cover only reveals its buttons and that the
 * next one works.
 */
import { afterEach, expect, test } from "vitest";
import { page as screen } from "vitest/browser";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { TestHost } from "../pageHostFixture.tsx";

let host: TestHost;
afterEach(() => host.close());

test("the buttons of a cover come with a tap, which presses none of them, and work with the next one", async () => {
  await screen.viewport(390, 800);
  const cover = "data:image/gif;base64,R0lGODlhAQABAAAAACw=";
  host = new TestHost();
  host.open(workspace([page("p", [paragraph("b")], { cover, icon: "🌿" })]), "p");
  const button = screen.getByRole("button", { name: "Reposition" });
  await expect.element(button).toBeInTheDocument();
  const opacity = () => getComputedStyle(button.element().parentElement as Element).opacity;
  // The buttons are in the document from the start and merely transparent, so a tap could land on
  // one.
  expect(opacity()).toBe("0");

  const place = button.element().getBoundingClientRect();
  const banner = screen.elementLocator(document.querySelector(".page-cover") as Element);
  const from = banner.element().getBoundingClientRect();
  // The middle of the Reposition button, measured from the banner's corner, as click expects.
  const position = { x: place.x + place.width / 2 - from.x, y: place.y + place.height / 2 - from.y };
  await banner.click({ position });
  await expect.poll(opacity).toBe("1");
  // Had the first tap pressed Reposition, this button would have given way to the repositioning
  // view.
  await expect.element(button).toBeInTheDocument();
  await button.click();
  await expect.element(screen.getByRole("group", { name: /^Reposition cover/ })).toHaveFocus();
});
