/*
 * Tries to take pages in on mount and again when the file store, `readOnly`, the connection or the
 * count of tries changes. `takeArrivals` answers with what is stuck or with null, and that answer
 * decides whether the notice shows; both of its buttons end in another try.
 */
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { desktop } from "../../platform/shell.ts";
import { useFileStore } from "../../store/files/fileStoreContext.ts";
import { useOpenStore, useWorkspaceStatus } from "../../store/workspace/useWorkspace.ts";
import { Notice } from "../../ui/Notice.tsx";
import { forgetArrival, turnBack } from "./arrivals.ts";
import {
  type ArrivalPlace,
  type ArrivalTrouble,
  callBackRestored,
  takeArrivals,
  titleOf,
} from "./takeArrivals.ts";

/** Takes in the pages that were moved or copied into the open workspace, and says so when it cannot. */
export function ArrivingPages(props: Pick<ArrivalPlace, "onArrived" | "onRestore" | "showToast">) {
  const { activeId, user, switchTo } = useAccount();
  const store = useOpenStore();
  const cloud = useFileStore();
  const { readOnly, syncState } = useWorkspaceStatus(store);
  // As a boolean, a change between two connected states starts no further try.
  const isConnected = syncState !== "offline" && syncState !== "connecting";
  const [trouble, setTrouble] = useState<ArrivalTrouble | null>(null);
  const [tries, setTries] = useState(0);
  const isOpen = useRef(false);
  useEffect(() => {
    // Strict Mode cleans up and sets up again on the same ref, so it is set here. This effect has
    // to stand above the one that calls `take`: effects run in order, and `isOpen` would still
    // answer false.
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  const place = (): ArrivalPlace => ({
    ...props,
    userId: user?.id,
    workspaceId: activeId,
    store,
    places: { cloud, bridge: desktop() },
    isOpen: () => isOpen.current,
  });
  const take = useEffectEvent(async () => {
    const found = await takeArrivals(place());
    if (isOpen.current) setTrouble(found);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: what failed may succeed once any of these is different
  useEffect(() => void take(), [cloud, readOnly, isConnected, tries]);
  const callBack = useEffectEvent(() => callBackRestored(place()));
  useEffect(() => callBack(), []);

  if (!trouble) return null;
  const { arrival, reason } = trouble;
  const putBack = async () => {
    // `turnBack` is awaited first, so the list already names the old workspace as the goal when it
    // opens. A copy left its original in place, so forgetting it is enough.
    if (arrival.kind === "move") {
      await turnBack(arrival);
      switchTo(arrival.from);
    } else await forgetArrival(arrival);
    setTries(tries + 1);
  };
  return (
    <Notice
      kind="error"
      message={`“${titleOf(arrival)}” could not be brought in. ${reason}`}
      action={{ label: "Try again", run: () => setTries(tries + 1) }}
      otherAction={{ label: arrival.kind === "move" ? "Put back" : "Cancel", run: () => void putBack() }}
    />
  );
}
