import { localize } from "../../i18n/localize.ts";
import { mapInnerLists } from "../blocks/blockWalk.ts";
import { cloneBlocks } from "../blocks/cloneBlock.ts";
import { createPageRecord } from "../constructors.ts";
import { formatLocalDay } from "../dateValues.ts";
import { fnv1a } from "../fnv1a.ts";
import { newId } from "../ids.ts";
import { createBlock } from "../kinds/textKinds.ts";
import { isBlankLine, isPasswordLocked } from "../pageRules.ts";
import type { Block, Page, Workspace } from "../records.ts";
import { changePageBlocks } from "./changePages.ts";
import { addPages } from "./pages.ts";
import { findInTrash } from "./trash.ts";

export function journalTemplateBlocks(): Block[] {
  const text = (type: "heading3" | "bulleted" | "paragraph" | "todo", content = "") =>
    createBlock(type, content && localize(content));
  return [
    text("heading3", "🎯 Today's top 3"),
    text("todo"),
    text("todo"),
    text("todo"),
    text("heading3", "🙏 Grateful for"),
    text("bulleted"),
    text("heading3", "📝 Notes"),
    text("paragraph"),
    text("heading3", "🌙 Evening reflection"),
    text("bulleted", "What went well: "),
    text("bulleted", "What I learned: "),
    text("bulleted", "Tomorrow I will: "),
    text("paragraph", "Mood: "),
  ];
}

/** What a new daily note starts with; nothing for a blank one. What needs the notes password stays there. */
function dailyTemplateBlocks({ pages, settings }: Workspace, noteId: string): Block[] | undefined {
  if (settings.dailyTemplate === "journal") return journalTemplateBlocks();
  const template = pages[settings.dailyTemplate ?? ""];
  if (!template || isPasswordLocked(pages, template)) return undefined;
  return cloneBlocks(template.blocks, { from: template.id, to: noteId });
}

/**
 * The same on each device that makes this page by itself, so that merging sees one page. Another one where that lies in
 * the trash, or became something else.
 */
function pageIdFor(workspace: Workspace, name: string, owner: string): string {
  const id = `page_${name}_${fnv1a(owner).toString(36)}`;
  return workspace.pages[id] || findInTrash(workspace, id) ? newId("page") : id;
}

/** Gives the blocks of a new page ids that come from its own. Databases keep theirs, by which others name them. */
function withIdsOf(holderId: string, blocks: readonly Block[]): Block[] {
  return blocks.map((block, index) => {
    if (block.type === "database") return block;
    const id = `${holderId}_${index}`;
    const named =
      block.type === "columns"
        ? { ...block, id, columns: block.columns.map((column, at) => ({ ...column, id: `${id}_c${at}` })) }
        : { ...block, id };
    return mapInnerLists(named, (inner, innerHolder) => withIdsOf(innerHolder, inner));
  });
}

/** The page under which daily notes stand: the chosen one, that of older notes, or a new one. */
function dailyNotesPage(workspace: Workspace, owner: string, now: number): [Workspace, string] {
  const { pages, settings } = workspace;
  if (settings.dailyNotesPageId && pages[settings.dailyNotesPageId]) {
    return [workspace, settings.dailyNotesPageId];
  }
  const older = Object.values(pages).find((page) => page.dailyDate && pages[page.parentId ?? ""]);
  if (older?.parentId) return [workspace, older.parentId];
  const intro = "One page a day. Press Today in the sidebar (Ctrl+Shift+D) to open today's note.";
  const id = pageIdFor(workspace, "daily-notes", owner);
  const blocks = withIdsOf(id, [createBlock("paragraph", localize(intro))]);
  const parent = { ...createPageRecord(localize("Daily notes"), "\u{1F5D3}\uFE0F", null, blocks, now), id };
  return [addPages(workspace, [parent]), parent.id];
}

/**
 * Finds or makes the note of a day. `owner` says whose notes these are. Of two that came about on two devices all of
 * them open the older.
 */
export function openDailyNote(
  workspace: Workspace,
  owner: string,
  day = formatLocalDay(new Date()),
  now = Date.now(),
): [Workspace, { id: string; isNew: boolean }] {
  const [existing] = Object.values(workspace.pages)
    .filter((page) => page.dailyDate === day)
    .sort((one, other) => one.createdAt - other.createdAt || (one.id < other.id ? -1 : 1));
  if (existing) return [workspace, { id: existing.id, isNew: false }];
  const [withParent, parentId] = dailyNotesPage(workspace, owner, now);
  const id = pageIdFor(workspace, day, owner);
  const blocks = withIdsOf(id, dailyTemplateBlocks(workspace, id) ?? [createBlock()]);
  const note: Page = { ...createPageRecord(day, "", parentId, blocks, now), id, dailyDate: day };
  const settings = { ...withParent.settings, dailyNotesPageId: parentId };
  return [addPages({ ...withParent, settings }, [note]), { id: note.id, isNew: true }];
}

/** Sets what new daily notes start with, and fills the note on screen when nothing is written in it yet. */
export function chooseDailyTemplate(
  workspace: Workspace,
  choice: string,
  pageId: string,
  now = Date.now(),
): Workspace {
  const { dailyTemplate: _old, ...others } = workspace.settings;
  const chosen: Workspace = {
    ...workspace,
    settings: choice ? { ...others, dailyTemplate: choice } : others,
  };
  const template = dailyTemplateBlocks(chosen, pageId);
  const isLocked = workspace.pages[pageId]?.locked;
  const fill = (blocks: Block[]) => (template && !isLocked && blocks.every(isBlankLine) ? template : blocks);
  return changePageBlocks(chosen, pageId, fill, now)[0];
}

/** Makes a template of its own for daily notes, beside the note on screen, and chooses it. */
export function createDailyTemplate(workspace: Workspace, besidePageId: string): [Workspace, Page] {
  const parentId = workspace.pages[besidePageId]?.parentId ?? null;
  const page = createPageRecord(localize("My daily template"), "📝", parentId, journalTemplateBlocks());
  const added = addPages(workspace, [page]);
  return [{ ...added, settings: { ...added.settings, dailyTemplate: page.id } }, page];
}
