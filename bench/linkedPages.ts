/*
 * Makes a workspace of linked pages in which nothing is random: the same count gives the same
 * pages, so runs can be compared. The first pages are the branches, and the remainder of an index
 * divided by their number tells the branch of any page. Parents and most links are chosen so that
 * this remainder stays the same.
 */
import { createColumn, createDatabase } from "../src/model/constructors.ts";
import type { Block, Page } from "../src/model/records.ts";
import { page, paragraph } from "../src/model/workspaceFixture.ts";

/**
 * Months count from zero, so 2 is March.
 */
const start = Date.UTC(2022, 2, 7);
const day = 86_400_000;

const branches =
  "Projects,Marine biology,Garden,Kitchen,Reading list,Travel,Home,Letters,Music,Work,Family,Ideas".split(
    ",",
  );
const things =
  "Interview notes,Price page,Tide tables,Soil test,Lentil soup,Packing list,Insurance,Field trip,Shot list,Companion plants,Sunday table,Trains and tickets,Paint colours,Food webs,Press kit,Seed swap,Quotes to keep,Preserved lemons,Launch morning,Neighbours".split(
    ",",
  );

/** Even, but not in step: each number leads to another page. */
const scatter = (number: number, count: number) => (number * 7919 + (number >> 3) * 104_729) % count;

const mention = (id: string, title: string) => `@[page:${id}|${title}]`;

function readingTable(rows: number): Block {
  const columns = [
    createColumn("Name", "text", { id: "name" }),
    createColumn("Note", "text", { id: "note" }),
  ];
  return createDatabase("Books", columns, "table", {
    id: "books",
    rows: Array.from({ length: rows }, (_, index) => ({
      id: `book_${index}`,
      cells: { name: `${things[index % things.length]} ${index}`, note: "" },
      createdAt: start + index,
      updatedAt: start + index,
    })),
  });
}

/**
 * So many pages in a dozen branches, each with three links: most of them lead to pages of the same branch. Half of
 * the pages stand below others.
 */
export function linkedPages(count: number): Page[] {
  // At most twelve, and fewer in a small workspace: 20 pages have five branches.
  const roots = Math.min(branches.length, Math.ceil(count / 4));
  const idOf = (index: number) => `linked_${index}`;
  const titleOf = (index: number) =>
    index < roots ? (branches[index] as string) : `${things[index % things.length]} ${index}`;
  const parentOf = (index: number) => {
    // With 12 branches, page 1000 scatters over 20 to 5, halved to 2, which gives 24. Its
    // remainder is 4, so its parent is page 28 of the same branch. A parent has a lower index than
    // its child, so no circle can arise.
    const above = roots * Math.floor(scatter(index, Math.max(1, Math.floor(index / roots / 4))) / 2);
    return (index % roots) + above;
  };
  return Array.from({ length: count }, (_, index) => {
    const linked = [1, 2, 3].map((link) => {
      // The factor 3 gives each link of each page a number of its own. With 12 branches, a link
      // from page 100 that falls on 50 is moved to 52, which has the same remainder 4.
      const other = scatter(index * 3 + link, count);
      // One of twenty leads elsewhere.
      return (index + link) % 20 === 0
        ? other
        : Math.min(count - 1, other - (other % roots) + (index % roots));
    });
    const blocks = linked.map((other, line) =>
      paragraph(`${idOf(index)}_${line}`, `More of this stands in ${mention(idOf(other), titleOf(other))}.`),
    );
    // The fifth page also gets a table, if there are more than ten pages. Creation times spread
    // over 1500 days: page 2500 of 5000 comes 750 days after the start.
    return page(idOf(index), index === 4 && count > 10 ? [...blocks, readingTable(12)] : blocks, {
      parentId: index < roots ? null : idOf(parentOf(index)),
      title: titleOf(index),
      createdAt: start + (index * 1500 * day) / count,
      updatedAt: start + (index * 1500 * day) / count,
    });
  });
}
