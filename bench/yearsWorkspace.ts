import { createColumn, createDatabase } from "../src/model/constructors.ts";
import type { Block, DatabaseBlock, Page, TrashEntry, Workspace } from "../src/model/records.ts";
import { page, paragraph, workspace } from "../src/model/workspaceFixture.ts";

/** How much somebody has written, and how much of it stands in one table. */
export interface Extent {
  pages: number;
  rootPages: number;
  rows: number;
  trashed: number;
}

/** Five years of daily writing: 400,000 blocks and 77 MB of JSON. */
export const fiveYears: Extent = { pages: 20_000, rootPages: 600, rows: 30_000, trashed: 2000 };
/** What the same person had after some weeks. */
export const someWeeks: Extent = { pages: 500, rootPages: 15, rows: 750, trashed: 50 };

const blocksAPage = 20;
const blocksATrashedPage = 30;
const start = Date.UTC(2021, 0, 4);
const day = 86_400_000;
const words =
  "the garden needs water before noon and we talked about what comes next for every house that my brother saw in spring letter by letter until nothing was left of it but a short note on paper".split(
    " ",
  );

const sentences = Array.from({ length: 997 }, (_, number) => {
  const chosen = Array.from({ length: 15 }, (_, place) => words[(number * 31 + place * 7) % words.length]);
  return chosen.join(" ");
});

/** The same words for the same number, and hardly ever again. */
const text = (number: number) => `${sentences[number % sentences.length]} ${number}.`;

const lines = (pageId: string, count: number, number: number): Block[] =>
  Array.from({ length: count }, (_, line) =>
    paragraph(`${pageId}_${line}`, text(number * blocksAPage + line)),
  );

/** A tree in which each top-level page holds as many others, all of them linked from it. */
function writtenPages({ pages, rootPages }: Extent): Page[] {
  const all = Array.from({ length: pages }, (_, index) => {
    const parentId = index < rootPages ? null : `page_${index % rootPages}`;
    const id = `page_${index}`;
    const time = start + index * (day / 12);
    return page(id, lines(id, blocksAPage - 1, index), {
      parentId,
      title: `Note ${index}`,
      createdAt: time,
      updatedAt: time,
    });
  });
  for (const { id, parentId } of all) {
    const parent = parentId === null ? undefined : all[Number(parentId.slice(5))];
    parent?.blocks.push({ id: `link_${id}`, type: "page", pageId: id });
  }
  return all;
}

/** A table of tasks, some of them with a text of their own. */
function taskTable(count: number): DatabaseBlock {
  const columns = [
    createColumn("Name", "text", { id: "name" }),
    createColumn("Note", "text", { id: "note" }),
    createColumn("Status", "status", { id: "status", options: ["Not started", "In progress", "Done"] }),
    createColumn("Due", "date", { id: "due" }),
    createColumn("Hours", "number", { id: "hours" }),
  ];
  const rows = Array.from({ length: count }, (_, index) => ({
    id: `row_${index}`,
    cells: {
      name: text(index),
      note: text(index + 7).repeat(2),
      status: columns[2]?.options?.[index % 3],
      due: new Date(start + (index % 2000) * day).toISOString().slice(0, 10),
      hours: index % 40,
    },
    createdAt: start + index * 1000,
    updatedAt: start + index * 1000,
    number: index + 1,
  }));
  return createDatabase("Tasks", columns, "table", { id: "tasks", rows, nextRowNumber: count + 1 });
}

function trashed(count: number): TrashEntry[] {
  return Array.from({ length: count }, (_, index) => {
    const id = `trashed_${index}`;
    const thrownAway = page(id, lines(id, blocksATrashedPage, index), { title: text(index) });
    return { page: thrownAway, descendants: [], rootIndex: 0, trashedAt: start + (count - index) * day };
  });
}

/** The notes of somebody who writes every day; the same at each call. */
export function yearsWorkspace(extent: Extent = fiveYears): Workspace {
  const tasks = page("tasks_page", [taskTable(extent.rows)], { title: "All tasks" });
  return workspace([...writtenPages(extent), tasks], { name: "Notes", trash: trashed(extent.trashed) });
}
