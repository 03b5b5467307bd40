/*
 * Checks which left workspaces stay in memory, by person, by membership and by number.
 */
import { expect, test } from "vitest";
import { workspace } from "../../model/workspaceFixture.ts";
import { keptTeams } from "./keptTeams.ts";

const teams = (...ids: string[]) => ids.map((id) => ({ id }));
const keep = (person: string, teamId: string) =>
  keptTeams.keep(person, teamId, () => ({
    workspace: workspace([]),
    state: { teamId, cursor: 1, pages: [] },
  }));

test("a workspace waits for those who come back to it, and for nobody else", () => {
  const all = teams("a", "b", "c");
  keptTeams.allow("ann", all);
  for (const id of ["a", "b", "c"]) keep("ann", id);
  // Two are kept at most, so keeping "c" dropped "a", the oldest.
  expect([keptTeams.take("a"), keptTeams.take("b")?.state.teamId]).toEqual([undefined, "b"]);

  // Removed from it, before or after it was left.
  keptTeams.allow("ann", teams("a", "b"));
  keep("ann", "c");
  keptTeams.allow("ann", all);
  expect(keptTeams.take("c")).toBeUndefined();

  // Signing out clears "a". "b" and "c" are then refused, because "ann" is no longer the person
  // allowed.
  keep("ann", "a");
  keptTeams.allow(undefined, []);
  keep("ann", "b");
  keptTeams.allow("bob", all);
  keep("ann", "c");
  expect(["a", "b", "c"].map((id) => keptTeams.take(id))).toEqual([undefined, undefined, undefined]);
});
