import { type DatabaseEntry, indexDatabases } from "../../../model/databaseIndex.ts";
import { formatLocalDay } from "../../../model/dateValues.ts";
import { findPage } from "../../../model/pageMap.ts";
import { databaseCells } from "../computing/databaseCells.ts";
import { isPageHidden } from "./hiddenPages.ts";
import { cachedAnswer, serialOf } from "./moduleCache.ts";
import type { ModuleConfig, ModuleSource } from "./moduleConfig.ts";
import { isDatabaseHidden, type ModuleNotes } from "./moduleNotes.ts";
import type { ModuleAnswer, ModuleProblem, ModuleResult } from "./moduleResult.ts";
import { agendaResult } from "./results/agenda.ts";
import { breakdownResult } from "./results/breakdown.ts";
import { countdownResult } from "./results/countdown.ts";
import { dailyNotesIn } from "./results/dailyNotes.ts";
import { habitsOfRows, habitsResult } from "./results/habits.ts";
import { launcherResult } from "./results/launcher.ts";
import { numberResult } from "./results/number.ts";
import { progressResult, todosResult } from "./results/progress.ts";
import { spotlightResult } from "./results/spotlight.ts";
import { timelineResult } from "./results/timeline.ts";
import { type RowSelection, selectRows } from "./rows/selectRows.ts";
import { missingRole } from "./sources/moduleRoles.ts";

/** Where a tile stands. */
export interface ModulePlace {
  /** The row on whose page it stands. */
  record?: { databaseId: string; rowId: string } | undefined;
  /** The id of its block. */
  seed?: string;
}

type SourceOf<Kind extends ModuleSource["kind"]> = Extract<ModuleSource, { kind: Kind }>;

interface Question<Kind extends ModuleSource["kind"]> {
  config: ModuleConfig;
  source: SourceOf<Kind>;
  notes: ModuleNotes;
  now: Date;
  place: ModulePlace;
  /** What every answer depends on. */
  key: readonly (string | boolean)[];
}

const problem = (what: ModuleProblem): ModuleAnswer => ({ result: null, problem: what });
const unconnected = problem({ kind: "unconnected" });

/** Everything about a database besides its own record that its tiles depend on. */
function stateOf(notes: ModuleNotes, entry: DatabaseEntry): string {
  const index = indexDatabases(notes.workspace.pages);
  const { surroundings } = databaseCells(entry.block, index, notes.people);
  return `${entry.pageId} ${isDatabaseHidden(notes, entry)} ${surroundings}`;
}

function resultOfRows(
  { config, now, place }: Question<"database">,
  selection: RowSelection,
): ModuleResult | undefined {
  switch (config.module) {
    case "countdown":
      return countdownResult(config, selection, now);
    case "number":
      return numberResult(config, selection, now);
    case "progress":
      return progressResult(config, selection);
    case "timeline":
      return timelineResult(config, selection, now);
    case "habits":
      return habitsOfRows(config, selection, now);
    case "breakdown":
      return breakdownResult(config, selection);
    case "spotlight":
      return spotlightResult(config, selection, now, place.seed ?? "");
    default:
      return undefined;
  }
}

function overDatabase(question: Question<"database">): ModuleAnswer {
  const { config, source, notes, now, place, key } = question;
  const entry = indexDatabases(notes.workspace.pages).get(source.databaseId);
  if (!entry) return problem({ kind: "missing-source" });
  const missing = missingRole(entry.block, config);
  if (missing) return problem(missing);
  const seed = config.module === "spotlight" ? (place.seed ?? "") : "";
  return cachedAnswer(entry.block, [...key, seed, stateOf(notes, entry)], () => {
    const { rows } = source;
    const tile = `${key[0]} ${seed}`;
    const selection = selectRows(notes, entry, now, { tile, rows, filters: config.narrow?.filters });
    const result = resultOfRows(question, selection);
    return result ? { result, ...(selection.note && { note: selection.note }) } : unconnected;
  });
}

