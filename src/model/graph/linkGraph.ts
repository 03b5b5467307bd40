import { findPage, type PageMap } from "../pageMap.ts";
import { ancestorsOf } from "../pageTree.ts";
import type { Person } from "../people.ts";
import type { DatabaseBlock, Page, Row, Time, Workspace } from "../records.ts";
import { mentionChipPattern } from "../text/mentionChips.ts";
import { isWithheld, visibleWorkspace } from "../visibleWorkspace.ts";
import { bagOf, type ScanBag } from "./scanText.ts";

/** Something that links lead from and to. Ids begin with the kind: "page:<id>", "date:2026-03-01", "web:<host>". */
export interface GraphNode {
  id: string;
  kind: "page" | "database" | "record" | "person" | "date" | "web";
  label: string;
  /** An emoji or another short text; empty for pictures. */
  icon: string;
  /** The page, or the one that holds the database. */
  pageId?: string;
  blockId?: string;
  rowId?: string;
  /** The id of the page at the top of its branch, or "people", "dates" and "web". */
  group: string;
  /** What stands above it, the outermost first. */
  path: readonly string[];
  createdAt: Time;
  updatedAt: Time;
  /** How many different links end and begin here. */
  inbound: number;
  outbound: number;
  /** For pages: it is a daily note, and needs the notes password. */
  daily?: boolean;
  locked?: boolean;
}

export interface GraphLink {
  /** "<kind>:<source>><target>" */
  id: string;
  /** The ids of its nodes. */
  source: string;
  target: string;
  kind: "child" | "link" | "database" | "record" | "relation" | "person" | "date" | "web";
  /** How often it was found. */
  weight: number;
}

/** In the order in which they were found. */
export interface LinkGraph {
  nodes: GraphNode[];
  links: GraphLink[];
}

/** What a graph shows. */
export interface GraphFilters {
  child: boolean;
  link: boolean;
  database: boolean;
  records: boolean;
  person: boolean;
  date: boolean;
  web: boolean;
  /** Also what has no links. */
  orphans: boolean;
  dailyNotes: boolean;
}

export const defaultGraphFilters: GraphFilters = {
  child: true,
  link: true,
  database: true,
  records: true,
  person: false,
  date: false,
  web: false,
  orphans: true,
  dailyNotes: true,
};

const pageNodeId = (pageId: string) => `page:${pageId}`;
const databaseNodeId = (databaseId: string) => `database:${databaseId}`;
const recordNodeId = (rowId: string) => `record:${rowId}`;

const drawnIcon = (icon = "") => (/^(data:|norvi-file:|https?:)/.test(icon) ? "" : icon);

/** The title of a row, with mentions as they read. */
function recordLabel(database: DatabaseBlock, row: Row): string {
  const title = row.cells[database.columns[0]?.id ?? ""];
  if (typeof title !== "string") return "Untitled";
  return title.replace(mentionChipPattern, (_chip, _kind, _value, label = "") => label).trim() || "Untitled";
}

/**
 * What links pages, databases, rows, people, days and web sites of a workspace with each other. What stands behind
 * the notes password links to nothing, also while the notes are open.
 */
export function buildLinkGraph(
  workspace: Workspace,
  people: readonly Pick<Person, "id" | "name">[] = [],
  filters = defaultGraphFilters,
): LinkGraph {
  return new GraphBuilder(visibleWorkspace(workspace, false).pages, people, filters).build();
}

type PendingLink = Pick<GraphLink, "source" | "target" | "kind">;

const linkKinds: readonly GraphLink["kind"][] = [
  ...(["child", "link", "database", "record", "relation", "person", "date", "web"] as const),
];

class GraphBuilder {
  readonly #pages: PageMap;
  readonly #filters: GraphFilters;
  readonly #names: ReadonlyMap<string, string>;
  /** The daily note of each day. */
  readonly #days = new Map<string, string>();
  readonly #nodes: GraphNode[] = [];
  /** Where the nodes stand in the list, by their ids. */
  readonly #places = new Map<string, number>();
  /** By numbers made of their ends and kind: thousands of long ids would take their time. */
  readonly #links = new Map<number, GraphLink>();
  /** Links to rows and databases, which may stand on a page that is still to come. */
  readonly #toRecords: PendingLink[] = [];
  readonly #toDatabases: PendingLink[] = [];

  constructor(pages: PageMap, people: readonly Pick<Person, "id" | "name">[], filters: GraphFilters) {
    this.#pages = pages;
    this.#filters = filters;
    this.#names = new Map(people.map(({ id, name }) => [id, name]));
  }

