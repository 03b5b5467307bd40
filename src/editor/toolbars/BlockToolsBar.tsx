/*
 * Draws the block tools through a portal into the body, at the height of the keyboard's edge, with
 * at most one panel open above the row. A tool either toggles its panel or hands a command to
 * `run`, and the caller carries it out. The bar itself remembers only which panel is open and
 * whether the keyboard has been up. It sends "dismiss" on its own when the keyboard goes down
 * again, or when it is drawn after its text has left the document.
 */
import {
  ArrowDown,
  ArrowUp,
  AtSign,
  IndentDecrease,
  IndentIncrease,
  KeyboardOff,
  MessageSquare,
  Mic,
  Palette,
  Plus,
  Repeat2,
  Sparkles,
  Trash2,
  Undo2,
} from "lucide-react";
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { slots } from "../../seams/slots.ts";
import type { IconComponent } from "../../ui/Button.tsx";
import { useKeyboardEdge } from "../../ui/useKeyboardEdge.ts";
import type { ColorGrid, KindButton } from "../blockList.ts";
import { ColorGrids } from "../shell/ColorGrids.tsx";
import { formattingActions } from "../text/toolbar/formattingActions.ts";
import type { BlockCommand } from "./blockCommands.ts";
import "./blockToolsBar.css";
import { useWritingInSight } from "./useWritingInSight.ts";

interface BlockToolsBarProps {
  /** The text they work on. */
  element: HTMLElement;
  /**
   * Takes the commands of the buttons, and also the "dismiss" that the bar sends without a press.
   */
  run(command: BlockCommand): void;
  /** The block holds text that can be formatted. */
  text: boolean;
  canOutdent: boolean;
  /**
   * A function, like `colors`, so that the buttons are worked out only while their panel is open.
   */
  turnInto(): readonly KindButton[];
  colors(): readonly ColorGrid[];
}

/**
 * The name serves as a class of the panel's element too, so the stylesheet may depend on it.
 */
type Panel = "format" | "voice" | "turn" | "color";

interface Tool {
  label: string;
  icon?: IconComponent;
  /** Shown in place of an icon. */
  sign?: string;
  /**
   * A tool here has either a command or a panel. One with a command also closes whatever panel is
   * open.
   */
  command?: BlockCommand;
  panel?: Panel;
  /**
   * The button stays in its place but is disabled, so the others do not shift from block to block.
   */
  isOff?: boolean;
  /** An arrow along the line turns with it. */
  isAlong?: boolean;
}

const voiceCommands: readonly { label: string; command: BlockCommand }[] = [
  { label: "Dictate", command: "dictate" },
  { label: "Dictate polished", command: "dictatePolished" },
  { label: "Record meeting", command: "meeting" },
];

/**
 * Built anew at each render, since what the slots hold and what the block allows can differ. Tools
 * whose slot is empty are left out; those that do not suit the block stay and are turned off.
 */
function toolsFor({ text, canOutdent }: BlockToolsBarProps): Tool[] {
  return [
    ...(slots.writingHelp.value ? [{ label: "Ruvel AI", icon: Sparkles, command: "ai" } as const] : []),
    { label: "Add block", icon: Plus, command: "add" },
    { label: "Text style", sign: "Aa", panel: "format", isOff: !text },
    ...(slots.voice.value ? [{ label: "Dictate", icon: Mic, panel: "voice", isOff: !text } as const] : []),
    { label: "Turn into", icon: Repeat2, panel: "turn" },
    { label: "Undo", icon: Undo2, command: "undo" },
    { label: "Comments", icon: MessageSquare, command: "comment" },
    { label: "Mention", icon: AtSign, command: "mention", isOff: !text },
    { label: "Delete", icon: Trash2, command: "delete" },
    { label: "Color", icon: Palette, panel: "color" },
    { label: "Indent", icon: IndentIncrease, command: "indent", isAlong: true },
    { label: "Outdent", icon: IndentDecrease, command: "outdent", isOff: !canOutdent, isAlong: true },
    { label: "Move block up", icon: ArrowUp, command: "up" },
    { label: "Move block down", icon: ArrowDown, command: "down" },
  ];
}

