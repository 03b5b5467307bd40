/*
 * Judges a pick before the import and gathers what it finds in one PickCheck, which the helpers
 * fill in as they go. Each archive is first tested for being one at all, then its list of entries
 * is read while its data is probed for gaps, and the names are counted. Archives come first, then
 * the part numbers of the picked files, and last the verdicts on the contents, which need the
 * finished counts. A folder without archives is counted by its own paths.
 */
import { addCensus, type EntryCensus, missingParts, summarizeEntries } from "./entryCensus.ts";
import { readFileSlice } from "./fileSlices.ts";
import { formatImportSize } from "./importTexts.ts";
import { listZipEntries } from "./listZipEntries.ts";
import {
  type ImportSource,
  isNestedArchive,
  isUnfinishedDownload,
  partNumber,
  pickedArchives,
} from "./pickedFiles.ts";
import { probeDownloadGaps } from "./probeDownloadGaps.ts";
import { readU32, signatures } from "./zipRecords.ts";

/** Something to know before the import: "block" when importing makes no sense, "warn" when only part comes in. */
export interface ImportIssue {
  level: "block" | "warn";
  title: string;
  detail: string;
}

/**
 * These titles also serve as keys: checkArchives finds the issues it may drop by them, so both
 * places have to use the constants.
 */
const htmlExport = "This is an HTML export";
const emptyExport = "No Notion pages inside";
/** What is said of an archive without pages. */
const noPages = [htmlExport, emptyExport];

export interface PickCheck {
  totalBytes: number;
  issues: ImportIssue[];
  /** The parts of a split export that were seen. */
  parts?: number[];
  /**
   * Stays unset when no names could be counted, for example when the list of entries is lost or
   * the archive holds only further archives.
   */
  contents?: EntryCensus;
  /** The smallest share of an archive that holds data, from 0 to 1. */
  arrived?: number;
}

/** Looks at what was picked without reading it through: a few megabytes of each archive, however large it is. */
export async function checkNotionPick(sources: readonly ImportSource[]): Promise<PickCheck> {
  const check: PickCheck = { totalBytes: sources.reduce((sum, { file }) => sum + file.size, 0), issues: [] };
  // The same array as check.issues, so what checkPickedParts adds lands here too.
  const { issues } = check;
  if (sources.length === 0) {
    issues.push(block("Nothing picked", "Choose the .zip from Notion, or the folder you unzipped it into."));
    return check;
  }
  const archives = pickedArchives(sources);
  // Has to come before the steps below, since it fills check.contents and check.parts.
  issues.push(...(await checkArchives(archives, check)));
  checkPickedParts(sources, archives, check);
  if (archives.length === 0) check.contents = summarizeEntries(sources.map(({ path }) => path));
  // Read only now, because the steps above put a new census into check.
  const { contents } = check;
  // A folder with a.md and b/c.md has two pages but no name in Notion's manner, so it gets the
  // warning and can still be imported.
  if (contents && !isWithoutPages(contents) && contents.named === 0)
    issues.push(
      warn(
        "This does not look like a Notion export",
        "The files are not named as Notion names them. The pages come in, but not the folders they are in, and links like [[this]] stay text.",
      ),
    );
  // For archives checkEntries has already told of missing pages, so this speaks of folders alone.
  if (archives.length === 0 && contents && isWithoutPages(contents))
    issues.push(
      block(
        "No Notion pages in this folder",
        "Pick the folder you unzipped Notion's “Markdown & CSV” export into.",
      ),
    );
  return check;
}

/** Checks one archive after the other. One part of a split export may hold nothing but pictures. */
async function checkArchives(archives: readonly ImportSource[], check: PickCheck): Promise<ImportIssue[]> {
  // Whether an issue counts is known only after the last archive, so each is kept together with
  // whether its file is a numbered part.
  const findings: { issue: ImportIssue; isOfPart: boolean }[] = [];
  for (const { file, path } of archives) {
    const issues: ImportIssue[] = [];
    await checkNotionArchive(file, issues, check);
    findings.push(...issues.map((issue) => ({ issue, isOfPart: partNumber(path) !== null })));
  }
  const hasPages = check.contents !== undefined && !isWithoutPages(check.contents);
  // If part 1 holds only a.png and part 2 a page, the complaint about part 1 is dropped. It stays
  // when no archive has pages, or when the file is not a part.
  return findings
    .filter(({ issue, isOfPart }) => !(hasPages && isOfPart && noPages.includes(issue.title)))
    .map(({ issue }) => issue);
}

/** Whether all parts of a split export were picked. */
function checkPickedParts(
  sources: readonly ImportSource[],
  archives: readonly ImportSource[],
  check: PickCheck,
): void {
  // These numbers come from the names of the picked files; checkEntries looks for parts inside an
  // archive.
  const parts = partsAmong(archives.map(({ path }) => path));
  if (parts.length === 0) return;
  check.parts = [...(check.parts ?? []), ...parts];
  const missing = missingParts(parts);
  // A gap shows only below the highest number: part 2 alone lacks part 1, while part 1 alone lacks
  // nothing. The second case therefore gets a milder warning, and only if nothing else was picked.
  if (missing.length > 0)
    check.issues.push(
      warn(
        "Parts are missing",
        `Part ${missing.join(", ")} of this export was not picked. Select all the part files together.`,
      ),
    );
  else if (parts.length === 1 && sources.length === 1)
    check.issues.push(
      warn(
        "Only one part",
        "This file is one part of a split export. If Notion gave you more parts, pick them all together.",
      ),
    );
}

