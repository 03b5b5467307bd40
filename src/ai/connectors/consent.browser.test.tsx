/*
 * Runs the consent screen with a request in the page's own address and a mocked server. The mock's
 * redirect is refused by the screen, so the test page is not left and several answers can be given
 * in a row. What was posted is then read from the mock. Address and remembered keys are shared by
 * the tests, so they are put back after each one.
 */
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page as screen } from "vitest/browser";
import type { ApiClient } from "../../api/apiClient.ts";
import { ApiError } from "../../api/apiError.ts";
import { importNotesKey } from "../../api/sealing.ts";
import { TestAccount, testTeam } from "../../cloud/accountFixture.tsx";
import { forgetNotesKeys, rememberNotesKey } from "../../cloud/vault/notesKeyCache.ts";
import { OAuthConsentScreen } from "./OAuthConsentScreen.tsx";

/**
 * The last entry is a parameter the screen has no use for; it shows that the whole request is
 * passed on.
 */
const request = {
  client_id: "app_1",
  redirect_uri: "https://app.test/back",
  state: "s",
  anything: "else",
};
let root: Root | undefined;
let address = "";
beforeEach(() => {
  address = window.location.href;
  // Must happen before rendering, because the screen reads the address on its first render only. A
  // text that begins with a question mark changes the query and keeps the path.
  window.history.replaceState(null, "", `?${new URLSearchParams(request)}`);
});
afterEach(() => {
  root?.unmount();
  document.body.replaceChildren();
  window.history.replaceState(null, "", address);
  // A key left over from one test would let a later one skip the password dialog.
  forgetNotesKeys();
});

/** The page stays where it is, since every answer is one that leads nowhere. */
function ask({ encrypted = false, isKnown = true } = {}) {
  const get = vi.fn(async () => {
    if (isKnown) return { name: "Claude", redirectHost: "app.test" };
    throw new ApiError(400, "This app is not known here.", "unknown_app");
  });
  const post = vi.fn(async (_path: string, _body: unknown) => ({ redirect: "javascript:alert(1)" }));
  const host = document.body.appendChild(document.createElement("div"));
  root = createRoot(host);
  root.render(
    <TestAccount api={{ get, post } as unknown as Partial<ApiClient>} teams={[{ ...testTeam, encrypted }]}>
      <OAuthConsentScreen />
    </TestAccount>,
  );
  return { get, post };
}
const decide = (name: string) => screen.getByRole("button", { name, exact: true }).click();

test("what the app asked for goes back unchanged, and an address that runs something is not followed", async () => {
  const { get, post } = ask();
  await expect.element(screen.getByRole("heading", { name: "Connect Claude to Ruvel?" })).toBeVisible();
  await expect.element(screen.getByText("You will return to app.test.")).toBeVisible();
  // Only two of the four parameters go into this question, with the redirect address escaped.
  expect(get).toHaveBeenCalledWith(
    "/api/oauth/client?client_id=app_1&redirect_uri=https%3A%2F%2Fapp.test%2Fback",
  );
  // The only team is not encrypted here, so the checkbox is not offered.
  expect(document.querySelector("input")).toBeNull();
  await decide("Allow");
  // Waiting for the alert also waits until busy is released, without which Cancel could not be
  // pressed.
  await expect.element(screen.getByRole("alert")).toHaveTextContent("Something went wrong. Try again.");
  await decide("Cancel");
  const sent = (approve: boolean) => ["/api/oauth/authorize", { ...request, approve, notesKey: undefined }];
  // Exactly two posts, in the order of the presses, and neither with a key.
  expect(post.mock.calls).toEqual([sent(true), sent(false)]);
});

test("the notes key is given only with the person's word, and asked for when the device has none", async () => {
  const { post } = ask({ encrypted: true });
  await screen.getByRole("checkbox").click();
  await decide("Allow");
  await expect.element(screen.getByRole("dialog")).toBeVisible();
  // Closing the dialog without a password must send nothing, although Allow was pressed.
  await screen.getByRole("button", { name: "Close" }).click();
  expect(post).not.toHaveBeenCalled();

  // The id has to be that of the account's user, because the screen looks the key up by it. The
  // box is still ticked, so Allow now finds the key and needs no dialog.
  await rememberNotesKey("usr_ann", await importNotesKey(new Uint8Array(32).fill(1)));
  await decide("Allow");
  await vi.waitFor(() => expect(post).toHaveBeenCalledOnce());
  // The key travels as base64: 32 bytes of value 1 make a text of 44 characters.
  expect(post.mock.lastCall?.[1]).toMatchObject({ notesKey: btoa("\u0001".repeat(32)) });
  // The box is ticked even now, so this shows that refusing alone keeps the key back.
  await decide("Cancel");
  await vi.waitFor(() => expect(post).toHaveBeenCalledTimes(2));
  expect(post.mock.lastCall?.[1]).toMatchObject({ approve: false, notesKey: undefined });
});

test("the second press of a double click that opened the page allows nothing", async () => {
  ask();
  const allow = screen.getByRole("button", { name: "Allow" });
  await expect.element(allow).toBeEnabled();
  // Sent by hand to act as the window losing the front; Allow has to lock again although the app
  // is already known.
  window.dispatchEvent(new Event("blur"));
  await expect.element(allow).toBeDisabled();
  window.dispatchEvent(new Event("focus"));
  // Looked at once, without waiting: regaining the focus must not free the button in the same
  // moment. The awaited check after it shows that it is freed a little later.
  expect(allow.element()).toBeDisabled();
  await expect.element(allow).toBeEnabled();
});

test("an app that nobody knows can be allowed nothing", async () => {
  ask({ isKnown: false });
  await expect.element(screen.getByRole("alert")).toHaveTextContent("This app is not known here.");
  // The failed question leaves app null, so Allow stays locked, while the way back into the
  // program remains open.
  await expect.element(screen.getByRole("button", { name: "Allow" })).toBeDisabled();
  await expect.element(screen.getByRole("button", { name: "Open Ruvel instead" })).toBeEnabled();
});
