import type { Workspace } from "../../model/records.ts";

/** A change that the agent made, to take it back later: the workspaces right before and right after it. */
export interface AppliedChange {
  before: Workspace;
  after: Workspace;
}
