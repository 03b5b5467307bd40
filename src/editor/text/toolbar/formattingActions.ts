/*
 * Holds the commands that can be given to a text, the buttons that offer them and the ids of their
 * shortcuts. Toolbars draw the buttons from the list and look up each shortcut by its command;
 * link and inline equation have no entry there, which gives undefined.
 */
import {
  Bold,
  Code,
  Highlighter,
  Italic,
  Link,
  Radical,
  RemoveFormatting,
  Strikethrough,
  Underline,
} from "lucide-react";
import type { IconComponent } from "../../../ui/Button.tsx";

/**
 * `formatBlock` cuts off "format:" and takes the rest as the id of a mark, "format:bold" as
 * "bold". Link and clear are handled apart, so a new command must either end in a mark's id or get
 * a case there.
 */
export type FormatCommand =
  | "format:bold"
  | "format:italic"
  | "format:underline"
  | "format:strike"
  | "format:highlight"
  | "format:code"
  | "format:equation"
  | "format:link"
  | "format:clear";

/** What the toolbars offer for a text, in their order. */
export const formattingActions: readonly { command: FormatCommand; label: string; icon: IconComponent }[] = [
  { command: "format:bold", label: "Bold", icon: Bold },
  { command: "format:italic", label: "Italic", icon: Italic },
  { command: "format:underline", label: "Underline", icon: Underline },
  { command: "format:strike", label: "Strikethrough", icon: Strikethrough },
  { command: "format:highlight", label: "Highlight", icon: Highlighter },
  { command: "format:code", label: "Inline code", icon: Code },
  { command: "format:equation", label: "Inline equation", icon: Radical },
  { command: "format:link", label: "Link", icon: Link },
  { command: "format:clear", label: "Clear formatting", icon: RemoveFormatting },
];

/** The shortcut that does the same as a command of the toolbars. */
export const formattingShortcutIds: Record<string, string | undefined> = {
  "format:bold": "bold",
  "format:italic": "italic",
  "format:underline": "underline",
  "format:strike": "strike",
  "format:highlight": "highlight",
  "format:code": "code",
  "format:clear": "clearFormat",
  ai: "ruvelAi",
};
