/*
 * Checks under which id versions are kept for a user, a team or a space, and when there is none.
 */
import { expect, test } from "vitest";
import type { TeamRecord, UserRecord } from "../../api/contract/records.ts";
import { historyScope } from "./useHistoryScope.ts";

const user = { id: "usr_1" } as UserRecord;
const team = (encrypted: boolean) => ({ id: "team_1", encrypted }) as TeamRecord;
const activeSpace = { id: "space_1", name: "Diary" };
/**
 * The user's own workspace, the starting point from which the cases below change one field each.
 */
const nothing = { activeTeam: null, activeSpace: null, user };

test("versions are kept by workspace, and never of what is sealed", () => {
  expect(historyScope(nothing)).toBe("usr_1");
  expect(historyScope({ ...nothing, user: null })).toBeNull();
  expect(historyScope({ ...nothing, activeTeam: team(false) })).toBe("team_1");
  // The same team as before but encrypted: null stands for keeping no versions.
  expect(historyScope({ ...nothing, activeTeam: team(true) })).toBeNull();
  expect(historyScope({ ...nothing, activeSpace })).toContain("space_1");
});
