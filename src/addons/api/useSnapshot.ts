import { useEffect, useState } from "react";
import type { AddonContext, WorkspaceSnapshot } from "./addonApi.ts";

/** What is being written may hold the news up for so long. */
const longestWait = 50;

/** Runs once the browser has nothing more urgent to do. Answers how it is called off. */
function whenIdle(work: () => void): () => void {
  if (typeof requestIdleCallback !== "function") {
    const timer = setTimeout(work);
    return () => clearTimeout(timer);
  }
  const request = requestIdleCallback(work, { timeout: longestWait });
  return () => cancelIdleCallback(request);
}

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
    const show = () => {
      callOff = undefined;
      setSnapshot(workspace.get());
    };
    // This happens at every letter: the work is left for later.
    const end = workspace.subscribe(() => {
      if (callOff) return;
      const timer = setTimeout(() => {
        callOff = whenIdle(show);
      }, period);
      callOff = () => clearTimeout(timer);
    });
    return () => {
      end();
      callOff?.();
    };
  }, [workspace, period, isLive]);
  return isLive ? snapshot : null;
}
