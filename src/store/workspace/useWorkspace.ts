import { createContext, use, useEffect, useState, useSyncExternalStore } from "react";
import { arePagesMade } from "../../model/pageMap.ts";
import type { Workspace } from "../../model/records.ts";
import type { TeamFileStore } from "../files/teamFileStore.ts";
import type { CloudSyncSource, WorkspaceSource } from "../syncContract.ts";
import type { WorkspaceStatus } from "./workspaceHome.ts";
import { WorkspaceStore } from "./workspaceStore.ts";

/** The store of the workspace on screen, for every component below it. */
export const WorkspaceStoreContext = createContext<WorkspaceStore | null>(null);

export function useOpenStore(): WorkspaceStore {
  const store = use(WorkspaceStoreContext);
  if (!store) throw new Error("No workspace store is provided here");
  return store;
}

/**
 * The store of a source, open for as long as the component is there. The component must be made anew
 * (by its key) for another workspace; a new record or key of the same one is taken as it comes.
 */
export function useWorkspaceStore(
  source: WorkspaceSource,
  files: TeamFileStore | null,
  sync: CloudSyncSource,
): WorkspaceStore {
  const [store] = useState(() => new WorkspaceStore(source, files, sync));
  useEffect(() => store.setSource(source, files), [store, source, files]);
  useEffect(() => {
    store.open();
    return store.close;
  }, [store]);
  return store;
}

export function useWorkspaceStatus(store: WorkspaceStore): WorkspaceStatus {
  return useSyncExternalStore(store.subscribe, () => store.status);
}

/**
 * Something taken or computed from the open workspace. The component is drawn again only when the
 * result differs: records by identity, lists and plain objects made by the selector by their entries.
 */
export const useWorkspace = <Selected>(select: (workspace: Workspace) => Selected): Selected =>
  useSelected("workspace", select);

/** The same for what no word in a page can change: a letter costs nothing then. */
export const useSettled = <Selected>(select: (workspace: Workspace) => Selected): Selected =>
  useSelected("settled", select);

function useSelected<Selected>(
  state: "workspace" | "settled",
  select: (workspace: Workspace) => Selected,
): Selected {
  const store = useOpenStore();
  const [keep] = useState(() => keepingEqual<Selected>());
  return useSyncExternalStore(store.subscribe, () => {
    const workspace = store[state];
    if (!workspace) throw new Error("No workspace is open yet");
    const selected = select(workspace);
    return isPartOf(workspace, selected) ? selected : keep(selected);
  });
}

/** Parts are new whenever something in them is: comparing thousands of pages would tell no more. */
function isPartOf(workspace: Workspace, value: unknown): boolean {
  return value === workspace || (arePagesMade(workspace) && Object.values(workspace).includes(value));
}

/** Answers the result given before as long as a new one has the same entries. */
function keepingEqual<Value>(): (value: Value) => Value {
  let kept: { value: Value } | null = null;
  return (value) => {
    if (!kept || !hasSameEntries(kept.value, value)) kept = { value };
    return kept.value;
  };
}

function hasSameEntries(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (typeof a !== "object" || typeof b !== "object" || a === null || b === null) return false;
  if (Object.getPrototypeOf(a) !== Object.getPrototypeOf(b)) return false;
  if (!Array.isArray(a) && Object.getPrototypeOf(a) !== Object.prototype) return false;
  const keys = Object.keys(a);
  return (
    keys.length === Object.keys(b).length &&
    keys.every((key) => Object.is((a as Record<string, unknown>)[key], (b as Record<string, unknown>)[key]))
  );
}
