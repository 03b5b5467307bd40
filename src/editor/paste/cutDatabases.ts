import { databasesIn, pageOfDatabase } from "../../model/databaseIndex.ts";
import type { Block, Workspace } from "../../model/records.ts";

let cutIds: readonly string[] = [];

export function noteCut(blocks: readonly Block[]): void {
  cutIds = blocks.filter(({ type }) => type === "database").map(({ id }) => id);
}

/**
 * Whether pasting a block moves a database that was cut: then relations, linked views and links to its rows go
 * on leading to it. It is a copy while the database stands somewhere, such as after undo, or in the trash.
 */
export function movesDatabase({ id }: Block, workspace: Workspace | null): boolean {
  if (!workspace || !cutIds.includes(id) || pageOfDatabase(workspace.pages, id)) return false;
  const trashed = (workspace.trash ?? []).flatMap(({ page, descendants }) => [page, ...descendants]);
  return !trashed.some(({ blocks }) => databasesIn(blocks).some((database) => database.id === id));
}
