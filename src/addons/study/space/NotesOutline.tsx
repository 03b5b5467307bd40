/*
 * Shows the title and the first few lines of text of each given page, in the order of the ids. An
 * id that findPage does not resolve is dropped, and a page without text shows its title alone.
 */
import { blocksToPlainText } from "../../../model/blocks/plainText.ts";
import { findPage } from "../../../model/pageMap.ts";
import type { Page, Workspace } from "../../../model/records.ts";

const mostLines = 8;

/**
 * Blank lines go before the cut, so they do not use up the limit: "a\n\n b " gives "a" and "b".
 */
const firstLines = ({ blocks }: Page): string[] =>
  blocksToPlainText(blocks)
    .flatMap((text) => text.split("\n"))
    .map((line) => line.trim())
    .filter(Boolean)
    .slice(0, mostLines);

interface NotesOutlineProps {
  workspace: Workspace;
  pageIds: readonly string[];
}

/** How some notes begin. */
export function NotesOutline({ workspace, pageIds }: NotesOutlineProps) {
  const notes = pageIds.flatMap((id) => findPage(workspace.pages, id) ?? []);
  return notes.map((note) => (
    <div key={note.id} className="study-outline">
      <b dir="auto" data-empty-title={note.title ? undefined : ""}>
        {note.title || "Untitled"}
      </b>
      {firstLines(note).map((line, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they are read once
        <p key={at} dir="auto">
          {line}
        </p>
      ))}
    </div>
  ));
}
