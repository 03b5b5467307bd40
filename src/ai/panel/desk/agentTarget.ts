import { findPage } from "../../../model/pageMap.ts";
import { isPasswordLocked } from "../../../model/pageRules.ts";
import type { Block, Page, Workspace } from "../../../model/records.ts";
import type { OpenPage, PickedPage } from "../../agent/agentHost.ts";
import { printBlockMarkdown } from "../../markdown/printBlockMarkdown.ts";
import { findRowPage } from "../../tools/build/findRowPage.ts";
import { readableTitles } from "../../tools/edit/editablePage.ts";
import { walkBlocks } from "../../tools/toolRecords.ts";

/** The page, or the row opened as one, in which the agent is to work. */
interface AgentTarget {
  id: string;
  title: string;
  icon: string;
  blocks: Block[];
  /** For a row: the page that holds it. */
  heldBy?: Page;
}

/** What stands under the id of a page or of a row; nothing where the notes password is asked. */
export function findTarget(workspace: Workspace, id: string): AgentTarget | undefined {
  const page = findPage(workspace.pages, id);
  if (page) return isPasswordLocked(workspace.pages, page) ? undefined : page;
  const found = id ? findRowPage(workspace, id) : undefined;
  if (!found || found.row.passwordLocked) return undefined;
  const { title, row, page: heldBy } = found;
  return { id, title, icon: row.icon ?? "", blocks: row.blocks ?? [], heldBy };
}

function blocksWithIds(blocks: readonly Block[], ids: ReadonlySet<string>): Block[] {
  const found: Block[] = [];
  walkBlocks(blocks, (block) => ids.has(block.id) && found.push(block));
  return found;
}

/** The id of the page or row on which the blocks stand. */
export function findTargetOfBlocks(workspace: Workspace, blockIds: readonly string[]): string | undefined {
  const ids = new Set(blockIds);
  const holds = ({ blocks = [] }: { blocks?: readonly Block[] }) => blocksWithIds(blocks, ids).length > 0;
  return Object.values(workspace.pages).find(holds)?.id ?? findRowPage(workspace, holds)?.row.id;
}

/** The handed-over blocks that are still there, in the order of the page. */
export const selectedBlocks = ({ blocks }: AgentTarget, blockIds: readonly string[]): Block[] =>
  blockIds.length > 0 ? blocksWithIds(blocks, new Set(blockIds)) : [];

const toldTarget = ({ id, title, heldBy }: AgentTarget): OpenPage => ({
  id,
  title,
  ...(heldBy && { heldBy: { id: heldBy.id, title: heldBy.title } }),
});

/** A page or row as the model is told of it, without what is written there. */
export function toldPage(workspace: Workspace, id: string): OpenPage | undefined {
  const target = findTarget(workspace, id);
  return target && toldTarget(target);
}

/** The target as the model is told of it. */
export function pickedPage(
  workspace: Workspace,
  targetId: string,
  blockIds: readonly string[],
): PickedPage | undefined {
  const target = findTarget(workspace, targetId);
  if (!target) return undefined;
  const blocks = selectedBlocks(target, blockIds);
  if (blocks.length === 0) return toldTarget(target);
  const titles = readableTitles(workspace);
  return { ...toldTarget(target), selection: printBlockMarkdown(blocks, titles).join("\n") };
}
