/*
 * Sums up a finished import: a success box with counts and the page that holds everything, then
 * whatever went wrong or was left out. The counts come from `result`, the shortcomings from
 * `report`. The warning depends on `report.incomplete`, while the list of missing links depends
 * only on `report.missing`, so either can appear without the other.
 */
import { archiveStopMessage } from "../archive/importTexts.ts";
import { baseName } from "../fileNames.ts";
import type { ImportResult } from "../importTypes.ts";
import type { ImportReport } from "../run/runNotionImport.ts";
import { pluralize } from "./countedWords.ts";
import { ImportBox } from "./ImportBox.tsx";

/**
 * Limits the rows drawn for missing links; the rest are only counted. With 250 targets, 200 are
 * listed and the last line says "…and 50 more".
 */
const mostListed = 200;

/** What came in, and an honest list of what did not. */
export function DoneStep({ result, report }: { result: ImportResult; report: ImportReport }) {
  // Databases and files are mentioned only above zero, pictures even at zero. The joining words
  // follow from that: "3 pages and 2 pictures" without files, but "3 pages, 2 pictures and 4
  // files" with them.
  const { pages, rootPageId, databases, records, images, files } = result;
  // Each count is a text of its own, as the translation needs it.
  return (
    <>
      <ImportBox kind="success">
        <p>
          <strong>
            {"Imported "}
            <span>{pluralize(Object.keys(pages).length, "page")}</span>
          </strong>
          {databases > 0 && (
            <>
              {", "}
              <span>{pluralize(databases, "database")}</span>
              {" with "}
              <span>{pluralize(records, "record")}</span>
            </>
          )}
          {files > 0 ? ", " : " and "}
          <span>{pluralize(images, "picture")}</span>
          {files > 0 && (
            <>
              {" and "}
              <span>{pluralize(files, "file")}</span>
            </>
          )}
        </p>
        <p>
          {"They are under “"}
          <bdi dir="auto">{pages[rootPageId]?.title}</bdi>
          {"” in the sidebar."}
        </p>
      </ImportBox>
      {report.incomplete && <Incomplete report={report} />}
      <LeftOutFiles report={report} />
      {report.missing.length > 0 && <MissingLinks targets={report.missing} />}
    </>
  );
}

function Incomplete({ report }: { report: ImportReport }) {
  const { archives, missing } = report;
  // Without a stop message its paragraph is dropped. The other reasons are conditional too, and
  // only the heading and the closing advice are always there.
  const stopMessage = archiveStopMessage(report);
  return (
    <ImportBox kind="warn" isAlert>
      <strong>Some of your Notion did not come in</strong>
      {stopMessage && <p>{stopMessage}</p>}
      {missing.length > 0 && (
        <p>
          <span>{pluralize(missing.length, "linked page or picture", "linked pages and pictures")}</span>
          {" were not in the download."}
        </p>
      )}
      {archives.some(({ checksumFailures }) => checksumFailures.length > 0) && (
        <p>Some files failed their integrity check and may be damaged.</p>
      )}
      <p>
        Download the export again from Notion, then import it into a fresh page; this import stays as it is.
      </p>
    </ImportBox>
  );
}

function LeftOutFiles({ report: { skipped, notStored, unplaced } }: { report: ImportReport }) {
  // Brings both lists into one shape. Skipped files carry their own singular and plural words,
  // whereas those not stored are counted as pictures. Count and reason together form the React key
  // below, so they should differ between groups.
  const groups = [
    ...skipped.map(({ count, kind, kinds, reason }) => ({ files: pluralize(count, kind, kinds), reason })),
    ...notStored.map(({ count, reason }) => ({ files: pluralize(count, "picture"), reason })),
  ];
  // Unplaced pages alone are enough to show the box, even though they were imported.
  if (groups.length === 0 && unplaced === 0) return null;
  return (
    <ImportBox kind="info">
      <strong>Left out</strong>
      {groups.map(({ files, reason }) => (
        <p key={files + reason}>
          <span>{files}</span>
          {": "}
          <span>{reason}</span>
        </p>
      ))}
      {unplaced > 0 && (
        <p>
          <span>{pluralize(unplaced, "page")}</span>
          {" had no clear place and sit under the import's first page."}
        </p>
      )}
    </ImportBox>
  );
}

function MissingLinks({ targets }: { targets: readonly string[] }) {
  // Zero or negative when everything fits, and then the closing line is not drawn.
  const more = targets.length - mostListed;
  // Names lose the blank and 32 hex digits right before their extension, so "Plan", a blank, such
  // an id and ".md" read "Plan.md". A name without an extension keeps its id.
  return (
    <details className="import-missing">
      <summary>Show what is missing</summary>
      <ul>
        {targets.slice(0, mostListed).map((target) => (
          <li key={target}>
            <bdi dir="auto">{baseName(target).replace(/ [0-9a-f]{32}(?=\.[^.]*$)/i, "")}</bdi>
          </li>
        ))}
      </ul>
      {more > 0 && <p>{`…and ${more.toLocaleString()} more`}</p>}
    </details>
  );
}
