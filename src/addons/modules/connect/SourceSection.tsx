/*
 * Lists what a tile may read and connects it to the one that is picked. The query narrows both
 * databases and pages, while the fixed entries for the current record and the daily notes stand
 * above them regardless of it. Picking by click or by Enter ends in the same connect functions,
 * which hand a change to the parent; only the query is kept here.
 */
import { useState } from "react";
import { isPageHidden } from "../../../database/engine/modules/hiddenPages.ts";
import { openDatabase } from "../../../database/engine/modules/moduleNotes.ts";
import { candidateDatabases } from "../../../database/engine/modules/sources/candidateDatabases.ts";
import { connectDatabase } from "../../../database/engine/modules/sources/connectDatabase.ts";
import { searchTest } from "../../../model/searchFolding.ts";
import { connectDailyNotes, connectRecord, readsRecord, withSource } from "../configChanges.ts";
import { SearchBox } from "./SearchBox.tsx";
import { SourceItem } from "./SourceItem.tsx";
import type { TileSettings } from "./tileSettings.ts";

const mostPages = 5;

/** Everything that a tile of its kind may read. */
export function SourceSection({ config, notes, record, change }: TileSettings) {
  const [query, setQuery] = useState("");
  const { module, source } = config;
  const isSearching = query.trim() !== "";
  const isFound = searchTest(query);

  // Title and page title are tested as one text, so a query can match either of them.
  const databases = candidateDatabases(notes, module).filter(({ title, pageTitle }) =>
    isFound(`${title} ${pageTitle}`),
  );
  // Pages turn up only for progress and only during a search, without the hidden ones. If eight
  // match, the first five are listed.
  const pages =
    module === "progress" && isSearching
      ? Object.values(notes.workspace.pages)
          .filter((page) => isFound(page.title) && !isPageHidden(notes, page))
          .slice(0, mostPages)
      : [];
  // The ids of the databases already connected: one, several, or none for other sources. They mark
  // the chosen entries and tell Enter what to leave alone.
  const read =
    source?.kind === "database"
      ? [source.databaseId]
      : source?.kind === "databases"
        ? source.items.map(({ databaseId }) => databaseId)
        : [];
  const connect = (databaseId: string) => {
    // Opens the database at the moment it is picked; if that finds nothing, the config stays as it
    // is.
    const entry = openDatabase(notes, databaseId);
    if (entry) change((now) => connectDatabase(now, entry.block));
  };
  const connectPage = (pageId: string) => change(withSource({ kind: "todos", pageId }, {}));
  // Enter takes the first database that fits, passing over the disabled ones. If the tile already
  // reads that one, nothing happens, and no page is taken in its place. The first page gets its
  // turn only when no listed database fits, for example when one unfit database and two pages were
  // found.
  const pickFirst = () => {
    const database = databases.find(({ ok }) => ok);
    if (database && !read.includes(database.databaseId)) connect(database.databaseId);
    else if (!database && pages[0]) connectPage(pages[0].id);
  };
  // Databases that don't fit stay in the list, disabled and with their reason. The line about
  // finding nothing looks only at databases and pages, so it can stand below one of the fixed
  // entries.
  return (
    <section>
      <SearchBox
        takesFocus
        placeholder={module === "progress" ? "Find a database or a page with to-dos" : "Find a database"}
        value={query}
        onChange={setQuery}
        onPickFirst={pickFirst}
      />
      {record && readsRecord(module) && (
        <SourceItem
          title="This record"
          place="The row whose page this is"
          isChosen={source?.kind === "record"}
          onSelect={() => change(connectRecord(notes, record.databaseId))}
        />
      )}
      {module === "habits" && (
        <SourceItem
          title="Days with a daily note"
          place="No setup: every day you wrote one counts"
          isChosen={source?.kind === "daily-notes"}
          onSelect={() => change(connectDailyNotes)}
        />
      )}
      {databases.map(({ databaseId, title, pageTitle, ok, reason }) => (
        <SourceItem
          key={databaseId}
          ownText="both"
          title={title}
          place={pageTitle}
          note={reason}
          isChosen={read.includes(databaseId)}
          disabled={!ok}
          onSelect={() => connect(databaseId)}
        />
      ))}
      {pages.map(({ id, title }) => (
        <SourceItem
          key={id}
          ownText="title"
          title={title || "Untitled"}
          place="To-dos on this page"
          isChosen={source?.kind === "todos" && source.pageId === id}
          onSelect={() => connectPage(id)}
        />
      ))}
      {databases.length + pages.length === 0 && (
        <p className="connect-none">{isSearching ? "No matching databases" : "No databases yet"}</p>
      )}
    </section>
  );
}
