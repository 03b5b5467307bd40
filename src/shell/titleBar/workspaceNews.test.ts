import { expect, test } from "vitest";
import { type BannerInputs, workspaceNews } from "./workspaceNews.ts";

const onUnlock = () => {};

test.each<[string, Partial<BannerInputs>, string | undefined]>([
  ["a synced team", {}, undefined],
  [
    "a viewer who is offline",
    { team: { role: "viewer", encrypted: false }, syncState: "offline" },
    "viewOnly",
  ],
  ["a team that is offline", { syncState: "offline" }, "offline"],
  ["the cloud copy that is offline", { personal: true, syncState: "offline" }, undefined],
  ["the locked cloud copy", { personal: true, onUnlock, syncState: "offline" }, "locked"],
  ["notes that a newer Ruvel keeps", { team: undefined, saveProblem: "outdated" }, "outdated"],
  ["notes that find no room", { saveProblem: "full", syncState: "offline" }, "full"],
  ["notes without a copy", { team: undefined, syncState: "offline" }, undefined],
  ["a failed push", { syncState: "error" }, "failed"],
  [
    "a server that was updated",
    { syncState: "error", syncDetail: "Ruvel was updated. Reload to go on." },
    "outdated",
  ],
  ["a new device", { personal: true, syncState: "connecting", syncDetail: "9 pages so far" }, "coming"],
])("%s has the news %s", (_name, inputs, kind) => {
  expect(
    workspaceNews({ team: { role: "owner", encrypted: true }, syncState: "synced", ...inputs })?.kind,
  ).toBe(kind);
});

test("a failure says what the store knows of it", () => {
  const failure = (syncDetail?: string) =>
    workspaceNews({ team: { role: "owner", encrypted: true }, syncState: "error", syncDetail })?.text;
  expect(failure("A page is too large to sync")).toBe("A page is too large to sync");
  expect(failure()).toBe("Some changes could not be synced.");
});

test("nobody is told to unlock with a password that they never chose", () => {
  const news = (encrypted: boolean) =>
    workspaceNews({ team: { role: "owner", encrypted }, personal: true, onUnlock, syncState: "offline" })
      ?.text;
  expect([news(true), news(false)]).toEqual([
    expect.stringContaining("Unlock"),
    expect.not.stringContaining("Unlock"),
  ]);
});