/** Checks one archive: adds to the issues, and to what is known of the export. */
export async function checkNotionArchive(file: File, issues: ImportIssue[], check: PickCheck): Promise<void> {
  // A refusal ends the check, so such a file adds nothing to the counts and gets no second issue.
  const refusal = await refuseNoArchive(file);
  if (refusal) {
    issues.push(refusal);
    return;
  }
  const [names, { gaps, firstGap, arrived }] = await Promise.all([
    listZipEntries(file),
    probeDownloadGaps(file),
  ]);
  // Gaps go before a missing list: a file with both gets one warning, the one that says how much
  // arrived.
  if (gaps > 0) {
    // Starts from 1 and keeps the worst archive: shares of 0.9 and 0.5 leave 0.5.
    check.arrived = Math.min(check.arrived ?? 1, arrived);
    issues.push(
      warn(
        "The download did not finish",
        `About ${Math.round(arrived * 100)}% of the file (${formatImportSize(file.size)}) arrived; the rest is empty space a download manager set aside. Ruvel can import what comes before the first gap (about ${formatImportSize(firstGap)}). For everything, download the export again, ideally without a download accelerator.`,
      ),
    );
  } else if (!names) {
    issues.push(
      warn(
        "The end of the file is missing",
        `“${file.name}” stops before the end of the archive, so the download was cut short. Ruvel will import everything up to the break; download it again for the rest.`,
      ),
    );
  }
  // Also reached when there are gaps, since the list at the end can have arrived although data
  // before it is empty.
  if (names) checkEntries(file.name, names, issues, check);
}

/** What speaks against a file being an archive at all. */
async function refuseNoArchive(file: File): Promise<ImportIssue | null> {
  // The name is judged before the content, as a download under way may already begin like a proper
  // archive.
  if (isUnfinishedDownload(file.name))
    return block(
      "Still downloading",
      `“${file.name}” is a download that has not finished. Wait for it to complete, then pick the .zip.`,
    );
  if (file.size === 0)
    return block(
      "The file is empty",
      `“${file.name}” has no data. Download the export from Notion's email again.`,
    );
  const start = await readFileSlice(file, 0, 512);
  // Fewer than four bytes cannot hold a signature; 0 stands for none and lets the file fall
  // through to the refusals below.
  const signature = start.length < 4 ? 0 : readU32(start, 0);
  if (signature === signatures.localHeader) return null;
  // Markup begins with < and JSON with {, perhaps after blank space. The decoder replaces invalid
  // bytes and does not throw, so any binary file can be tested this way.
  if (/^\s*[<{]/.test(new TextDecoder().decode(start)))
    return block(
      "This is a web page, not an export",
      "The download link most likely expired, so the browser saved an error page. Notion's export links last a few days: request a new export.",
    );
  // An archive without entries has no local header and begins with its end record.
  if (signature === signatures.endRecord)
    return block("The zip is empty", "Notion exported nothing. Check the export settings and try again.");
  return block(
    "Not a .zip file",
    `“${file.name}” is not a zip archive. Pick the .zip that Notion's email links to.`,
  );
}

/** What the list of an archive's entries tells of the export. */
function checkEntries(
  archiveName: string,
  names: readonly string[],
  issues: ImportIssue[],
  check: PickCheck,
): void {
  // For an export that holds its parts as archives: with x-Part-1.zip and x-Part-3.zip inside,
  // part 2 is reported.
  const parts = partsAmong(names);
  if (parts.length > 0) {
    check.parts = [...(check.parts ?? []), ...parts];
    const missing = missingParts(parts);
    if (missing.length > 0)
      issues.push(
        warn(
          "Parts are missing",
          `This export is split into parts, and part ${missing.join(", ")} is not inside it. Pages in that part will not come in.`,
        ),
      );
    // The pages are within those parts, so counting the outer names would wrongly find none.
    return;
  }
  const contents = summarizeEntries(names);
  // An export that somebody packed once more shows its pages only when it is read.
  if (isWithoutPages(contents) && names.some(isNestedArchive)) return;
  // Added even without pages, so that pictures of one part count and checkArchives can judge the
  // sum of all archives.
  check.contents = addCensus(check.contents, contents);
  if (!isWithoutPages(contents)) return;
  // One .htm or .html name among the entries is enough to speak of an HTML export; pictures alone
  // get the other message.
  issues.push(
    names.some((name) => /\.html?$/i.test(name))
      ? block(
          htmlExport,
          "Ruvel reads Notion's “Markdown & CSV” export. In Notion: Settings → Export all workspace content → Export format: Markdown & CSV, with “Include subpages” and files.",
        )
      : block(
          emptyExport,
          `“${archiveName}” has no pages or databases. Export from Notion as “Markdown & CSV”.`,
        ),
  );
}

const partsAmong = (paths: readonly string[]) => paths.map(partNumber).filter((number) => number !== null);

/**
 * A database alone is worth importing; pictures and videos alone are not.
 */
const isWithoutPages = ({ pages, databases }: EntryCensus) => pages + databases === 0;

const block = (title: string, detail: string): ImportIssue => ({ level: "block", title, detail });
const warn = (title: string, detail: string): ImportIssue => ({ level: "warn", title, detail });
