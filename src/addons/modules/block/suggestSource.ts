/*
 * Guesses one source that a tile can be connected to with a single press, and returns its name
 * with the change that does it. Kinds with a natural source of their own are answered first; the
 * rest get a database, or nothing.
 */
import type { ModuleConfig } from "../../../database/engine/modules/moduleConfig.ts";
import { type ModuleNotes, openDatabase } from "../../../database/engine/modules/moduleNotes.ts";
import { candidateDatabases } from "../../../database/engine/modules/sources/candidateDatabases.ts";
import { connectDatabase } from "../../../database/engine/modules/sources/connectDatabase.ts";
import type { AddonBlockProps } from "../../api/addonApi.ts";
import {
  type ConfigChange,
  connectDailyNotes,
  connectRecord,
  readsRecord,
  withSource,
} from "../configChanges.ts";

/** A source that most likely is the one that somebody wants. */
interface SourceSuggestion {
  name: string;
  /** The name is one that people gave. */
  isOwnName?: boolean;
  connect: ConfigChange;
}

export function suggestSource(
  { module }: ModuleConfig,
  notes: ModuleNotes,
  record: AddonBlockProps["record"],
): SourceSuggestion | undefined {
  if (module === "launcher")
    return { name: "favorites", connect: withSource({ kind: "pages", which: "favorites" }) };
  if (module === "habits" && Object.values(notes.workspace.pages).some(({ dailyDate }) => dailyDate))
    return { name: "daily notes", connect: connectDailyNotes };
  if (record && readsRecord(module))
    return { name: "this record", connect: connectRecord(notes, record.databaseId) };
  // Only the first candidate counts: if it is not ok or cannot be opened, there is no suggestion,
  // even if others follow.
  const [first] = candidateDatabases(notes, module);
  const entry = first?.ok ? openDatabase(notes, first.databaseId) : undefined;
  return (
    entry && {
      name: entry.block.title || "Untitled",
      isOwnName: entry.block.title !== "",
      // The database is the one found now, but the configuration is the one given when the change
      // runs.
      connect: (config) => connectDatabase(config, entry.block),
    }
  );
}