  build(): LinkGraph {
    const all = Object.values(this.#pages);
    for (const { id, dailyDate } of all) if (dailyDate) this.#days.set(dailyDate, id);
    const shown = this.#filters.dailyNotes ? all : all.filter(({ dailyDate }) => !dailyDate);
    for (const page of shown) this.#addPage(page);
    for (const page of shown) this.#followPage(page);
    for (const link of [...this.#toRecords, ...this.#toDatabases]) this.#link(link);

    const { orphans } = this.#filters;
    const nodes = orphans ? this.#nodes : this.#nodes.filter((node) => node.inbound + node.outbound > 0);
    return { nodes, links: [...this.#links.values()] };
  }

  #find(id: string): GraphNode | undefined {
    return this.#nodes[this.#places.get(id) ?? -1];
  }

  /** The first to find something says what it is called. */
  #add(found: Omit<GraphNode, "inbound" | "outbound">): GraphNode {
    const known = this.#find(found.id);
    if (known) return known;
    const node = { ...found, inbound: 0, outbound: 0 };
    this.#places.set(node.id, this.#nodes.length);
    this.#nodes.push(node);
    return node;
  }

  #link({ source, target, kind }: PendingLink): void {
    const [from, to] = [this.#places.get(source) ?? -1, this.#places.get(target) ?? -1];
    const [sourceNode, targetNode] = [this.#nodes[from], this.#nodes[to]];
    if (from === to || !sourceNode || !targetNode) return;
    const number = (from * 2 ** 22 + to) * linkKinds.length + linkKinds.indexOf(kind);
    const known = this.#links.get(number);
    if (known) {
      known.weight++;
      return;
    }
    this.#links.set(number, { id: `${kind}:${source}>${target}`, source, target, kind, weight: 1 });
    sourceNode.outbound++;
    targetNode.inbound++;
  }

  #addPage(page: Page): void {
    const above = ancestorsOf(this.#pages, page.id).reverse();
    this.#add({
      id: pageNodeId(page.id),
      kind: "page",
      label: page.title || "Untitled",
      icon: drawnIcon(page.icon),
      pageId: page.id,
      group: above[0]?.id ?? page.id,
      path: above.map(({ title }) => title || "Untitled"),
      createdAt: page.createdAt,
      updatedAt: page.updatedAt,
      daily: page.dailyDate !== undefined,
      locked: isWithheld(page),
    });
  }

  #followPage(page: Page): void {
    const node = this.#find(pageNodeId(page.id)) as GraphNode;
    if (this.#filters.child && page.parentId) {
      this.#link({ source: pageNodeId(page.parentId), target: node.id, kind: "child" });
    }
    // Its databases are known, and lead nowhere.
    if (node.locked) return;
    this.#follow(bagOf(page), node, page);
  }

  /** Links a page, database or row with everything that was found in it. */
  #follow({ mentions, databases, linkedPages }: ScanBag, from: GraphNode, page: Page): void {
    const { filters, source } = { filters: this.#filters, source: from.id };
    if (filters.link) {
      for (const id of [...linkedPages, ...mentions.pages]) {
        const isShownAsChild =
          from.kind === "page" && filters.child && findPage(this.#pages, id)?.parentId === page.id;
        if (!isShownAsChild) this.#link({ source, target: pageNodeId(id), kind: "link" });
      }
      for (const id of mentions.records) {
        this.#toRecords.push({ source, target: recordNodeId(id), kind: "link" });
      }
    }
    const { createdAt, updatedAt } = page;
    const linkTo = (kind: "person" | "date" | "web", id: string, label: string, group: string) => {
      const target = `${kind}:${id}`;
      this.#add({ id: target, kind, label, icon: "", group, path: [], createdAt, updatedAt });
      this.#link({ source, target, kind });
    };
    if (filters.person) {
      for (const { id, name } of mentions.people) {
        linkTo("person", id, this.#names.get(id) ?? (name || "Someone"), "people");
      }
    }
    if (filters.date) {
      for (const day of mentions.dates) {
        const note = pageNodeId(this.#days.get(day) ?? "");
        if (this.#find(note)) this.#link({ source, target: note, kind: "date" });
        else linkTo("date", day, day, "dates");
      }
    }
    if (filters.web) for (const site of mentions.sites) linkTo("web", site, site, "web");
    for (const database of databases) this.#followDatabase(database, from, page);
  }

  #followDatabase(database: DatabaseBlock, from: GraphNode, page: Page): void {
    const holder = this.#filters.database ? this.#addDatabase(database, from, page) : from;
    const relations = database.columns.filter(({ type }) => type === "relation");
    for (const row of database.rows) {
      const bag = bagOf(row);
      if (!this.#filters.records) {
        this.#follow(bag, holder, page);
        continue;
      }
      const record = this.#add({
        id: recordNodeId(row.id),
        kind: "record",
        label: recordLabel(database, row),
        icon: drawnIcon(row.icon),
        pageId: page.id,
        blockId: database.id,
        rowId: row.id,
        group: from.group,
        path: [...holder.path, holder.label],
        createdAt: row.createdAt ?? page.createdAt,
        updatedAt: row.updatedAt ?? page.updatedAt,
      });
      this.#link({ source: holder.id, target: record.id, kind: "record" });
      for (const { id } of relations) {
        const related = row.cells[id];
        for (const other of Array.isArray(related) ? related : []) {
          this.#toRecords.push({ source: record.id, target: recordNodeId(other), kind: "relation" });
        }
      }
      this.#follow(bag, record, page);
    }
  }

  #addDatabase(database: DatabaseBlock, from: GraphNode, page: Page): GraphNode {
    const node = this.#add({
      id: databaseNodeId(database.id),
      kind: "database",
      label: database.title || "Untitled database",
      icon: "",
      pageId: page.id,
      blockId: database.id,
      group: from.group,
      path: [...from.path, from.label],
      createdAt: page.createdAt,
      updatedAt: page.updatedAt,
    });
    this.#link({ source: from.id, target: node.id, kind: "database" });
    for (const { type, relationDatabaseId: other } of database.columns) {
      if (type === "relation" && other && other !== database.id) {
        this.#toDatabases.push({ source: node.id, target: databaseNodeId(other), kind: "relation" });
      }
    }
    return node;
  }
}
