/** Where a shortcut counts; absent means anywhere in the interface. */
export type ShortcutScope = "text" | "table" | "code" | "zen";

/** One row of the shortcut list. A combination reads like "Mod+Shift+Z"; "Mod" is Ctrl or Cmd. */
export interface ShortcutDef {
  /**
   * Must be unique, because rowsById keeps only the last of two rows with the same id, while the
   * table would still list both. Overrides are keyed by it as well, as in { search: "Mod+Shift+K"
   * }, so after a renaming an override under the old id no longer belongs to this row.
   */
  id: string;
  /**
   * Rows of one group stand side by side in the table, so a new row belongs next to its kin. It
   * has no say in clashes, which go by scope: "Writing" holds rows of the scope "text" and also
   * "leaveCode", whose scope is "code".
   */
  group: string;
  /**
   * Can be reworded freely, since lookups and overrides go by id. Some labels are only clear under
   * their group, such as "Delete" under "With blocks selected" or "Leave" under "Zen".
   */
  label: string;
  /** The default combination; empty when the row has none. */
  keys: string;
  /**
   * Further defaults that work beside keys. An override replaces them together with keys, while a
   * shortcut that loses one default to another keeps the rest: when "search" takes "Mod+Shift+Z",
   * "redo" is left with "Mod+Y". The exemption for shared defaults in findShortcutClashes looks at
   * keys alone and does not cover combinations listed here.
   */
  also?: string[];
  /**
   * Lets rows use the same keys in different places: "Mod+Enter" ticks a to-do in "text", leaves a
   * block in "code" and adds a row in "table". A row without a scope competes with all of these,
   * so leaving it out makes a combination harder to share. The same goes for "zen", which
   * scopesClash counts as overlapping with every other scope.
   */
  scope?: ShortcutScope;
  /** Cannot be changed: the editors handle these keys themselves. */
  fixed?: boolean;
  /**
   * Set by "newWindow" alone. It is separate from isKeptByBrowser, which judges the combination
   * and not the row: "newTab" and "closeTab" also have defaults that browsers keep, yet go without
   * this mark, because in a browser they work again once they are given other keys.
   */
  desktopOnly?: boolean;
  /** Shown in place of keys. */
  text?: string;
}

