/*
 * Builds a small export in memory, as a list of paths with their content. A page or database has
 * one path without an ending, which serves as its folder and, with .md, .csv or _all.csv behind
 * it, as the name of its files. Links in the texts are computed from the same paths, so that they
 * match the files that sampleExport lists. sampleExportParts divides that list over two archives.
 */
import { base64ToBytes } from "../../model/bytes.ts";
import { dirName } from "./fileNames.ts";

/*
 * A “Markdown & CSV” export of a small workspace, as Notion writes it: a home page with everything that pages
 * hold, databases with their twin files, relations and row pages, two databases of one name, an Arabic page,
 * and dates of both interface languages.
 */

/** A file of the export. */
export interface SampleFile {
  /**
   * Counted from the root of the archive, with names as they are; only links are percent-encoded.
   */
  path: string;
  /**
   * Text stays a string, even for the PDF and the zip; the pictures are given as bytes.
   */
  content: string | Uint8Array;
}

/** A picture of two hills. */
const picture = base64ToBytes(
  "iVBORw0KGgoAAAANSUhEUgAAADAAAAAbCAIAAAC1C5slAAAAy0lEQVR42u3O2QnCQBSF4VOfZViBFViAVViJu+KuKGRX3BV3xQL0KYSESSaZ" +
    "BM6D8D1dmDM/PlqFCt5alQpeWo0KnnqdCh56gwruepMKbkaLCq5GmwouRocKzmaXCk5mjwqOVp8KDtaACvbWkAp29ig7xXLJS+YJtvY4Xb4I" +
    "EdFzbOxJKiQ7gnw7+J3WzlRF4hQvdw3e68qZyUulIwjB03IxD5dRijDIlSvkQyh+LJpF3A71svA1qKTEypLcgUpEZF+Ch1kFJfYPivIFcVCs" +
    "A/ohDZ4AAAAASUVORK5CYII=",
);
/**
 * Has a catalog but no pages.
 */
const pdf =
  "%PDF-1.4\n1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj\n2 0 obj<</Type/Pages/Kids[]/Count 0>>endobj\n";

/** A name as Notion gives it to files and folders: cut, and with an id of 32 digits behind it. */
function exportName(title: string, number: number): string {
  // Trimming comes after the cut, which may end on a space and would then leave two before the id.
  const cut = title
    .replace(/[/:?*]/g, " ")
    .slice(0, 50)
    .trim();
  // Five digits of the number and 27 fixed ones make 32: "Tasks" with number 2 becomes "Tasks
  // 00002c0ffee1234567890abcdef12345". Things of one title differ by the number alone, so numbers
  // must not repeat among them, and above 99999 the id would grow too long.
  return `${cut} ${`${number}`.padStart(5, "0")}c0ffee1234567890abcdef12345`;
}

/** A relative link as it stands in a page: each name is percent-encoded. */
function linkTo(from: string, to: string): string {
  // Splitting an empty folder name gives one empty string, which would count as a folder if it
  // were not filtered out.
  const base = dirName(from).split("/").filter(Boolean);
  const target = to.split("/");
  // Drops the folders that both paths begin with. From the table of tasks to the page of a
  // project, the home folder falls away and only the projects folder and the file name remain.
  while (base.length > 0 && base[0] === target[0]) {
    base.shift();
    target.shift();
  }
  // Goes up once for each folder left in base, then down by the names. encodeURIComponent leaves
  // parentheses alone, so the link to the terrace picture has a pair of them inside the
  // parentheses of the Markdown link.
  return [...base.map(() => ".."), ...target.map(encodeURIComponent)].join("/");
}

/**
 * A cell with a quote, comma or line break is put in quotes and its own quotes are doubled: Print
 * test, "large" becomes "Print test, ""large""".
 */
