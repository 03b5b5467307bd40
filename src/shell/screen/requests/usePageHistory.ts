import { useEffect } from "react";
import type { PageMap } from "../../../model/pageMap.ts";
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
  const opened = store.workspace?.pages ?? {};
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
    watcher ??= new PageHistoryWatcher(scope, opened);
    return watcher;
  };
  const check = (part: NonNullable<typeof watching.part>) => {
    if (isOver) return;
    const wait = startedWatcher(part).check(latest);
    if (wait !== undefined) checkAfter(wait);
  };
  const stop = store.subscribe(() => {
    const pages = store.workspace?.pages;
    if (!pages || pages === latest) return;
    latest = pages;
    checkAfter(historyCheckDelay);
  });
  /** As the pages were before what the person did since the last idle moment. */
  let before: PageMap | undefined;
  let isAwaited = false;
  const keepBefore = (part: NonNullable<typeof watching.part>) => {
    if (!isOver && before) startedWatcher(part).keepBeforeOwnStep(before, latest);
    before = undefined;
  };
  const stopOwn = store.followOwnChanges(({ pages }) => {
    if (pages === latest) return;
    before ??= pages;
    if (isAwaited) return;
    isAwaited = true;
    idleMoment()
      .then(watching.fetch)
      .then(keepBefore, () => {})
      .finally(() => {
        isAwaited = false;
      });
  });
  return () => {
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
