import { indexDatabases } from "../../../../model/databaseIndex.ts";
import type { ModuleKind, ModuleRole } from "../moduleConfig.ts";
import { isDatabaseHidden, type ModuleNotes } from "../moduleNotes.ts";
import { firstFitting } from "./moduleRoles.ts";

/** A database that somebody may choose for a tile. */
export interface DatabaseCandidate {
  databaseId: string;
  title: string;
  pageTitle: string;
  /** Whether it has what the tile needs. */
  ok: boolean;
  /** What it has, or what it lacks. */
  reason: string;
}

/** What a database must have for each kind, and what is said of one that lacks it. */
const neededRoles: Partial<Record<ModuleKind, readonly ModuleRole[]>> = {
  countdown: ["date"],
  agenda: ["date"],
  timeline: ["date"],
  habits: ["date", "done"],
  progress: ["done"],
  breakdown: ["group"],
};

const reasonsAgainst: Partial<Record<ModuleRole, string>> = {
  date: "no date property",
  done: "no checkbox or status",
  group: "no select, status or person",
};

/** The databases for a tile of the kind: those that fit first, and of these the one on the page edited last. */
export function candidateDatabases(notes: ModuleNotes, kind: ModuleKind): DatabaseCandidate[] {
  if (kind === "clock" || kind === "launcher") return [];
  const { pages } = notes.workspace;
  const needed = neededRoles[kind] ?? [];
  const candidates = [...indexDatabases(pages).values()]
    .filter((entry) => !isDatabaseHidden(notes, entry))
    .map(({ block, pageId, pageTitle }) => {
      const found = needed.map((role) => ({ role, column: firstFitting(block, role) }));
      const lacking = found.find(({ column }) => !column);
      const has = found[0]?.column;
      const reason = lacking
        ? (reasonsAgainst[lacking.role] ?? "")
        : has
          ? `has "${has.name}"`
          : block.rows.length === 1
            ? "1 row"
            : `${block.rows.length} rows`;
      return {
        editedAt: pages[pageId]?.updatedAt ?? 0,
        candidate: {
          databaseId: block.id,
          title: block.title || "Untitled",
          pageTitle,
          ok: !lacking,
          reason,
        },
      };
    });
  return candidates
    .sort((a, b) => Number(b.candidate.ok) - Number(a.candidate.ok) || b.editedAt - a.editedAt)
    .map(({ candidate }) => candidate);
}
