import { afterEach, expect, test } from "vitest";
import { page as screen } from "vitest/browser";
import { hideShell, showInShell } from "../shellFixture.tsx";
import { OpenInAppPrompt } from "./OpenInAppPrompt.tsx";

afterEach(hideShell);

test("the desktop app is offered only by servers that have it", async () => {
  const config = {
    appName: "Ruvel",
    version: "1",
    signupsEnabled: true,
    googleSignIn: false,
    emailEnabled: true,
  };
  const prompt = <OpenInAppPrompt pageId="page_1" workspaceId="personal" />;
  showInShell(<p>Here{prompt}</p>, { config });
  await expect.element(screen.getByText("Here")).toBeVisible();
  expect(screen.getByRole("dialog").elements()).toEqual([]);
  showInShell(prompt, { config: { ...config, windowsApp: true } });
  await expect.element(screen.getByRole("link", { name: "Download" })).toBeVisible();
});
