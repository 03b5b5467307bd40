import type { ComponentType } from "react";
import type { AddonBlock, Block, MediaRef, Workspace } from "../../model/records.ts";
import type { AddonManifest } from "../../platform/addonManifest.ts";
import type { FocusSessionSummary } from "../../seams/focusSession.ts";

export type { AddonManifest, BlockContribution, GalleryItem } from "../../platform/addonManifest.ts";

/*
 * All that an add-on and Ruvel know of each other. README.md beside this file shows how to write one, and
 * `contextFixture.ts` stands in for Ruvel in its tests.
 */

/** What the main module of an add-on exports by default. It runs once each time the add-on is turned on. */
export type Activate = (context: AddonContext) => undefined | (() => void) | Partial<Registration>;

/** Takes back what was registered. Ruvel does so by itself when the add-on is turned off. */
export interface Registration {
  dispose(): void;
}

export interface AddonContext {
  readonly manifest: AddonManifest;
  /** Offers a view that fills the place of a page: on the rail, in the palette and under its keys. */
  registerView<Params = unknown>(name: string, view: AddonViewSpec<Params>): Registration;
  /** Opens one of the add-on's own views in the active tab. */
  openView(name: string, params?: unknown): void;
  readonly workspace: {
    /** The open workspace; null while none is open. */
    get(): WorkspaceSnapshot | null;
    /** Tells each later state. This happens with every letter, so do little, or do it later. Answers its end. */
    subscribe(listener: (snapshot: WorkspaceSnapshot) => void): () => void;
    /** Changes a block of this add-on on any page, and answers whether it could. */
    patchBlock(pageId: string, blockId: string, patch: AddonBlockPatch): boolean;
    /** Makes a page and answers its id, or an empty text when none may be made. */
    createPage(options: NewAddonPage): string;
  };
  navigate(pageId: string, options?: NavigateOptions): void;
  /** Opens a page in Zen; with a timer, a focus session of so many minutes begins. */
  enterZen(pageId: string, options?: { timer?: number }): void;
  /** Replaces all reminders of this add-on in the open workspace. The first 20 are kept. */
  setReminders(reminders: readonly AddonReminder[]): void;
  readonly files: Pick<AddonFiles, "toDataUrl">;
  /** Sends a request to the agent. Read it when you need it: it is missing in a workspace that can't be changed. */
  readonly askAgent: ((prompt: string) => void) | undefined;
  /** Called at the end of every focus session of at least a minute. */
  onFocusEnd(listener: (summary: FocusSessionSummary) => void): Registration;
  /** The address of a file in the add-on's folder. */
  assetUrl(path: string): string;
  /** Draws the blocks of a kind that the manifest names. */
  registerBlock<Data = unknown>(kind: string, block: AddonBlockSpec<Data>): Registration;
  /** Kept on this device, for all workspaces. */
  readonly storage: {
    get<Value = unknown>(key: string): Value | undefined;
    set(key: string, value: unknown): void;
  };
}

export interface AddonViewSpec<Params = unknown> {
  title: string;
  /** A picture in the add-on's folder, drawn in the colour of the text. */
  icon?: string;
  /** Such as "Mod+Shift+Y"; "Mod" is Ctrl, or Command. */
  keys?: string;
  /** More words that find the view in the palette. */
  keywords?: string;
  Render: ComponentType<AddonViewProps<Params>>;
}

export interface AddonViewProps<Params = unknown> {
  theme: AddonTheme;
  /** What `openView` was given; missing when the person opened the view. */
  params?: Params;
  /** Leads back to the page. */
  close(): void;
}

export type AddonTheme = "dark" | "light";

export interface AddonBlockSpec<Data = unknown> {
  Render: ComponentType<AddonBlockProps<Data>>;
}

export interface AddonBlockProps<Data = unknown> {
  /** The block as the page holds it. `data` is null in a new one. */
  block: AddonBlockOf<Data>;
  pageId: string;
  /** Where the block stands when that is the page of a database's row. */
  record?: { databaseId: string; rowId: string };
  /** On locked pages and in samples: show everything, change nothing. */
  readOnly: boolean;
  theme: AddonTheme;
  /**
   * Changes the block. Give a function when the change builds on what is there. This also works for late
   * results, after the block has left the screen.
   */
  onChange(patch: AddonBlockPatch<Data>): void;
  files: AddonFiles;
  /** Whether the block is shown over the whole window. */
  expanded: boolean;
  setExpanded(expanded: boolean): void;
  openExternal(address: string): void;
}

export type AddonBlockOf<Data> = Omit<AddonBlock, "data"> & { data: Data | null };
/**
 * What an add-on may change in its block. A member that is given as `undefined` is removed. What JSON cannot say is
 * refused with an error: it could not be saved.
 */
export type AddonBlockContent<Data = unknown> = Partial<
  Pick<AddonBlockOf<Data>, "schemaVersion" | "data" | "text" | "preview" | "files" | "height">
>;
export type AddonBlockPatch<Data = unknown> =
  AddonBlockContent<Data> | ((block: AddonBlockOf<Data>) => AddonBlockContent<Data>);

export interface AddonFiles {
  /** Keeps a file with the workspace and answers what to write into the block. */
  upload(file: Blob): Promise<MediaRef>;
  /** Fails when the file cannot be read. */
  toDataUrl(reference: MediaRef): Promise<string>;
}

/** The open workspace. Its records are Ruvel's own: never change them. */
export interface WorkspaceSnapshot {
  /** What may be seen of it now. What did not change is the same object as in the snapshot before. */
  readonly workspace: Workspace;
  /** The page of the active tab, also behind a view; empty when there is none. */
  currentPageId: string;
  people: readonly { id: string; name: string; avatar?: string }[];
  /** The person who is signed in. */
  meId: string;
  /**
   * While false, a page with `passwordLocked` and those below it hold their names, and databases whose rows say
   * "Locked"; a row with `passwordLocked` has its cells and no page. Treat them as if they were not there.
   */
  notesUnlocked: boolean;
}

export interface NewAddonPage {
  title?: string;
  icon?: string;
  /** Without it the page stands at the top. */
  parentId?: string;
  blocks?: Block[];
  /** False leaves the person where they are. */
  open?: boolean;
}

export interface NavigateOptions {
  newTab?: boolean;
  /** The block to show; for a row its database. */
  blockId?: string;
  rowId?: string;
}

export interface AddonReminder {
  /** Its name within the add-on. */
  key: string;
  /** In milliseconds, as `Date.now()` counts. */
  at: number;
  text: string;
  /** Where it belongs, in few words. */
  place: string;
  title?: string;
  /** Where a click leads. */
  pageId: string;
  blockId: string;
}
