import { createBlock } from "../../../model/kinds/textKinds.ts";
import { findPage } from "../../../model/pageMap.ts";
import { isPasswordLocked } from "../../../model/pageRules.ts";
import type { Block, Page, Workspace } from "../../../model/records.ts";
import type { PageTitles } from "../../markdown/kinds/markdownKind.ts";
import { BuildError } from "../tool.ts";

export const noSuchPage = "No page with that id, or it is password-locked.";
export const lockedPage = "This page is locked against edits.";

/** The page that a tool was told to change. */
export function editablePage({ pages }: Pick<Workspace, "pages">, id: string): Page {
  const page = findPage(pages, id);
  if (!page || isPasswordLocked(pages, page)) throw new BuildError(noSuchPage);
  if (page.locked) throw new BuildError(lockedPage);
  return page;
}

/** A page always has a line to write in. */
export const orEmptyLine = (blocks: Block[]): Block[] => (blocks.length > 0 ? blocks : [createBlock()]);

/** The titles of all pages but those behind the notes password. */
export const readableTitles = ({ pages }: Pick<Workspace, "pages">): PageTitles => ({
  get(id) {
    const page = findPage(pages, id);
    return page && !isPasswordLocked(pages, page) ? page.title : undefined;
  },
});
