/*
 * Turns the configuration of a tile into an answer: a result to draw, or the problem that keeps it
 * from one. resolveModule puts config, notes, day and a key into one question, and overSource
 * chooses a handler by the kind of source. Where a handler needs a page or database that is gone,
 * it returns a problem; otherwise the work goes to keptAnswer with a list of what it depends on.
 * Rows of a single database go on to resultOfRows, which chooses by the kind of tile. overRecord
 * instead calls resolveModule again with a database source.
 */
import { type DatabaseEntry, indexDatabases } from "../../../model/databaseIndex.ts";
import { formatLocalDay } from "../../../model/dateValues.ts";
import { findPage } from "../../../model/pageMap.ts";
import { databaseCells } from "../computing/databaseCells.ts";
import { isPageHidden } from "./hiddenPages.ts";
import { keptAnswer } from "./moduleCache.ts";
import type { ModuleConfig, ModuleKind, ModuleSource } from "./moduleConfig.ts";
import type { ModuleNotes } from "./moduleNotes.ts";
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
  /** Tells apart what is remembered: equal tiles share it, as long as the same person sees the same notes. */
  tile: string;
  /**
   * The local day of now. It stands among the dependencies in place of now itself, which differs
   * at every call and would leave nothing to remember.
   */
  day: string;
}

const problem = (what: ModuleProblem): ModuleAnswer => ({ result: null, problem: what });
/**
 * One shared object, so this answer stays the same between calls without going through keptAnswer.
 */
const unconnected = problem({ kind: "unconnected" });

/** All that what is read from a database depends on. */
function stateOf(notes: ModuleNotes, { block, pageId, isLocked }: DatabaseEntry) {
  const { surroundings } = databaseCells(block, indexDatabases(notes.workspace.pages), notes.people);
  // Callers spread these four into one flat list, so their number and order must not vary: an
  // agenda over two databases depends on the day, the id of the daily note and eight of these.
  return [block, pageId, isLocked, surroundings];
}

/** What each kind of tile makes of the rows of one database; null where it never shows them. */
const resultOfRows: Readonly<
  Record<ModuleKind, ((rows: RowSelection, question: Question<"database">) => ModuleResult) | null>
> = {
  countdown: (rows, { config, now }) => countdownResult(config, rows, now),
  number: (rows, { config, now }) => numberResult(config, rows, now),
  progress: (rows, { config }) => progressResult(config, rows),
  timeline: (rows, { config, now }) => timelineResult(config, rows, now),
  habits: (rows, { config, now }) => habitsOfRows(config, rows, now),
  breakdown: (rows, { config }) => breakdownResult(config, rows),
  // Of these kinds only this one reads the place, which is why overDatabase adds the seed to its
  // key alone.
  spotlight: (rows, { config, now, place }) => spotlightResult(config, rows, now, place.seed ?? ""),
  agenda: null,
  clock: null,
  launcher: null,
};

function overDatabase(question: Question<"database">): ModuleAnswer {
  const { config, source, notes, now, day } = question;
  const entry = indexDatabases(notes.workspace.pages).get(source.databaseId);
  if (!entry) return problem({ kind: "missing-source" });
  const resultOf = resultOfRows[config.module];
  const missing = missingRole(entry.block, config);
  if (missing) return problem(missing);
  if (!resultOf) return unconnected;
  // Only the row of the day is another one for each block.
  const tile = config.module === "spotlight" ? `${question.tile} ${question.place.seed}` : question.tile;
  return keptAnswer(tile, [day, ...stateOf(notes, entry)], () => {
    // What is pinned is not passed on: countdownResult and spotlightResult look that row up in the
    // database themselves.
    const wish = { tile, rows: source.rows, filters: config.narrow?.filters };
    const selection = selectRows(notes, entry, now, wish);
    const result = resultOf(selection, question);
    return { result, ...(selection.note && { note: selection.note }) };
  });
}

