/*
 * Checks in a real browser that an error message does not move the submit button. Two dialogs are
 * filled in and sent against an api that refuses, and the button's top edge is compared before and
 * after the alert has its text.
 */
import type { ReactNode } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { TestAccount } from "./accountFixture.tsx";
import { WorkspaceSetupDialog } from "./onboarding/WorkspaceSetupDialog.tsx";
import { SupportDialog } from "./support/SupportDialog.tsx";

let root: Root | undefined;
afterEach(() => root?.unmount());

/**
 * Stands in for the api calls and for copyNotes.
 */
const refuse = () => Promise.reject(new Error("no"));

test.each<[name: string, dialog: ReactNode, field: string, button: string]>([
  [
    "a new workspace",
    <WorkspaceSetupDialog key="1" copyNotes={refuse} />,
    "Workspace name",
    "Create workspace",
  ],
  ["a bug report", <SupportDialog key="2" kind="bug" onClose={() => {}} />, "What happened", "Send"],
])("when %s is refused, its button stays under the pointer", async (_name, dialog, field, button) => {
  root = createRoot(document.body.appendChild(document.createElement("div")));
  root.render(<TestAccount api={{ post: refuse, createTeam: refuse }}>{dialog}</TestAccount>);
  await page.getByLabelText(field).fill("Bakers");
  // Ticks the consent boxes with such a label, if there are any; the loop does nothing in a dialog
  // without them.
  for (const agreed of page.getByLabelText(/^Send this report/).all()) await agreed.click();
  const send = page.getByRole("button", { name: button });
  // An opening animation that is still running would shift the button and spoil the first
  // measurement.
  await Promise.all(document.getAnimations().map((movement) => movement.finished));
  const place = send.element().getBoundingClientRect().top;
  await send.click();
  // Waits for the error text, so the second measurement is taken with the message in place.
  await expect.element(page.getByRole("alert")).toHaveTextContent(/^Could not/);
  expect(send.element().getBoundingClientRect().top).toBe(place);
});
