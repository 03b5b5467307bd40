/*
 * Renders the sign-in screen in a real browser with a fake account. One test makes the browser
 * pass for one that forgets notes and looks for the warning. The other walks through the form's
 * errors one after another, from a missing name to a failing server, and checks that the submit
 * button never shifts.
 */
import { createRoot, type Root } from "react-dom/client";
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { page as screen } from "vitest/browser";
import { ApiError } from "../../api/apiError.ts";
import { askForLastingStorage } from "../../platform/lastingStorage.ts";
import { TestAccount } from "../accountFixture.tsx";
import { SignInScreen } from "./SignInScreen.tsx";

let root: Root;
afterEach(() => root.unmount());

test("where the browser forgets notes after a week, the choice to keep them there says so", async () => {
  // Has to be in place before rendering, since the hint is worked out while the card renders.
  vi.spyOn(navigator, "vendor", "get").mockReturnValue("Apple Computer, Inc.");
  // Registered at once, so that the spies are removed even if a check below fails and the next
  // test sees the real browser.
  onTestFinished(() => void vi.restoreAllMocks());
  const persist = vi.spyOn(navigator.storage, "persist").mockResolvedValue(true);
  root = createRoot(document.body.appendChild(document.createElement("div")));
  root.render(
    <TestAccount api={{}} available>
      <SignInScreen />
    </TestAccount>,
  );
  await expect.element(screen.getByText(/This browser deletes them/)).toBeVisible();
  await askForLastingStorage();
  expect(persist).toHaveBeenCalledOnce();
});

test("the form itself says what is missing, and its button stays in place under every answer", async () => {
  const longAnswer =
    "Something went wrong on the server, and it takes two lines of this form to say it. Try again.";
  const signUp = vi.fn(async () => {
    throw new ApiError(500, longAnswer, "server_error");
  });
  root = createRoot(document.body.appendChild(document.createElement("div")));
  root.render(
    <TestAccount api={{}} available signUp={signUp}>
      <SignInScreen />
    </TestAccount>,
  );
  const button = screen.getByRole("button", { name: "Create account", exact: true });
  await expect.element(button).toBeVisible();
  // Measures afresh at each call. `before` is the position with an empty alert, and the last line
  // compares it with the one under a long error.
  const top = () => button.element().getBoundingClientRect().top;
  const before = top();

  await button.click();
  await expect.element(screen.getByRole("alert")).toHaveTextContent("Enter your name.");
  await expect.element(screen.getByLabelText("Your name")).toHaveFocus();
  await screen.getByLabelText("Your name").fill("Ann");
  await screen.getByLabelText("Email").fill("ann");
  // "ann" fills the required field but is no email address, so this attempt gets past the first
  // check and stops at the second.
  await button.click();
  await expect.element(screen.getByRole("alert")).toHaveTextContent("Enter a valid email address.");
  // Both attempts so far were stopped by the form itself, before any request.
  expect(signUp).not.toHaveBeenCalled();

  await screen.getByLabelText("Email").fill("ann@example.com");
  await screen.getByRole("textbox", { name: "Password" }).fill("a-good-key");
  await button.click();
  await expect.element(screen.getByRole("alert")).toHaveTextContent(longAnswer);
  expect(top()).toBe(before);
});