function overDatabases({ config, source, notes, now, tile, day }: Question<"databases">): ModuleAnswer {
  const index = indexDatabases(notes.workspace.pages);
  // Items whose database is gone drop out here, and the shorter list gives them away below: three
  // items with two entries mean a missing source.
  const entries = source.items.flatMap((item) => {
    const entry = index.get(item.databaseId);
    return entry ? [{ item, entry }] : [];
  });
  if (config.module !== "agenda" || source.items.length === 0) return unconnected;
  const [first, ...others] = entries;
  // One lost database stops the whole agenda. The test of first also tells the compiler that there
  // is at least one entry.
  if (!first || entries.length < source.items.length) return problem({ kind: "missing-source" });
  for (const { item, entry } of entries) {
    // Each database has a date column of its own, so the check gets a small config made from the
    // item and not that of the tile.
    const missing = missingRole(entry.block, { module: "agenda", roles: { date: item.dateId } });
    if (missing) return problem(missing);
  }
  const dailyNote = dailyNotesIn(notes.workspace.pages).find(({ dailyDate }) => dailyDate === day);
  const states = entries.flatMap(({ entry }) => stateOf(notes, entry));
  return keptAnswer(tile, [day, dailyNote?.id ?? "", ...states], () => {
    const select = ({ item, entry }: typeof first) => {
      // The position keeps the databases of one tile apart in what selectRows remembers: the keys
      // of two items end in 0 and 1, even if both name the same database.
      const wish = { tile: `${tile} ${source.items.indexOf(item)}`, rows: item.rows };
      return { item, selection: selectRows(notes, entry, now, wish) };
    };
    const selected = [select(first), ...others.map(select)] as const;
    // A single view that is gone marks the whole agenda, as the answer has room for one note only.
    const isViewGone = selected.some(({ selection }) => selection.note);
    const result = agendaResult(config, selected, now, dailyNote?.id);
    return { result, ...(isViewGone && { note: "view-removed" }) };
  });
}

function overPages({ config, source, notes, now, tile, day }: Question<"pages">): ModuleAnswer {
  const { workspace } = notes;
  const { pages, favorites, recents } = workspace;
  // Neither config nor source is listed, because the key already holds the whole config as text.
  return keptAnswer(tile, [day, pages, favorites, recents], () => ({
    result: launcherResult(config, source, workspace, now),
  }));
}

function overDailyNotes({ config, notes, now, tile, day }: Question<"daily-notes">): ModuleAnswer {
  const { pages } = notes.workspace;
  return keptAnswer(tile, [day, pages], () => {
    // A day whose note is hidden counts as not kept.
    const open = dailyNotesIn(pages).filter((page) => !isPageHidden(notes, page));
    // dailyNotesIn returns only pages with a dailyDate, so the default is there for the type
    // alone.
    const days = open.map(({ dailyDate = "" }) => dailyDate);
    return { result: habitsResult(config, days, now) };
  });
}

function overTodos({ source, notes, tile }: Question<"todos">): ModuleAnswer {
  const page = findPage(notes.workspace.pages, source.pageId);
  if (!page) return problem({ kind: "missing-source" });
  const isHidden = isPageHidden(notes, page);
  // A hidden page counts as one without blocks and gives 0 of 0, not a problem. Only this page is
  // a dependency, so edits to others leave the answer alone.
  return keptAnswer(tile, [page, isHidden], () => ({ result: todosResult(isHidden ? [] : page.blocks) }));
}

/** The one row on whose page the tile stands, whatever the database shows. */
function overRecord(question: Question<"record">): ModuleAnswer {
  const { config, notes, now, place } = question;
  if (!place.record) return problem({ kind: "needs-record" });
  const { databaseId, rowId } = place.record;
  // The row becomes a pinned one of its database. A spotlight also needs pick set to "pinned",
  // since spotlightResult would otherwise draw a row of the day.
  const pinned: ModuleConfig = {
    ...config,
    source: { kind: "database", databaseId },
    narrow: { ...config.narrow, pinned: [rowId] },
    ...(config.module === "spotlight" && { options: { ...config.options, pick: "pinned" } }),
  };
  // The id of the row is now part of the config and so of the new key: equal tiles on two pages do
  // not share an answer. The source is a database now, so this happens once.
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
  // A clock needs no source and must be answered before the lack of one is reported.
  if (module === "clock") return { result: { shape: "none" } };
  if (!source) return unconnected;
  const tile = `${notes.notesUnlocked} ${notes.meId} ${JSON.stringify(config)}`;
  // The compiler cannot link source.kind to the handler it selects; the type of overSource vouches
  // for the match, so the cast holds as long as the lookup uses this same source.
  const answer = overSource[source.kind] as (question: Question<ModuleSource["kind"]>) => ModuleAnswer;
  return answer({ config, source, notes, now, place, tile, day: formatLocalDay(now) });
}