/** What fingers have in place of keys and hover: the tools for a block, right above the keyboard. */
export function BlockToolsBar(props: BlockToolsBarProps) {
  const { element, run, turnInto, colors } = props;
  const [open, setOpen] = useState<Panel | null>(null);
  const keyboard = useKeyboardEdge();
  const tools = useRef<HTMLDivElement>(null);
  useWritingInSight(tools, keyboard);
  // Tells "not up yet" from "put away again". Without it the first run of the effect, with the
  // keyboard still down, would dismiss the bar at once.
  const wasLifted = useRef(false);
  // As an effect event it calls the latest `run` without being a dependency, so a new `run` from
  // the parent does not set off the keyboard effect.
  const stopWriting = useEffectEvent(() => run("dismiss"));
  // Phones can put the keyboard away and leave the focus in the text: who does that goes on reading.
  useEffect(() => {
    // Heights up to 1 count as no keyboard. Going 0, 200, 0 does nothing at first, then notes the
    // lift, then dismisses.
    if (keyboard > 1) wasLifted.current = true;
    else if (wasLifted.current) stopWriting();
  }, [keyboard]);
  // A text that gives way to another kind of block tells of no blur.
  useEffect(() => {
    // There is no dependency list on purpose: the check runs after each render, so a removed text
    // is noticed at the next one.
    if (!element.isConnected) stopWriting();
  });
  // The record makes the compiler ask for a panel for each name. The entries are functions, so
  // only the open one is built.
  const panels: Record<Panel, () => ReactNode> = {
    format: () =>
      formattingActions.map(({ command, label, icon: Icon }) => (
        <button key={command} type="button" aria-label={label} title={label} onClick={() => run(command)}>
          <Icon size={19} />
        </button>
      )),
    voice: () =>
      voiceCommands.map(({ label, command }) => (
        <button key={command} type="button" className="worded" onClick={() => run(command)}>
          {label}
        </button>
      )),
    turn: () =>
      turnInto().map(({ type, label, icon: Icon, run: turn }) => (
        <button
          key={type}
          type="button"
          className="worded"
          onClick={() => {
            // The buttons were made for the kind the block has now, so the panel closes before the
            // block turns into another.
            setOpen(null);
            turn();
          }}
        >
          <Icon size={17} />
          {label}
        </button>
      )),
    color: () => <ColorGrids grids={colors()} />,
  };

  return createPortal(
    <div
      ref={tools}
      className={keyboard > 1 ? "block-tools lifted" : "block-tools"}
      style={{ bottom: keyboard }}
      role="presentation"
      // The text keeps the focus, and with it the keyboard stays.
      onMouseDown={(event) => event.preventDefault()}
    >
      {open && <div className={`block-tools-panel ${open}`}>{panels[open]()}</div>}
      <div className="block-tools-bar" role="toolbar" aria-label="Block tools">
        <div className="block-tools-row">
          {toolsFor(props).map(({ label, icon: Icon, sign, command, panel, isOff, isAlong }) => (
            <button
              key={label}
              type="button"
              aria-label={label}
              title={label}
              aria-expanded={panel && open === panel}
              disabled={isOff}
              onClick={() => {
                // With "turn" open, pressing Turn into gives null, Color gives "color", and Undo,
                // which has no panel, gives null and then runs its command.
                setOpen(panel && open !== panel ? panel : null);
                if (command) run(command);
              }}
            >
              {Icon ? <Icon size={20} className={isAlong ? "points-along" : undefined} /> : sign}
            </button>
          ))}
        </div>
        <button type="button" aria-label="Hide keyboard" title="Hide keyboard" onClick={() => run("dismiss")}>
          <KeyboardOff size={20} />
        </button>
      </div>
    </div>,
    document.body,
  );
}
