/*
 * Keeps one workspace in memory and replaces it whole when a change is accepted.
 */
import { findRefusal, type Refusal } from "../../model/changeGate.ts";
import type { Workspace } from "../../model/records.ts";
import { deepFreeze } from "../../model/workspaceFixture.ts";
import type { ToolHost } from "./basicTools.ts";

/** A workspace that apps change, behind the same gate as in the store. */
export class OpenNotes implements ToolHost {
  workspace: Workspace;
  readOnly = false;
  context = {
    people: [{ id: "usr_1", name: "Sara Winter", email: "sara@a.example" }],
    by: { userId: "usr_1", now: 1000 },
  };

  constructor(workspace: Workspace) {
    this.workspace = deepFreeze(workspace);
  }

  /**
   * A change gets the current workspace and returns the next one with its result. What the gate
   * refuses comes back as a value, not as an error, and the old workspace stays.
   */
  update<Result>(change: (workspace: Workspace) => readonly [Workspace, Result]): Result | Refusal {
    const [next, result] = change(this.workspace);
    const refusal = findRefusal(this.workspace, next, { by: "app" });
    if (refusal) return refusal;
    this.workspace = deepFreeze(next);
    return result;
  }
}
