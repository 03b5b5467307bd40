/*
 * Ties one focus session to the life of a component. The session holds the state and React
 * subscribes to it, while an interval drives its ticks and input events in the document report
 * edited blocks. Page changes and new timer requests are passed on to the same session.
 */
import { useEffect, useEffectEvent, useState, useSyncExternalStore } from "react";
import { slots } from "../../seams/slots.ts";
import { FocusSession } from "./focusSession.ts";
import { isRunning } from "./focusTimer.ts";
import { playChime } from "./typingSounds.ts";

/** A timer that somebody else asks for; each request has another start. */
export interface TimerRequest {
  minutes: number;
  start: number;
}

/** The focus timer of this visit, and the time as its clock shows it. */
export function useFocusSession(pageId: string, request: TimerRequest) {
  // Created once, so later values of `pageId` and `request` reach it only through the effects
  // below.
  const [session] = useState(
    () =>
      new FocusSession(pageId, request.minutes, {
        onPhaseEnd: playChime,
        onFocusEnd: (summary) => slots.focusEnd.value?.(summary),
      }),
  );
  const timer = useSyncExternalStore(session.subscribe, session.timer);
  const [now, setNow] = useState(Date.now);
  const ticks = isRunning(timer);

  useEffect(() => {
    setNow(Date.now());
    const tick = () => {
      session.tick();
      setNow(Date.now());
    };
    // A running timer needs each second; otherwise only the returned time is refreshed, every 15
    // seconds.
    const clock = setInterval(tick, ticks ? 1000 : 15_000);
    return () => clearInterval(clock);
  }, [session, ticks]);
  useEffect(() => session.moveTo(pageId), [session, pageId]);
  // Leaving mid-stretch still reports it, if it lasted at least a minute.
  useEffect(() => () => session.end(), [session]);

  // The constructor has already started this one; answering it again would restart the stretch.
  const [firstRequest] = useState(request.start);
  const answer = useEffectEvent(() => {
    if (request.start !== firstRequest && request.minutes > 0) session.restart(request.minutes);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each request is answered once
  useEffect(() => answer(), [request.start]);

  useEffect(() => {
    const onInput = ({ target }: Event) => {
      const block = (target as Element).closest<HTMLElement>("[data-block-id]");
      if (block?.dataset.blockId) session.noteEdit(block.dataset.blockId);
    };
    document.addEventListener("input", onInput, true);
    return () => document.removeEventListener("input", onInput, true);
  }, [session]);
  return { session, timer, now };
}
