import { useEffect, useState } from "react";
import type { AddonContext, WorkspaceSnapshot } from "./addonApi.ts";
import { whenIdle } from "./whenIdle.ts";

/**
 * The open workspace for whatever an add-on draws from it, anew at most once in so many milliseconds. Null
 * while it is not wanted, and before the first one has loaded.
 */
export function useSnapshot(
  { workspace }: Pick<AddonContext, "workspace">,
  period: number,
  isLive = true,
): WorkspaceSnapshot | null {
  const [snapshot, setSnapshot] = useState(() => (isLive ? workspace.get() : null));
  useEffect(() => {
    if (!isLive) return;
    setSnapshot(workspace.get());
    let callOff: (() => void) | undefined;
    let shownAt = performance.now();
    const show = () => {
      callOff = undefined;
      shownAt = performance.now();
      setSnapshot(workspace.get());
    };
    // This happens at every letter: the work is left for later. After a rest the first change need not wait for more.
    const end = workspace.subscribe(() => {
      if (callOff) return;
      const timer = setTimeout(
        () => {
          callOff = whenIdle(show);
        },
        shownAt + period - performance.now(),
      );
      callOff = () => clearTimeout(timer);
    });
    return () => {
      end();
      callOff?.();
    };
  }, [workspace, period, isLive]);
  return isLive ? snapshot : null;
}