function overDatabases({ config, source, notes, now, key }: Question<"databases">): ModuleAnswer {
  const index = indexDatabases(notes.workspace.pages);
  const entries = source.items.flatMap((item) => {
    const entry = index.get(item.databaseId);
    return entry ? [{ item, entry }] : [];
  });
  if (config.module !== "agenda" || source.items.length === 0) return unconnected;
  const [first, ...others] = entries;
  if (!first || entries.length < source.items.length) return problem({ kind: "missing-source" });
  for (const { item, entry } of entries) {
    const missing = missingRole(entry.block, { module: "agenda", roles: { date: item.dateId } });
    if (missing) return problem(missing);
  }
  const today = formatLocalDay(now);
  const dailyNote = dailyNotesIn(notes.workspace.pages).find(({ dailyDate }) => dailyDate === today);
  const states = entries.map(({ entry }) => `${serialOf(entry.block)} ${stateOf(notes, entry)}`);
  return cachedAnswer(first.entry.block, [...key, dailyNote?.id ?? "", ...states], () => {
    const select = ({ item, entry }: typeof first) => {
      const tile = `${key[0]} ${source.items.indexOf(item)}`;
      return { item, selection: selectRows(notes, entry, now, { tile, rows: item.rows }) };
    };
    const selected = [select(first), ...others.map(select)] as const;
    const isViewGone = selected.some(({ selection }) => selection.note);
    const result = agendaResult(config, selected, now, dailyNote?.id);
    return { result, ...(isViewGone && { note: "view-removed" }) };
  });
}

function overPages({ config, source, notes, now, key }: Question<"pages">): ModuleAnswer {
  const { workspace } = notes;
  const lists = [workspace.favorites, workspace.recents].map(serialOf).join();
  return cachedAnswer(workspace.pages, [...key, lists], () => ({
    result: launcherResult(config, source, workspace, now),
  }));
}

function overDailyNotes({ config, notes, now, key }: Question<"daily-notes">): ModuleAnswer {
  const { pages } = notes.workspace;
  return cachedAnswer(pages, key, () => {
    const open = dailyNotesIn(pages).filter((page) => !isPageHidden(notes, page));
    return {
      result: habitsResult(
        config,
        open.map(({ dailyDate = "" }) => dailyDate),
        now,
      ),
    };
  });
}

function overTodos({ source, notes, key }: Question<"todos">): ModuleAnswer {
  const page = findPage(notes.workspace.pages, source.pageId);
  if (!page) return problem({ kind: "missing-source" });
  const isHidden = isPageHidden(notes, page);
  return cachedAnswer(page, [...key, isHidden], () => ({ result: todosResult(isHidden ? [] : page.blocks) }));
}

/** The one row on whose page the tile stands, whatever the database shows. */
function overRecord(question: Question<"record">): ModuleAnswer {
  const { config, notes, now, place } = question;
  if (!place.record) return problem({ kind: "needs-record" });
  const { databaseId, rowId } = place.record;
  const pinned: ModuleConfig = {
    ...config,
    source: { kind: "database", databaseId },
    narrow: { ...config.narrow, pinned: [rowId] },
    ...(config.module === "spotlight" && { options: { ...config.options, pick: "pinned" } }),
  };
  return resolveModule(pinned, notes, now, { seed: place.seed ?? "" });
}

const overSource: { readonly [Kind in ModuleSource["kind"]]: (question: Question<Kind>) => ModuleAnswer } = {
  database: overDatabase,
  databases: overDatabases,
  record: overRecord,
  pages: overPages,
  "daily-notes": overDailyNotes,
  todos: overTodos,
};

/**
 * What a tile shows, or what keeps it from showing anything. It depends on the day and not on the minute; while
 * nothing that it depends on changes, the answer stays the same object. The source decides on the shape of the
 * result, so that one that was changed by hand may have another than its kind usually does.
 */
export function resolveModule(
  config: ModuleConfig,
  notes: ModuleNotes,
  now: Date,
  place: ModulePlace = {},
): ModuleAnswer {
  const { module, source } = config;
  if (module === "clock") return { result: { shape: "none" } };
  if (!source) return unconnected;
  const key = [JSON.stringify(config), formatLocalDay(now), notes.notesUnlocked, notes.meId];
  const answer = overSource[source.kind] as (question: Question<ModuleSource["kind"]>) => ModuleAnswer;
  return answer({ config, source, notes, now, place, key });
}
