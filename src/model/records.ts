/**
 * The records that hold a workspace. All of them are plain, serialisable data and never changed in
 * place: an update builds new objects along the path to what changed and shares the rest.
 * Times are whole milliseconds since 1970. An optional field is left out, not set to null.
 */

import type { ColorName } from "./colors.ts";

/** Text with marks, links and mention chips written in it. */
export type InlineText = string;
/** A date, optionally with a time, an end and a reminder, as text. */
export type DateValue = string;
/** A picture or file: a stored reference, built-in cover art, a data URL or a web address. */
export type MediaRef = string;
export type Time = number;

export interface Workspace {
  /** Form of the stored record; absent counts as 1. */
  version?: number;
  name: string;
  /** Every live page. */
  pages: Record<string, Page>;
  /** Top-level pages in the order of the sidebar. */
  rootPageIds: string[];
  /** Newest first. */
  trash: TrashEntry[];
  /** Ids of pages and of rows shown as pages, in the person's order. */
  favorites: string[];
  /** Most recent first. */
  recents: string[];
  settings: WorkspaceSettings;
}

export type ThemeChoice = "system" | "light" | "dark";
export type PageFont = "default" | "serif" | "mono";

export interface WorkspaceSettings {
  theme?: ThemeChoice;
  sidebarWidth?: number;
  showSaveStatus?: boolean;
  pageFont?: PageFont;
  /** Template page that new daily notes start from; absent for blank. */
  dailyTemplate?: string;
  /** Page under which daily notes are made. */
  dailyNotesPageId?: string;
  uiScale?: number;
}

export interface TrashEntry {
  /** The page as it was; entries are told apart by its id. */
  page: Page;
  descendants: Page[];
  /** Its place among the top-level pages when it was trashed. */
  rootIndex: number;
  trashedAt: Time;
}

/** The look that a page and the page of a database row share. */
export interface PageLook {
  icon?: string;
  cover?: MediaRef;
  /** Focal point in percent of width and height; centred when absent. */
  coverPosition?: { x: number; y: number };
  smallText?: boolean;
  fullWidth?: boolean;
  /** False hides the outline rail. */
  outline?: boolean;
  /** Needs the notes password, as do its sub-pages. */
  passwordLocked?: boolean;
}

export interface Page extends PageLook {
  id: string;
  /** Null for top-level pages and templates. */
  parentId: string | null;
  /** May be empty; shown as "Untitled". */
  title: string;
  icon: string;
  /** Pixels, 40 to 240; 116 when absent. */
  iconSize?: number;
  /** The icon's centre as a fraction of the text width. */
  iconX?: number;
  blocks: Block[];
  createdAt: Time;
  updatedAt: Time;
  sortOrder?: number;
  template?: boolean;
  templateUsedAt?: Time;
  /** "YYYY-MM-DD": this page is the daily note of that day. */
  dailyDate?: string;
  comments?: PageComment[];
  /** Read-only until unlocked. */
  locked?: boolean;
}

export interface PageComment {
  id: string;
  authorId: string;
  authorName: string;
  text: string;
  createdAt: Time;
  resolved?: boolean;
}

interface BlockBase {
  id: string;
  textColor?: ColorName;
  backgroundColor?: ColorName;
  /** Nested blocks; only nesting kinds show them as an editor of their own. */
  children?: Block[];
}

export interface ParagraphBlock extends BlockBase {
  type: "paragraph" | "heading1" | "heading2" | "heading3" | "quote";
  content: InlineText;
}
export interface ListItemBlock extends BlockBase {
  type: "bulleted" | "numbered";
  content: InlineText;
}
export interface TodoBlock extends BlockBase {
  type: "todo";
  content: InlineText;
  checked: boolean;
}
export interface ToggleBlock extends BlockBase {
  type: "toggle";
  content: InlineText;
  open: boolean;
}
export interface CalloutBlock extends BlockBase {
  type: "callout";
  content: InlineText;
  calloutIcon?: string;
}
export interface CodeBlock extends BlockBase {
  type: "code";
  /** Raw text, never read as inline marks. */
  content: string;
  language?: string;
  /** False leaves long lines as they are. */
  wrap?: boolean;
}
export interface PageLinkBlock extends BlockBase {
  type: "page";
  /** Empty until chosen. */
  pageId: string;
}
export interface ImageBlock extends BlockBase {
  type: "image";
  dataUrl: MediaRef;
  fileName: string;
  caption: string;
  alt: string;
  /** Percent of the column's width, 25 to 100 in steps of 5. */
  width: number;
  alignment: "left" | "center" | "right";
}
export interface EmbedBlock extends BlockBase {
  type: "embed";
  url: string;
  caption: string;
}
export interface FileBlock extends BlockBase {
  type: "file";
  fileId: string;
  ref?: MediaRef;
  name: string;
  size: number;
  accept: "any" | "pdf" | "video" | "audio";
  transcript?: string;
  /** A voice note kept inside the note. */
  dataUrl?: string;
  seconds?: number;
}
export interface EquationBlock extends BlockBase {
  type: "equation";
  /** TeX source. */
  expression: string;
}
export interface TableBlock extends BlockBase {
  type: "table";
  rows: string[][];
  headerRow?: boolean;
  headerColumn?: boolean;
}
export interface ButtonBlock extends BlockBase {
  type: "button";
  label: string;
  /** Blocks that the insert action adds. */
  template: Block[];
  /** Absent means one insert action. */
  actions?: ButtonAction[];
}
export interface ColumnsBlock extends BlockBase {
  type: "columns";
  columns: LayoutColumn[];
  gap?: "tight";
}
export interface LayoutColumn {
  id: string;
  blocks: Block[];
  /** Relative share of the row; 1 when absent. */
  width?: number;
}
export interface ViewBlock extends BlockBase {
  type: "view";
  databaseId: string;
  layout: ViewLayout;
}
export interface AddonBlock extends BlockBase {
  type: "addon";
  addon: string;
  kind: string;
  schemaVersion: number;
  /** Owned by the add-on. */
  data: unknown;
  /** Plain text for search, copies and export. */
  text?: string;
  /** Picture of the block's look, shown when the add-on is missing. */
  preview?: MediaRef;
  files?: Record<string, MediaRef>;
  height?: number;
}
export interface PlainBlock extends BlockBase {
  type: "divider" | "toc" | "breadcrumb";
}

