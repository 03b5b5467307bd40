/*
 * Feeds one page history watcher from two sides. Any change of the pages leads to a check once
 * they have been quiet for a while, and a change of the person's own also hands over the pages as
 * they were before it. Both sides share the newest known workspace and load the watcher's code
 * only when they first need it.
 */
import { useEffect } from "react";
import { hasSamePages } from "../../../model/pageMap.ts";
import type { Workspace } from "../../../model/records.ts";
import { idleMoment } from "../../../store/device/idleMoment.ts";
import type { WorkspaceStore } from "../../../store/workspace/workspaceStore.ts";
import { lazyCode } from "../../../ui/lazyPart.tsx";
import { useHistoryScope } from "../useHistoryScope.ts";

const historyCheckDelay = 20_000;

const watching = lazyCode(() => import("../../../pages/history/PageHistoryWatcher.ts"), {
  isForLater: true,
  texts: "none",
});

/** Keeps versions of the pages on this device when the writing has paused; the answer ends that. */
function keepVersions(store: WorkspaceStore, scope: string): () => void {
  const opened = store.workspace;
  if (!opened) return () => {};
  let latest = opened;
  let watcher: InstanceType<NonNullable<typeof watching.part>["PageHistoryWatcher"]> | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isOver = false;

  const checkAfter = (delay: number) => {
    clearTimeout(timer);
    timer = setTimeout(() => {
      // Without its code the next change brings another try.
      watching.fetch().then(check, () => {});
    }, delay);
  };
  const startedWatcher = ({ PageHistoryWatcher }: NonNullable<typeof watching.part>) => {
    // A check or an own step may get here first, so either can make the watcher. It begins from
    // the pages as they were at opening, not from the latest ones.
    watcher ??= new PageHistoryWatcher(scope, opened.pages);
    return watcher;
  };
  const check = (part: NonNullable<typeof watching.part>) => {
    if (isOver) return;
    const wait = startedWatcher(part).check(latest.pages);
    // The watcher can ask for another check after a delay of its own; undefined ends the chain
    // until the pages change again.
    if (wait !== undefined) checkAfter(wait);
  };
  const stop = store.subscribe(() => {
    const { workspace } = store;
    if (!workspace || hasSamePages(workspace, latest)) return;
    latest = workspace;
    // Each change starts the wait anew: changes at 0 and 15 seconds lead to one check at 35.
    checkAfter(historyCheckDelay);
  });
  /** As the pages were before what the person did since the last idle moment. */
  let before: Workspace | undefined;
  let isAwaited = false;
  const keepBefore = (part: NonNullable<typeof watching.part>) => {
    if (!isOver && before) startedWatcher(part).keepBeforeOwnStep(before, latest);
    before = undefined;
  };
  const stopOwn = store.followOwnChanges((last) => {
    if (hasSamePages(last, latest)) return;
    // Only the state before the first step of a burst counts: for steps from A to B to C within
    // one wait, A is kept.
    before ??= last;
    if (isAwaited) return;
    isAwaited = true;
    idleMoment()
      .then(watching.fetch)
      .then(keepBefore, () => {})
      .finally(() => {
        // Also runs when the code could not be loaded. The state in before then stays, and the
        // next own step tries again with it.
        isAwaited = false;
      });
  });
  return () => {
    // A running load or idle wait cannot be called off, so its callbacks look at this flag.
    isOver = true;
    clearTimeout(timer);
    stop();
    stopOwn();
  };
}

export function usePageHistory(store: WorkspaceStore): void {
  const scope = useHistoryScope();
  useEffect(() => (scope ? keepVersions(store, scope) : undefined), [store, scope]);
}
