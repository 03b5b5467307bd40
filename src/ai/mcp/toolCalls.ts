import { findPage } from "../../model/pageMap.ts";
import { isPasswordLocked } from "../../model/pageRules.ts";
import type { Page, Workspace } from "../../model/records.ts";
import { noSuchPage } from "../tools/edit/editablePage.ts";
import { NothingThere, type ToolArguments } from "../tools/tool.ts";

export const refusals = {
  noPage: noSuchPage,
  readOnly: "This workspace is read-only right now.",
  locked: "This page is locked against edits in Ruvel.",
} as const;

/** An argument as text; empty when it is missing. */
export const textArgument = (args: ToolArguments, name: string): string => String(args[name] ?? "");

/** Apps hand back whole links, or ids with their workspace before them. */
export const readId = (id: string): string =>
  id
    .replace(/[?#].*$/s, "")
    .split("/")
    .findLast(Boolean) ?? "";

/** The page that an app names, as it is stored. */
export function pageForApp({ pages }: Workspace, id: string): Page {
  const page = findPage(pages, readId(id));
  if (!page || isPasswordLocked(pages, page)) throw new NothingThere(refusals.noPage);
  return page;
}