/** Blocks whose content is one text. */
export type TextBlock = ParagraphBlock | ListItemBlock | TodoBlock | ToggleBlock | CalloutBlock | CodeBlock;

export type Block =
  | TextBlock
  | PageLinkBlock
  | ImageBlock
  | EmbedBlock
  | FileBlock
  | EquationBlock
  | TableBlock
  | ButtonBlock
  | ColumnsBlock
  | ViewBlock
  | DatabaseBlock
  | AddonBlock
  | PlainBlock;

export type BlockType = Block["type"];
export type TextBlockType = TextBlock["type"];

export type DatabaseLayout = "table" | "board" | "list" | "gallery" | "calendar" | "chart";

export interface SortRule {
  columnId: string;
  direction: "asc" | "desc";
}

export interface FilterRule {
  id: string;
  columnId: string;
  /** A key of the operator table of the property's value kind. */
  operator: string;
  value: string;
}

export interface ChartSettings {
  type?: "bar" | "line" | "donut" | "number";
  groupColumnId?: string;
  valueColumnId?: string;
  fn?: "count" | "sum" | "average" | "median" | "min" | "max";
  dateBucket?: "day" | "week" | "month" | "year";
}

/** The settings of one view, on the database itself (the view shown) and in its saved views. */
export interface ViewFields {
  view: DatabaseLayout;
  boardColumnId?: string;
  calendarColumnId?: string;
  groupColumnId?: string;
  colorColumnId?: string;
  sort?: SortRule;
  filters?: FilterRule[];
  /** When absent a property's own `hidden` flag counts. */
  hiddenColumnIds?: string[];
  chart?: ChartSettings;
  galleryCard?: "content" | "cover";
}

export interface ViewLayout extends ViewFields {
  id: string;
  name: string;
}

export interface DatabaseBlock extends BlockBase, ViewFields {
  type: "database";
  title: string;
  /** Properties in display order; the first is the title property. */
  columns: Column[];
  rows: Row[];
  nextRowNumber?: number;
  frozenColumnId?: string;
  openIn?: "side" | "center" | "full";
  views?: ViewLayout[];
  activeViewId?: string;
  /** Row templates, each with a `templateName`. */
  templates?: Row[];
  defaultTemplateId?: string;
}

export type ColumnType =
  | "text"
  | "number"
  | "select"
  | "multiselect"
  | "status"
  | "date"
  | "person"
  | "files"
  | "checkbox"
  | "url"
  | "phone"
  | "email"
  | "relation"
  | "rollup"
  | "formula"
  | "button"
  | "id"
  | "place"
  | "created_time"
  | "last_edited_time"
  | "created_by"
  | "last_edited_by";

export interface NumberDisplay {
  /** "number", "commas", "percent" or a currency code. */
  format?: string;
  decimals?: number;
  showAs?: "number" | "bar" | "ring";
  color?: ColorName;
  /** The value that fills a bar or ring; 100 when absent. */
  divideBy?: number;
  showValue?: boolean;
}

export interface Column {
  id: string;
  name: string;
  type: ColumnType;
  width?: number;
  options?: string[];
  optionColors?: Record<string, ColorName>;
  /** What options were called before, with their names of today: devices that were offline know the old ones. */
  renamedOptions?: Record<string, string>;
  /** Older form of hiding a property. */
  hidden?: boolean;
  wrap?: boolean;
  calculation?: string;
  pageVisibility?: "hide" | "hide_empty";
  formula?: string;
  relationDatabaseId?: string;
  relationPairColumnId?: string;
  relationLimit?: "one";
  /** Ids of properties of the related database that show beside each linked row. */
  relationShown?: string[];
  button?: { label?: string; actions?: ButtonAction[] };
  rollup?: { relationColumnId?: string; targetColumnId?: string; fn?: string };
  number?: NumberDisplay;
}

/** What a cell stores; computed properties store nothing. */
export type CellValue = string | number | boolean | string[] | null;

export interface Row extends PageLook {
  id: string;
  cells: Record<string, CellValue | undefined>;
  /** The page of the row; absent until it is written. */
  blocks?: Block[];
  createdAt?: Time;
  updatedAt?: Time;
  createdBy?: string;
  updatedBy?: string;
  number?: number;
  comments?: PageComment[];
  /** Read-only until unlocked, whatever the page that holds the database is. */
  locked?: boolean;
  /** Only on row templates. */
  templateName?: string;
}

/** One step of a button. */
export type ButtonAction = { id: string } & (
  | { kind: "insert" }
  | { kind: "addPage"; databaseId: string; title: string }
  | { kind: "editRow"; columnId: string; value: string }
  | { kind: "editPages"; databaseId: string; columnId: string; value: string }
  | { kind: "notify"; userIds: string[] }
  | { kind: "confirm"; message: string }
  | { kind: "open"; pageId: string; url: string }
  | { kind: "variables"; variables: { name: string; value: string }[] }
);
