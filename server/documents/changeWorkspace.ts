import type { Id, Meta } from "../../src/api/contract/records.ts";
import { findRefusal, type Refusal } from "../../src/model/changeGate.ts";
import { deepEqual } from "../../src/model/merge/deepEqual.ts";
import { documentsIn } from "../../src/model/merge/trashedPages.ts";
import { changedPageIds } from "../../src/model/pageMap.ts";
import type { Workspace } from "../../src/model/records.ts";
import type { ServerContext } from "../frame/context.ts";
import {
  type ChangedDocument,
  type ChangeOptions,
  changeDocuments,
  type DocumentChange,
} from "./changeDocuments.ts";
import { asWorkspace, type ReadDocuments, readDocuments } from "./readWorkspace.ts";

/** The notes of one workspace, for whoever reads and writes them through the server. */
export interface NotesSource {
  team: { id: Id; name: string };
  read(): Promise<ReadDocuments>;
  /** Encrypts what goes out; absent for readable workspaces. */
  seal?(document: ChangedDocument): Promise<ChangedDocument>;
}

export const readableSource = (server: ServerContext, team: NotesSource["team"]): NotesSource => ({
  team,
  read: () => readDocuments(server, team.id),
});

/** A change by a program outside, once the gate has let it through; it is refused as a whole. */
export function changeAsApp<Result>(
  workspace: Workspace,
  change: (workspace: Workspace) => readonly [Workspace, Result],
): readonly [Workspace, Result] | Refusal {
  const changed = change(workspace);
  return findRefusal(workspace, changed[0], { by: "app" }) ?? changed;
}

/**
 * Changes the notes of a workspace: what differs in the one that `change` answers is stored, all or nothing. It may
 * run more than once, on newer notes each time; the answer is that of the run that was stored.
 */
export function changeWorkspace<Result>(
  server: ServerContext,
  source: NotesSource,
  change: (workspace: Workspace) => readonly [Workspace, Result],
  options: ChangeOptions,
): Promise<Result> {
  const run = async (): Promise<DocumentChange<Result>> => {
    const read = await source.read();
    const before = asWorkspace(source.team, read);
    const [after, result] = change(before);
    const documents = changedDocuments(read, before, after);
    return { documents: source.seal ? await Promise.all(documents.map(source.seal)) : documents, result };
  };
  return changeDocuments(server, source.team.id, run, options);
}

function changedDocuments(read: ReadDocuments, before: Workspace, after: Workspace): ChangedDocument[] {
  const trash = documentsIn(after.trash);
  const documents = changedPageIds(before.pages, after.pages).map((id): ChangedDocument => {
    const version = read.known.get(id)?.version ?? 0;
    const page = after.pages[id] ?? trash.get(id) ?? null;
    return { kind: "page", id, version, page, before: before.pages[id] };
  });
  if (deepEqual(after.rootPageIds, before.rootPageIds)) return documents;
  const meta = { ...read.meta, rootPageIds: after.rootPageIds } as Meta;
  return [...documents, { kind: "meta", id: "meta", version: read.metaVersion, meta }];
}
