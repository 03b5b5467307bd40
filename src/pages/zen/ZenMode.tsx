import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { useSettledWorkspace } from "../../store/workspace/useSettledWorkspace.ts";
import { lazyPart } from "../../ui/lazyPart.tsx";
import { isRunning, shareLeft } from "./focusTimer.ts";
import { followWriting } from "./followWriting.ts";
import { switchLayout } from "./switchLayout.ts";
import { useEscapeTwice } from "./useEscapeTwice.ts";
import { type TimerRequest, useFocusSession } from "./useFocusSession.ts";
import { useTypingSounds } from "./useTypingSounds.ts";
import { useWordFigures } from "./useWordFigures.ts";
import { useZenKeys, type ZoomStep } from "./useZenKeys.ts";
import { type SettingsChange, useZenSettings } from "./useZenSettings.ts";
import { ZenBar, type ZenCommands } from "./ZenBar.tsx";
import { ZenHint } from "./ZenHint.tsx";
import { focusLevels, nextInCycle, stepZenTextSize, type ZenSettings, zenThemes } from "./zenSettings.ts";
import { animatePageIn } from "./zenVeil.ts";
import "./zen.css";

const ZenMap = lazyPart(() => import("../map/ZenMap.tsx").then((file) => file.ZenMap), {
  takesTyping: true,
});

/** So often people are told where everything is. */
const zenHintShows = 3;
const hintTime = 6000;

export interface ZenModeProps {
  /** The page being written. */
  pageId: string;
  /** Full screen came with Zen and goes with it. */
  ownsFullscreen: boolean;
  timer: TimerRequest;
  /** Takes what the zoom keys do while Zen is shown. */
  zoomRef: RefObject<((step: ZoomStep) => void) | null>;
  onLeave(): void;
  onNavigate(pageId: string): void;
}

/** Writing with nothing around the words. It lives for one visit, whatever pages that leads to. */
export function ZenMode({
  pageId,
  ownsFullscreen,
  timer: request,
  zoomRef,
  onLeave,
  onNavigate,
}: ZenModeProps) {
  const [settings, change] = useZenSettings();
  const [isMapOpen, setMapOpen] = useState(false);
  const [enteredAt] = useState(Date.now);
  const [goal, setGoal] = useState(0);
  const isFirst = useFirstHint(settings, change);
  const isEscapeArmed = useEscapeTwice(onLeave, ownsFullscreen);
  const { session, timer, now } = useFocusSession(pageId, request);
  const figures = useWordFigures(pageId);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another page has other blocks
  useEffect(() => followWriting(settings.focus), [settings.focus, pageId]);
  useTypingSounds(settings.typing);
  usePageIn(pageId);

  const commands: ZenCommands = {
    leave: onLeave,
    nextFocus: () => change(({ focus }) => ({ focus: nextInCycle(focusLevels, focus) })),
    nextTheme: () => change(({ theme }) => ({ theme: nextInCycle(zenThemes, theme) })),
    openMap: () => setMapOpen(true),
    toggleTyping: () => change(({ typing }) => ({ typing: !typing })),
    stepText: (step) =>
      switchLayout(() => flushSync(() => change(({ zoom }) => ({ zoom: stepZenTextSize(zoom, step) })))),
    pressTimer: () => session.press(),
  };
  useZenKeys(commands, zoomRef, isMapOpen);

  return (
    <>
      <ZenBar
        settings={settings}
        commands={commands}
        timer={timer}
        enteredAt={enteredAt}
        now={now}
        figures={figures}
        goal={goal}
        onGoal={setGoal}
      />
      {goal > 0 && <GoalLine added={figures.added} goal={goal} />}
      {isRunning(timer) && (
        <div
          className="zen-time-line"
          data-phase={timer.phase}
          style={{ scale: `${shareLeft(timer, now)} 1` }}
        />
      )}
      <ZenHint isEscapeArmed={isEscapeArmed} session={session} timer={timer} now={now} isFirst={isFirst} />
      {isMapOpen && (
        <OpenMap
          pageId={pageId}
          onClose={() => setMapOpen(false)}
          onOpen={(id) => {
            setMapOpen(false);
            onNavigate(id);
          }}
        />
      )}
    </>
  );
}

function GoalLine({ added, goal }: { added: number; goal: number }) {
  return (
    <div
      role="progressbar"
      aria-label="Writing goal"
      aria-valuenow={added}
      aria-valuemax={goal}
      className="zen-goal-line"
      data-reached={added >= goal || undefined}
    >
      <div style={{ scale: `${Math.min(1, added / goal)} 1` }} />
    </div>
  );
}

function OpenMap(props: { pageId: string; onOpen(pageId: string): void; onClose(): void }) {
  return <ZenMap {...props} workspace={useSettledWorkspace()} />;
}

/** Lets the next page rise into its place; the veil shows the first. */
function usePageIn(pageId: string): void {
  const shownId = useRef(pageId);
  useLayoutEffect(() => {
    if (shownId.current !== pageId) animatePageIn();
    shownId.current = pageId;
  }, [pageId]);
}

/** Shows the first hint for a moment, to people who have seen it only a few times. */
function useFirstHint({ hints }: ZenSettings, change: SettingsChange): boolean {
  const [isShown, setShown] = useState(hints < zenHintShows);
  const count = useEffectEvent(() => change((current) => ({ hints: current.hints + 1 })));
  useEffect(() => {
    if (!isShown) return;
    count();
    const timer = setTimeout(() => setShown(false), hintTime);
    return () => clearTimeout(timer);
  }, [isShown]);
  return isShown;
}