/** Every shortcut of the interface, in the order in which people see them. */
export const shortcutTable: readonly ShortcutDef[] = [
  { id: "search", group: "General", label: "Search and commands", keys: "Mod+K" },
  { id: "find", group: "General", label: "Find in this page", keys: "Mod+F" },
  { id: "newPage", group: "General", label: "New page", keys: "Mod+N" },
  { id: "newFromTemplate", group: "General", label: "New page from a template", keys: "Mod+Alt+N" },
  { id: "dailyNote", group: "General", label: "Today's note", keys: "Mod+Shift+D" },
  { id: "save", group: "General", label: "Save now", keys: "Mod+S" },
  { id: "undo", group: "General", label: "Undo", keys: "Mod+Z" },
  { id: "redo", group: "General", label: "Redo", keys: "Mod+Shift+Z", also: ["Mod+Y"] },
  { id: "comments", group: "General", label: "Open comments", keys: "Mod+Shift+M" },
  { id: "shortcuts", group: "General", label: "Shortcut list", keys: "Mod+/" },
  { id: "back", group: "Moving around", label: "Back", keys: "Alt+ArrowLeft", also: ["Mod+["] },
  { id: "forward", group: "Moving around", label: "Forward", keys: "Alt+ArrowRight", also: ["Mod+]"] },
  { id: "parentPage", group: "Moving around", label: "Up to the parent page", keys: "Mod+Shift+U" },
  { id: "newTab", group: "Moving around", label: "New tab", keys: "Mod+T" },
  { id: "closeTab", group: "Moving around", label: "Close tab", keys: "Mod+W" },
  { id: "newWindow", group: "Moving around", label: "New window", keys: "Mod+Shift+N", desktopOnly: true },
  { id: "sidebar", group: "Moving around", label: "Toggle the sidebar", keys: "Mod+\\" },
  { id: "theme", group: "Moving around", label: "Light or dark", keys: "Mod+Shift+L" },
  { id: "zoomIn", group: "Moving around", label: "Interface larger", keys: "Mod+=" },
  { id: "zoomOut", group: "Moving around", label: "Interface smaller", keys: "Mod+-" },
  { id: "zoomReset", group: "Moving around", label: "Interface at 100%", keys: "Mod+0" },
  { id: "blockSlash", group: "Writing", label: "Block menu", keys: "/", scope: "text", fixed: true },
  { id: "mention", group: "Writing", label: "@ menu", keys: "@", scope: "text", fixed: true },
  { id: "bold", group: "Writing", label: "Bold", keys: "Mod+B", scope: "text" },
  { id: "italic", group: "Writing", label: "Italic", keys: "Mod+I", scope: "text" },
  { id: "underline", group: "Writing", label: "Underline", keys: "Mod+U", scope: "text" },
  { id: "strike", group: "Writing", label: "Strikethrough", keys: "Mod+Shift+X", scope: "text" },
  { id: "highlight", group: "Writing", label: "Highlight", keys: "Mod+Shift+H", scope: "text" },
  { id: "code", group: "Writing", label: "Inline code", keys: "Mod+E", scope: "text" },
  { id: "clearFormat", group: "Writing", label: "Clear formatting", keys: "Mod+Alt+\\", scope: "text" },
  {
    id: "lineBreak",
    group: "Writing",
    label: "Line inside a block",
    keys: "Shift+Enter",
    scope: "text",
    fixed: true,
  },
  {
    id: "indent",
    group: "Writing",
    label: "Indent / outdent",
    keys: "Tab",
    also: ["Shift+Tab"],
    scope: "text",
    fixed: true,
  },
  { id: "openMention", group: "Writing", label: "Open a mention or link", keys: "Alt+Enter", scope: "text" },
  { id: "ruvelAi", group: "Writing", label: "Ask Ruvel AI", keys: "Mod+J", scope: "text" },
  { id: "tickTodo", group: "Writing", label: "Tick a to-do", keys: "Mod+Enter", scope: "text" },
  {
    id: "leaveCode",
    group: "Writing",
    label: "Leave a code block",
    keys: "Mod+Enter",
    also: ["Escape"],
    scope: "code",
    fixed: true,
  },
  { id: "blockMenu", group: "Writing", label: "Block actions", keys: "Mod+/", scope: "text" },
  {
    id: "toggleAll",
    group: "Writing",
    label: "Open or close every toggle",
    keys: "Mod+Alt+T",
    scope: "text",
  },
  { id: "moveBlockUp", group: "Writing", label: "Move block up", keys: "Mod+Shift+ArrowUp", scope: "text" },
  {
    id: "moveBlockDown",
    group: "Writing",
    label: "Move block down",
    keys: "Mod+Shift+ArrowDown",
    scope: "text",
  },
  { id: "turnText", group: "Writing", label: "Turn into text", keys: "Mod+Shift+0", scope: "text" },
  { id: "turnH1", group: "Writing", label: "Turn into heading 1", keys: "Mod+Shift+1", scope: "text" },
  { id: "turnH2", group: "Writing", label: "Turn into heading 2", keys: "Mod+Shift+2", scope: "text" },
  { id: "turnH3", group: "Writing", label: "Turn into heading 3", keys: "Mod+Shift+3", scope: "text" },
  { id: "turnTodo", group: "Writing", label: "Turn into to-do", keys: "Mod+Shift+4", scope: "text" },
  { id: "turnBullet", group: "Writing", label: "Turn into bullet", keys: "Mod+Shift+5", scope: "text" },
  { id: "turnNumber", group: "Writing", label: "Turn into number", keys: "Mod+Shift+6", scope: "text" },
  { id: "turnToggle", group: "Writing", label: "Turn into toggle", keys: "Mod+Shift+7", scope: "text" },
  { id: "turnCode", group: "Writing", label: "Turn into code", keys: "Mod+Shift+8", scope: "text" },
  { id: "turnPage", group: "Writing", label: "Turn into page", keys: "Mod+Shift+9", scope: "text" },
  { id: "duplicate", group: "With blocks selected", label: "Duplicate", keys: "Mod+D", scope: "text" },
  {
    id: "clipboard",
    group: "With blocks selected",
    label: "Copy / cut / paste",
    keys: "Mod+C",
    also: ["Mod+X", "Mod+V"],
    scope: "text",
    fixed: true,
  },
  {
    id: "selectAll",
    group: "With blocks selected",
    label: "Select all blocks",
    keys: "Mod+A",
    scope: "text",
    fixed: true,
  },
  {
    id: "moveSelection",
    group: "With blocks selected",
    label: "Move the selection",
    keys: "ArrowUp",
    also: ["ArrowDown"],
    scope: "text",
    fixed: true,
  },
  {
    id: "deleteSelection",
    group: "With blocks selected",
    label: "Delete",
    keys: "Backspace",
    also: ["Delete"],
    scope: "text",
    fixed: true,
  },
  {
    id: "cellBelow",
    group: "Database tables",
    label: "Cell below",
    keys: "Enter",
    scope: "table",
    fixed: true,
  },
  {
    id: "nextCell",
    group: "Database tables",
    label: "Next / previous cell",
    keys: "Tab",
    also: ["Shift+Tab"],
    scope: "table",
    fixed: true,
  },
  {
    id: "rowUpDown",
    group: "Database tables",
    label: "Up / down a row",
    keys: "ArrowUp",
    also: ["ArrowDown"],
    scope: "table",
    fixed: true,
  },
  { id: "newRow", group: "Database tables", label: "New row below", keys: "Mod+Enter", scope: "table" },
  { id: "openRow", group: "Database tables", label: "Open the row", keys: "Alt+Enter", scope: "table" },
  { id: "renameRow", group: "Database tables", label: "Rename a focused title", keys: "F2", scope: "table" },
  {
    id: "deleteRow",
    group: "Database tables",
    label: "Delete the row",
    keys: "Mod+Shift+Backspace",
    scope: "table",
  },
  { id: "zen", group: "Zen", label: "Enter or leave", keys: "Mod+Shift+Enter" },
  { id: "zenMap", group: "Zen", label: "Map of your pages", keys: "Mod+M", scope: "zen" },
  { id: "zenFocus", group: "Zen", label: "Focus level", keys: "Mod+Shift+F", scope: "zen" },
  { id: "zenTheme", group: "Zen", label: "Theme", keys: "Mod+Shift+T", scope: "zen" },
  {
    id: "zenSize",
    group: "Zen",
    label: "Text size",
    keys: "",
    scope: "zen",
    fixed: true,
    text: "Interface size keys",
  },
  { id: "zenLeave", group: "Zen", label: "Leave", keys: "", scope: "zen", fixed: true, text: "Esc twice" },
];

/**
 * Built once, when the module loads, from the finished table. It holds the same row objects as the
 * table and not copies, so a change to a row found here would show everywhere the table is read.
 */
const rowsById = new Map(shortcutTable.map((row) => [row.id, row]));

/**
 * Knows the rows of shortcutTable only; rows handed to findShortcutClashes as extra are not found
 * here. Callers have to deal with undefined: shortcutHint turns it into an empty hint, and
 * findShortcutClashes into an empty list.
 */
export function findShortcut(id: string): ShortcutDef | undefined {
  // The row carries the defaults, whatever the person has changed. For the keys that count now,
  // pass it to shortcutBindings, or to workingBindings to leave out those a browser keeps. Ids
  // must match exactly, including capitals.
  return rowsById.get(id);
}