const quoted = (cell: string) => (/[",\n]/.test(cell) ? `"${cell.replaceAll('"', '""')}"` : cell);
/** Notion begins its tables with a byte-order mark. */
const csv = (rows: readonly (readonly string[])[]) =>
  `\uFEFF${rows.map((row) => row.map(quoted).join(",")).join("\n")}`;

interface SampleRow {
  /**
   * Becomes part of the id in the file name of the row's page, so links to the row need the same
   * number.
   */
  number: number;
  /**
   * In the order of the header, with the title first.
   */
  cells: readonly string[];
  body?: string;
}

/** A database's two tables, and a page for each row with its filled properties on top. */
function databaseFiles(path: string, header: readonly string[], rows: readonly SampleRow[]): SampleFile[] {
  const table = rows.map(({ cells }) => cells);
  const pages = rows.map(({ number, cells, body = "" }) => {
    // The title is taken off for the heading, so the first value belongs to the second column,
    // hence index + 1 below. An empty cell leaves no line on the page.
    const [title = "", ...values] = cells;
    const properties = values.flatMap((value, index) => (value ? `${header[index + 1]}: ${value}` : []));
    // Only the file is called Untitled. The heading of a nameless row stays empty, as with row 16
    // of the tasks.
    return {
      path: `${path}/${exportName(title || "Untitled", number)}.md`,
      content: `# ${title}\n\n${properties.join("\n")}\n\n${body}`,
    };
  });
  // A row is left out of the plain table if one of its cells is exactly "Done". Of the six tasks
  // four remain there, and of the handbook's second list nothing but the header, so only the _all
  // table is complete.
  return [
    // The plain table shows what the current view does, here without finished tasks.
    { path: `${path}.csv`, content: csv([header, ...table.filter((cells) => !cells.includes("Done"))]) },
    { path: `${path}_all.csv`, content: csv([header, ...table]) },
    ...pages,
  ];
}

const home = exportName("Lantern studio", 1);
const tasks = `${home}/${exportName("Tasks", 2)}`;
const projects = `${home}/${exportName("Projects", 3)}`;
const handbook = `${home}/${exportName("Handbook", 4)}`;
/**
 * This list and the next have the same title and the same folder, and the home page has a third
 * Tasks one level up. Only the 5 and the 6 in the ids keep their files apart.
 */
const handbookTasks = `${handbook}/${exportName("Tasks", 5)}`;
const otherHandbookTasks = `${handbook}/${exportName("Tasks", 6)}`;
/**
 * Longer than the 50 characters that exportName keeps: the file name breaks off at "moved the
 * studio fr", while the page's heading has the whole title.
 */
const longTitle =
  "Everything we learned while we moved the studio from the old harbour to the house on the hill";
const longPage = `${handbook}/${exportName(longTitle, 7)}`;
const arabicPage = `${home}/${exportName("ملاحظات الاجتماع", 8)}`;
const arabicTasks = `${arabicPage}/${exportName("المهام", 9)}`;

/**
 * Links to projects are made from these titles and numbers, but the files are named after the
 * cells in projectTable. The titles have to agree in both places, or the links lead to no file.
 */
const projectRows = [
  { number: 31, title: "Website relaunch" },
  { number: 32, title: "Autumn catalogue" },
  { number: 33, title: "Café, garden & terrace" },
];
/**
 * Has to give the same path that databaseFiles gives to the page of a row.
 */
const rowPath = (folder: string, { title, number }: { title: string; number: number }) =>
  `${folder}/${exportName(title, number)}.md`;

/** A relation's cell: the linked rows by name, each with its file. */
const related = (...indexes: number[]) =>
  indexes
    .map((index) => projectRows[index])
    .filter((row) => row !== undefined)
    .map((row) => `${row.title} (${linkTo(`${tasks}.csv`, rowPath(projects, row))})`)
    .join(", ");

/**
 * Gathers awkward cases: a table row with two cells under three columns, an escaped bar, code
 * whose signs look like formatting, and dates in two spellings. The old price list is linked, but
 * sampleExport has no such page. Lines of mere spaces inside the list are part of the content and
 * must survive formatting. A backslash that the page should contain is written twice here.
 */
const homeText = `# Lantern studio

<aside>
<img src="https://app.example.com/icons/lantern_yellow.svg" alt="" width="40px" />

Welcome! Everything about the studio starts here.

- Ask **Noor** for keys
- The door closes at 18:00

</aside>

Our next open day is @March 14, 2026 10:00 AM → March 15, 2026 4:00 PM, the one after that @2026/09/12.

## Where things are

[Handbook](${linkTo(`${home}.md`, `${handbook}.md`)})

[ملاحظات الاجتماع](${linkTo(`${home}.md`, `${arabicPage}.md`)})

[Tasks](${linkTo(`${home}.md`, `${tasks}.csv`)})

Read [the handbook](${linkTo(`${home}.md`, `${handbook}.md`)}) before you touch [Website relaunch](${linkTo(`${home}.md`, rowPath(projects, projectRows[0] as { title: string; number: number }))}).

![The view from the terrace](${linkTo(`${home}.md`, `${home}/Terrace (evening).png`)})

[Budget 2026.pdf](${linkTo(`${home}.md`, `${home}/Budget 2026.pdf`)})

[source.zip](${linkTo(`${home}.md`, `${home}/source.zip`)})

[Old price list](Old%20price%20list%2000099c0ffee1234567890abcdef12345.md)

---

## Ideas

- [x]  Paint the door
- [ ]  Order lamps
    - [ ]  Ask for samples
- Colours we like
    - Sand
        
        It fits the floor.
        
    - <mark>Amber</mark> and <u>rust</u>
1. Measure
2. Cut

> Light is a material.
> 

| Lamp | Watts | Price |
| --- | :---: | ---: |
| Aurora | 12 | **€90** |
| Nib \\| small | 4 |

<details>
<summary><h3>Notes on light</h3></summary>

The brightness falls with the square of the distance: $E = \\frac{I}{r^2}$.

$$
E = \\frac{I \\cdot \\cos\\theta}{r^2}
$$

</details>

\`\`\`python
def __init__(self, watts=12):
    self.watts = watts
\`\`\`

Run \`lamp --all && lamp __init__\` once a week.

[https://www.youtube.com/watch?v=dQw4w9WgXcQ](https://www.youtube.com/watch?v=dQw4w9WgXcQ)

[How lamps are made](https://example.com/lamps)

<!-- comment: 4f1c -->
`;

/**
 * Cells are matched to these names by position, so each row lists all eight and uses an empty
 * string for what is not filled in.
 */
const taskHeader = ["Name", "Status", "Due", "Tags", "Urgent", "Hours", "Project", "Attachment"];
/**
 * Two rows are called Weekly sync, so only the id separates their pages. The body of row 11 has a
 * line that looks like a property. Row 14 is related to a project with a comma in its name, so a
 * relation cannot simply be split at commas. The attachment of row 12 names the row's folder
 * without an id, while the picture's path has the id.
 */
const taskRows: SampleRow[] = [
  {
    number: 11,
    cells: ["Choose a typeface", "Done", "January 5, 2026", "design, web", "No", "3", related(0), ""],
    body: "We took the one with the *open* counters.\n\nStatus: decided by all of us.",
  },
  {
    number: 12,
    cells: [
      "Photograph the lamps",
      "In progress",
      "January 12, 2026 9:30 AM",
      "photo",
      "Yes",
      "6.5",
      related(0, 1),
      "Photograph%20the%20lamps/Setup.png",
    ],
    body: "- [x]  Rent lights\n- [ ]  Clear the table",
  },
  {
    number: 13,
    cells: ["Weekly sync", "Not started", "January 14, 2026 → January 15, 2026", "team", "No", "", "", ""],
    body: "Notes of the first week",
  },
  {
    number: 14,
    cells: ["Weekly sync", "Done", "January 7, 2026", "team, web", "No", "1", related(2), ""],
    body: "Notes of the second week",
  },
  {
    number: 15,
    cells: ['Print test, "large"', "Not started", "", "design, photo", "No", "", related(1), ""],
  },
  { number: 16, cells: ["", "Not started", "", "", "No", "", "", ""], body: "A thought without a name" },
];

const projectHeader = ["Project", "Stage", "Deadline", "Contact", "Website"];
/**
 * The cast only tells the compiler that there are three numbers. With a project fewer, one of them
 * would be undefined at run time.
 */
const [website, catalogue, cafe] = projectRows.map(({ number }) => number) as [number, number, number];
/**
 * No project has a cell "Done", so both tables of this database hold the same three rows.
 */
const projectTable: SampleRow[] = [
  {
    number: website,
    cells: ["Website relaunch", "Active", "2026/03/01", "noor@example.com", "https://example.com"],
    body: "The plan stands in the table of tasks.",
  },
  { number: catalogue, cells: ["Autumn catalogue", "Planned", "2026/08/15", "sam@example.com", ""] },
  { number: cafe, cells: ["Café, garden & terrace", "Active", "2026/05/20", "", "https://example.org/cafe"] },
];

/** Every file of the sample, in the order of the archive. */
export function sampleExport(): SampleFile[] {
  // The title and number in the path of Setup.png repeat those of task 12, which places the
  // picture in the folder named like that row's page.
  return [
    { path: `${home}.md`, content: homeText },
    { path: `${home}/Terrace (evening).png`, content: picture },
    { path: `${home}/Budget 2026.pdf`, content: pdf },
    { path: `${home}/source.zip`, content: "PK: an archive that somebody attached" },
    ...databaseFiles(tasks, taskHeader, taskRows),
    { path: `${tasks}/${exportName("Photograph the lamps", 12)}/Setup.png`, content: picture },
    ...databaseFiles(projects, projectHeader, projectTable),
    {
      path: `${handbook}.md`,
      content: `# Handbook\n\n[${longTitle}](${linkTo(`${handbook}.md`, `${longPage}.md`)})\n\nTwo lists of tasks belong to this page.\n`,
    },
    {
      path: `${longPage}.md`,
      content: `# ${longTitle}\n\nPack the lamps **last **, and carry them yourself.\n`,
    },
    ...databaseFiles(
      handbookTasks,
      ["Name", "State"],
      [
        { number: 51, cells: ["Water the plants", "Open"], body: "Both of them." },
        { number: 52, cells: ["Lock the door", "Done"], body: "Twice." },
      ],
    ),
    ...databaseFiles(
      otherHandbookTasks,
      ["Name", "State"],
      [{ number: 61, cells: ["Water the plants", "Done"], body: "Only the fern." }],
    ),
    {
      path: `${arabicPage}.md`,
      content: `# ملاحظات الاجتماع\n\nاتفقنا على **اللون الدافئ** للواجهة.\n\n[المهام](${linkTo(`${arabicPage}.md`, `${arabicTasks}.csv`)})\n`,
    },
    ...databaseFiles(
      arabicTasks,
      ["الاسم", "الحالة", "الموعد"],
      [
        { number: 91, cells: ["طلب المصابيح", "قيد التنفيذ", "2026/02/03"], body: "اتصل بالمورّد أولًا." },
        { number: 92, cells: ["تجهيز المعرض", "لم تبدأ", "2026/02/20"] },
      ],
    ),
  ];
}

/** The sample as Notion packs large exports: archives of its parts, to be put into one archive. */
export function sampleExportParts(): { path: string; content: SampleFile[] }[] {
  const files = sampleExport();
  // Rounded up, so the first part gets the extra file of an odd count. The 32 files split into 16
  // and 16, which cuts through the projects: both tables and the first row page are in part 1, the
  // other two row pages in part 2. Neither part can be understood alone.
  const middle = Math.ceil(files.length / 2);
  return [files.slice(0, middle), files.slice(middle)].map((content, index) => ({
    path: `ExportBlock-3f2a8c1e-Part-${index + 1}.zip`,
    content,
  }));
}
