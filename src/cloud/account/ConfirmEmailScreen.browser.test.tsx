import { createRoot, type Root } from "react-dom/client";
import { afterEach, expect, test, vi } from "vitest";
import { page as screen } from "vitest/browser";
import type { UserRecord } from "../../api/contract/records.ts";
import { TestAccount } from "../testAccount.tsx";
import { ConfirmEmailScreen } from "./ConfirmEmailScreen.tsx";

let root: Root;
afterEach(() => root.unmount());

test("a mistyped address can be corrected where it keeps people out", async () => {
  const changeEmail = vi.fn(async () => ({}));
  const user = { id: "u", name: "Ann", email: "ann@exmaple.com", hasPassword: true } as UserRecord;
  root = createRoot(document.body.appendChild(document.createElement("div")));
  root.render(
    <TestAccount api={{ changeEmail }} user={user} refresh={async () => {}}>
      <ConfirmEmailScreen />
    </TestAccount>,
  );
  await screen.getByRole("button", { name: "Change email" }).click();
  await expect.element(screen.getByLabelText("New email")).toHaveFocus();
  await screen.getByLabelText("New email").fill("ann@example.com");
  await screen.getByLabelText("Current password").fill("a-good-key");
  await screen.getByRole("button", { name: "Change email" }).click();
  await expect.poll(() => changeEmail.mock.calls).toEqual([["ann@example.com", "a-good-key"]]);
});
