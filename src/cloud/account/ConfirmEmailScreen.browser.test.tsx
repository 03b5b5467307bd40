/*
 * Renders the confirmation screen in a real browser for a person whose address is misspelt. It
 * checks that a window regaining focus asks for the account again, and that the address can be
 * corrected on the spot. Each test gets its own React root, while the two mocks are shared.
 */
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page as screen } from "vitest/browser";
import type { UserRecord } from "../../api/contract/records.ts";
import { TestAccount } from "../accountFixture.tsx";
import { ConfirmEmailScreen } from "./ConfirmEmailScreen.tsx";

let root: Root;
afterEach(() => root.unmount());

const changeEmail = vi.fn(async () => ({}));
const refresh = vi.fn(async () => {});
/**
 * Without `hasPassword` the screen shows neither the button nor the form for changing the address.
 */
const user = { id: "u", name: "Ann", email: "ann@exmaple.com", hasPassword: true } as UserRecord;

beforeEach(() => {
  root = createRoot(document.body.appendChild(document.createElement("div")));
  root.render(
    <TestAccount api={{ changeEmail }} user={user} refresh={refresh}>
      <ConfirmEmailScreen />
    </TestAccount>,
  );
});

test("whoever comes back from the link goes on by themselves", async () => {
  await expect.element(screen.getByRole("heading")).toHaveFocus();
  // Drops earlier calls, so that the count below covers just the event sent here.
  refresh.mockClear();
  window.dispatchEvent(new Event("focus"));
  expect(refresh).toHaveBeenCalledOnce();
});

test("a mistyped address can be corrected where it keeps people out", async () => {
  await screen.getByRole("button", { name: "Change email" }).click();
  await expect.element(screen.getByLabelText("New email")).toHaveFocus();
  await screen.getByLabelText("New email").fill("ann@example.com");
  await screen.getByLabelText("Current password").fill("a-good-key");
  // This is the submit button; the link of the same name is gone while the form is open.
  await screen.getByRole("button", { name: "Change email" }).click();
  await expect.poll(() => changeEmail.mock.calls).toEqual([["ann@example.com", "a-good-key"]]);
});
