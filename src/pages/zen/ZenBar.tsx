import { Minus, Network, Plus, Timer, Volume2, VolumeX, X } from "lucide-react";
import { type ReactNode, useRef } from "react";
import type { IconComponent } from "../../ui/Button.tsx";
import { shortcutHint } from "../../ui/shortcuts/shortcutText.ts";
import { type FocusTimer, minutesSince, timeLeft } from "./focusTimer.ts";
import { useBarOpening } from "./useBarOpening.ts";
import type { WordFigures } from "./writtenWords.ts";
import {
  type FocusLevel,
  largestText,
  smallestText,
  type ZenSettings,
  type ZenTheme,
} from "./zenSettings.ts";

const focusLevels: Record<FocusLevel, { text: string }> = {
  paragraph: { text: "Focus: Paragraph" },
  section: { text: "Focus: Section" },
  off: { text: "Focus: Off" },
};
const themes: Record<ZenTheme, { text: string }> = {
  paper: { text: "Theme: Paper" },
  night: { text: "Theme: Night" },
  dusk: { text: "Theme: Dusk" },
  norvi: { text: "Theme: Norvi" },
};

/** What the controls of Zen do; the keys do the same. */
export interface ZenCommands {
  leave(): void;
  nextFocus(): void;
  nextTheme(): void;
  openMap(): void;
  toggleTyping(): void;
  stepText(step: -1 | 0 | 1): void;
  pressTimer(): void;
}

interface ZenBarProps {
  settings: ZenSettings;
  commands: ZenCommands;
  timer: FocusTimer;
  enteredAt: number;
  now: number;
  figures: WordFigures;
  goal: number;
  onGoal(goal: number): void;
}

interface BarButtonProps {
  /** Says what it does, when its words do not. */
  hint?: string;
  shortcut?: string;
  icon?: IconComponent;
  /** Its name, when it has no words. */
  label?: string;
  isPressed?: boolean;
  disabled?: boolean;
  onPress(): void;
  children?: ReactNode;
}

function BarButton({
  hint,
  shortcut,
  icon: Icon,
  label,
  isPressed,
  disabled,
  onPress,
  children,
}: BarButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      aria-pressed={isPressed}
      data-tip={hint}
      data-tip-keys={(shortcut && shortcutHint(shortcut)) || undefined}
      disabled={disabled}
      onClick={onPress}
    >
      {Icon && <Icon size={15} />}
      {children}
    </button>
  );
}

function clockText(timer: FocusTimer, enteredAt: number, now: number): string {
  if (timer.phase === "focus") return timeLeft(timer, now);
  if (timer.phase === "break") return `Break ${timeLeft(timer, now)}`;
  return `${minutesSince(enteredAt, now)} min`;
}

/** The controls of Zen. They wait above the upper edge and leave the caret where it is. */
export function ZenBar(props: ZenBarProps) {
  const { settings, commands, timer, figures } = props;
  const { zoom } = settings;
  const barRef = useRef<HTMLDivElement>(null);
  const isOpen = useBarOpening(barRef);
  const { words, added } = figures;
  return (
    <div
      ref={barRef}
      role="toolbar"
      aria-label="Zen"
      className="zen-bar"
      data-open={isOpen || undefined}
      onMouseDown={(event) => {
        if (!(event.target instanceof HTMLInputElement)) event.preventDefault();
      }}
    >
      <BarButton icon={X} hint="Leave Zen: Esc twice" shortcut="zen" onPress={commands.leave}>
        Leave
      </BarButton>
      <BarButton hint="Focus" shortcut="zenFocus" onPress={commands.nextFocus}>
        {focusLevels[settings.focus].text}
      </BarButton>
      <BarButton hint="Theme" shortcut="zenTheme" onPress={commands.nextTheme}>
        {themes[settings.theme].text}
      </BarButton>
      <BarButton icon={Network} hint="Map of your pages" shortcut="zenMap" onPress={commands.openMap}>
        Map
      </BarButton>
      <BarButton
        icon={settings.typing ? Volume2 : VolumeX}
        hint="Soft keyboard clicks as you type"
        isPressed={settings.typing}
        onPress={commands.toggleTyping}
      >
        Typing sound
      </BarButton>
      <fieldset className="zen-text-size" aria-label="Text size">
        <BarButton
          icon={Minus}
          label="Smaller text"
          hint="Smaller text"
          shortcut="zoomOut"
          disabled={zoom === smallestText}
          onPress={() => commands.stepText(-1)}
        />
        <BarButton hint="Reset text size" shortcut="zoomReset" onPress={() => commands.stepText(0)}>
          {`${Math.round(zoom * 100)}%`}
        </BarButton>
        <BarButton
          icon={Plus}
          label="Larger text"
          hint="Larger text"
          shortcut="zoomIn"
          disabled={zoom === largestText}
          onPress={() => commands.stepText(1)}
        />
      </fieldset>
      <BarButton
        icon={Timer}
        hint="Focus timer: a stretch of focus, then a short break"
        onPress={commands.pressTimer}
      >
        {timer.phase === "focus" ? `${timer.minutes} min` : "Timer"}
      </BarButton>
      <span className="zen-figure">{clockText(timer, props.enteredAt, props.now)}</span>
      <span className="zen-figure">{added > 0 ? `${words} words · +${added}` : `${words} words`}</span>
      <GoalField goal={props.goal} onGoal={props.onGoal} />
    </div>
  );
}

function GoalField({ goal, onGoal }: Pick<ZenBarProps, "goal" | "onGoal">) {
  return (
    <label className="zen-goal">
      <span>Goal</span>
      <input
        type="number"
        min={0}
        step={50}
        placeholder="—"
        value={goal || ""}
        onChange={({ target }) => onGoal(Math.max(0, target.valueAsNumber || 0))}
      />
    </label>
  );
}
