/*
 * Checks, without rendering, which pane answers a requested key and which workspace the settings
 * concern. The records are casts holding at most a `kind`, which is enough for the conditions
 * tested here.
 */
import { expect, test } from "vitest";
import type { TeamRecord, UserRecord } from "../../api/contract/records.ts";
import { settingsPanes, settingsTeam, shownPane } from "./settingsPanes.tsx";

const team = { kind: "team" } as TeamRecord;
const cloud = { kind: "personal" } as TeamRecord;
const user = {} as UserRecord;

test.each([
  ["members", team, user, "members"],
  ["members", cloud, user, "preferences"],
  ["members", null, user, "preferences"],
  ["integrations", cloud, user, "integrations"],
  ["integrations", null, user, "preferences"],
  ["account", null, null, "preferences"],
  ["shortcuts", null, user, "shortcuts"],
  ["nonsense", team, user, "preferences"],
] as const)("%s asked for shows what there is", (asked, settingTeam, settingUser, shown) => {
  // A phone on purpose: "shortcuts" is hidden from its navigation but must still open when asked
  // for.
  const setting = { team: settingTeam, user: settingUser, isPhone: true };
  // Every row gets a `Pane`, so the result depends on `isShown` alone.
  const allBuilt = settingsPanes.map((pane) => ({ ...pane, Pane: () => null }));
  expect(shownPane(asked, setting, allBuilt)?.key).toBe(shown);
});

test("a further private workspace has nothing to do with the cloud copy", () => {
  const activeSpace = { id: "space_1", name: "Journal" };
  expect(settingsTeam({ activeTeam: null, activeSpace: null, cloudTeam: cloud })).toBe(cloud);
  // An open private space blocks the fallback to the cloud copy.
  expect(settingsTeam({ activeTeam: null, activeSpace, cloudTeam: cloud })).toBe(null);
  expect(settingsTeam({ activeTeam: team, activeSpace: null, cloudTeam: cloud })).toBe(team);
});
