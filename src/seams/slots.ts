import type { ComponentType, ReactNode } from "react";
import type { AccountContextValue } from "../cloud/account/accountContext.ts";
import type { PageMap } from "../model/pageMap.ts";
import type { AddonBlock, ButtonBlock, DatabaseBlock, ViewBlock } from "../model/records.ts";
import type { BlockKindProps, GalleryPick, SlashEntry } from "./blockProps.ts";
import type { FocusSessionSummary } from "./focusSession.ts";
import { createSlot } from "./slot.ts";
import type { BlockPlace, DatabaseEditing } from "./workspaceContexts.ts";

/** A button that was pressed, with everything around it that its actions may need. */
export interface ButtonPress {
  button: ButtonBlock;
  /** Puts copies of the button's template in front of it, its variables filled in. */
  insertTemplate(variables: ReadonlyMap<string, string>): void;
  place: BlockPlace | null;
  databases: DatabaseEditing | null;
  pages?: PageMap;
  onCreatePage?(title: string, open: boolean): string;
  onOpenPage?(pageId: string): void;
}

interface ButtonActions {
  run(press: ButtonPress): void;
  /** Edits the actions of a button. Its "insert" action shows what `renderTemplate` draws. */
  Editor: ComponentType<{
    block: ButtonBlock;
    pages?: PageMap;
    onChange(block: ButtonBlock): void;
    renderTemplate(): ReactNode;
  }>;
}

/** Where the recording of a meeting begins, and where its words go. */
export interface MeetingPlace {
  /** Empty in lists that are no page's own. */
  pageId: string;
  blockId: string;
  /** The text of the block now, and an offset in it. */
  content: string;
  at: number;
}

interface Voice {
  /** Whether speech can be turned into text now. */
  canDictate(): boolean;
  Recorder: ComponentType<{
    polished: boolean;
    /** Each new number but 0 ends the dictation, as its own button does. */
    stopRequest?: number;
    onText(text: string): void;
    onClose(): void;
  }>;
  /** Goes on by itself, whatever becomes of the page. */
  recordMeeting(place: MeetingPlace): void;
  /** The words of a recording. It fails with a message for the person. */
  transcribe(account: AccountContextValue, recording: Blob): Promise<string>;
}

type ModuleGallery = ComponentType<{
  /** False in a column and while the columns of a layout are being filled. */
  allowLayouts: boolean;
  initialTab: "layouts" | "modules";
  columnHint?: string;
  onPickLayout(widths: number[]): void;
  onPickModule(item: GalleryPick): void;
  onClose(): void;
}>;

/** A view of an add-on as far as shortcuts and menus know it. */
export interface AddonViewKeys {
  key: string;
  title: string;
  keys?: string;
}

/** Everything that rooms further on bring to those before them, each at start-up. */
export const slots = {
  /** Draws databases. Without it none can be made. */
  database: createSlot<ComponentType<BlockKindProps<DatabaseBlock>>>("database"),
  /** Draws views of databases that stand elsewhere. */
  linkedView: createSlot<ComponentType<BlockKindProps<ViewBlock>>>("linkedView"),
  /** Draws the blocks of add-ons. */
  addonBlock: createSlot<ComponentType<BlockKindProps<AddonBlock>>>("addonBlock"),
  /** The block kinds of add-ons that are on now, as entries of type "addon:<add-on>:<kind>". */
  addonEntries: createSlot<() => readonly SlashEntry[]>("addonEntries"),
  /** The views of add-ons that are on now. */
  addonViews: createSlot<() => readonly AddonViewKeys[]>("addonViews"),
  /** Without these a button inserts its template and does nothing else. */
  buttonActions: createSlot<ButtonActions>("buttonActions"),
  /** Offers the dates of a database to the calendars that people use elsewhere, where this is possible. */
  calendarFeed: createSlot<ComponentType<{ database: DatabaseBlock; pageId: string }>>("calendarFeed"),
  moduleGallery: createSlot<ModuleGallery>("moduleGallery"),
  /** Whether an add-on that is on brings modules to the gallery. */
  hasModules: createSlot<() => boolean>("hasModules"),
  /** Told at the end of every focus session of at least a minute. */
  focusEnd: createSlot<(summary: FocusSessionSummary) => void>("focusEnd"),
  voice: createSlot<Voice>("voice"),
  /** Filled by whoever answers the event "norvi:open-ai". */
  writingHelp: createSlot<true>("writingHelp"),
};
