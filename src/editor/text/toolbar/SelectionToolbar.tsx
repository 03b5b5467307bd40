import { Baseline, Copy, MessageSquare, Sparkles } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import type { ColorName } from "../../../model/colors.ts";
import { slots } from "../../../seams/slots.ts";
import { holdFocus } from "../../../ui/focus.ts";
import { IconButton } from "../../../ui/IconButton.tsx";
import { screenLength } from "../../../ui/screenLength.ts";
import { ColorGrids } from "../../shell/ColorGrids.tsx";
import { type FormatCommand, formattingActions, formattingShortcutIds } from "./formattingActions.ts";
import "./selectionToolbar.css";

interface SelectionToolbarProps {
  /** The box of the selected text on the screen. */
  rect: DOMRect;
  run(command: FormatCommand | "ai" | "comment"): void;
  onColor(kind: "text" | "bg", color: ColorName | undefined): void;
  /** The colours that the selected text has. */
  colors: { text?: ColorName; bg?: ColorName };
  /** The text cannot be changed. */
  isOnlyRead: boolean;
  /** Leads back to the text from a toolbar that was reached with keys. */
  onLeave(): void;
}

/** What can be done with selected text, right above it. */
export function SelectionToolbar({ rect, run, onColor, colors, isOnlyRead, onLeave }: SelectionToolbarProps) {
  const [showsColors, setShowsColors] = useState(false);
  const toolbar = useRef<HTMLDivElement>(null);
  useEffect(() => (toolbar.current ? holdFocus(toolbar.current) : undefined), []);
  const isRtl = document.documentElement.dir === "rtl";
  // It begins where the selection does, on the side where lines begin.
  const edge = isRtl ? window.innerWidth - rect.right : rect.left;
  const inset = `max(8px, min(${screenLength(edge)}, ${screenLength(window.innerWidth)} - 440px))`;
  const top =
    rect.top > 72 ? `calc(${screenLength(rect.top)} - 44px)` : `calc(${screenLength(rect.bottom)} + 8px)`;
  return createPortal(
    <div
      ref={toolbar}
      role="toolbar"
      aria-label="Text style"
      className="selection-toolbar"
      style={{ insetInlineStart: inset, top }}
      // The text keeps the focus and its selection.
      onMouseDown={(event) => event.preventDefault()}
      onKeyDown={(event) => {
        if (event.key !== "Escape") return;
        event.preventDefault();
        onLeave();
      }}
    >
      {isOnlyRead && (
        // As the keys do it, with all that a copied text brings along.
        <IconButton icon={Copy} label="Copy" onClick={() => document.execCommand("copy")} />
      )}
      {!isOnlyRead && slots.writingHelp.value && (
        <IconButton
          icon={Sparkles}
          label="Edit with AI"
          shortcut={formattingShortcutIds.ai}
          onClick={() => run("ai")}
        />
      )}
      {!isOnlyRead &&
        formattingActions.map(({ command, label, icon }) => (
          <IconButton
            key={command}
            icon={icon}
            label={label}
            shortcut={formattingShortcutIds[command]}
            onClick={() => run(command)}
          />
        ))}
      {!isOnlyRead && (
        <IconButton
          icon={Baseline}
          label="Color"
          aria-expanded={showsColors}
          onClick={() => setShowsColors(!showsColors)}
        />
      )}
      <IconButton icon={MessageSquare} label="Comments" onClick={() => run("comment")} />
      {showsColors && (
        <div className="selection-colors" role="menu" aria-label="Color">
          <ColorGrids
            grids={[
              {
                label: "Text color",
                field: "textColor",
                current: colors.text,
                choose: (color) => onColor("text", color),
              },
              {
                label: "Background color",
                field: "backgroundColor",
                current: colors.bg,
                choose: (color) => onColor("bg", color),
              },
            ]}
          />
        </div>
      )}
    </div>,
    document.body,
  );
}
