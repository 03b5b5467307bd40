/*
 * Drives the notes password dialog in a real browser, with an account whose client gives one fixed
 * lock and accepts each post. The tests follow what a person sees and types, then check which
 * callbacks ran and whether anything was sent. The three callbacks are shared by the tests, so
 * their calls are cleared after each one.
 */
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { TestAccount } from "../accountFixture.tsx";
import { NotesPasswordDialog, type NotesPasswordDialogProps } from "./NotesPasswordDialog.tsx";

let root: Root | undefined;
const [onSet, onDone, onClose] = [vi.fn(), vi.fn(), vi.fn()];
const heading = (name: string) => expect.element(page.getByRole("heading", { name })).toBeVisible();

/**
 * `initial` is only the step that was asked for; the given lock can lead the dialog to another
 * one. The returned mock shows whether anything was sent.
 */
function open(initial: NotesPasswordDialogProps["initial"], lock: object) {
  const post = vi.fn(async () => ({ backupCode: null }));
  root = createRoot(document.body.appendChild(document.createElement("div")));
  root.render(
    <TestAccount api={{ get: async () => lock, post }}>
      <NotesPasswordDialog initial={initial} onSet={onSet} onDone={onDone} onClose={onClose} />
    </TestAccount>,
  );
  return post;
}

// A vault left from an earlier test would make a server without one look as if it had lost or
// hidden it.
beforeEach(() => localStorage.clear());
afterEach(() => {
  root?.unmount();
  vi.clearAllMocks();
});

test("the key is handed over only once the backup code is saved", async () => {
  const post = open("unlock", { enabled: false, vault: null });
  await heading("Set a notes password");
  await userEvent.fill(page.getByLabelText("New notes password"), "long enough");
  // The last letter differs on purpose: the mismatch has to stop the dialog before it posts.
  await userEvent.fill(page.getByLabelText("Repeat the password"), "long enougj");
  await userEvent.click(page.getByRole("button", { name: "Set password" }));
  await expect.element(page.getByRole("alert")).toHaveTextContent("The two passwords do not match");
  expect(post).not.toHaveBeenCalled();

  await userEvent.fill(page.getByLabelText("Repeat the password"), "long enough");
  await userEvent.keyboard("{Enter}");
  await heading("Save your backup code");
  // Twenty hex digits in four groups of five, with three dashes between them, make 23 characters.
  await expect
    .element(page.getByLabelText("Backup code", { exact: true }))
    .toHaveValue(expect.stringMatching(/^[\dA-F-]{23}$/));
  await userEvent.keyboard("{Escape}");
  expect(page.getByRole("button", { name: "Close" }).query()).toBeNull();
  // The password is set at this point, so `onSet` has run once, but Escape neither closes nor
  // finishes while the code is on screen.
  expect([onClose, onDone, onSet].map((call) => call.mock.calls.length)).toEqual([0, 0, 1]);
  // `dispatchEvent` returns false when a listener cancelled the event, so false means that the
  // page objects to being left.
  const mayLeave = () => window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
  expect(mayLeave()).toBe(false);

  await userEvent.click(page.getByRole("button", { name: "I saved it" }));
  await expect.poll(() => onDone.mock.calls.length).toBe(1);
});

test("a password that is set already is asked for, never replaced", async () => {
  // Setup is asked for, but the lock is already enabled, so the dialog has to show the unlock
  // step.
  open("setup", { enabled: true, vault: null });
  await heading("Unlock your notes");
  await userEvent.click(page.getByRole("button", { name: "Forgot notes password?" }));
  await userEvent.fill(page.getByLabelText("Backup code or emailed code"), "1234");
  await userEvent.fill(page.getByLabelText("New notes password"), "something");
  await userEvent.click(page.getByRole("button", { name: "Back" }));
  // Going back empties the password, while the typed code is still there on return.
  await expect.element(page.getByLabelText("Notes password")).toHaveValue("");
  await userEvent.click(page.getByRole("button", { name: "Forgot notes password?" }));
  await expect.element(page.getByLabelText("Backup code or emailed code")).toHaveValue("1234");
});

test("a server that asks for the password itself gets it only after a deliberate yes", async () => {
  // An enabled lock without a vault leaves only the typed password to check, which is what brings
  // up the question.
  const post = open("unlock", { enabled: true, vault: null });
  await userEvent.fill(page.getByLabelText("Notes password"), "my old secret");
  await userEvent.keyboard("{Enter}");
  await heading("Show the server your notes password?");
  // Enter straight after the question opens counts as no, so a second press out of habit sends
  // nothing.
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByRole("alert")).toHaveTextContent("Your notes password was not sent.");
  expect(post).not.toHaveBeenCalled();

  await userEvent.click(page.getByRole("button", { name: "Unlock" }));
  await userEvent.click(page.getByRole("button", { name: "Show it" }));
  // The shown password was accepted as one from before vaults, so a new one must follow at once.
  await heading("Choose a new notes password");
});
