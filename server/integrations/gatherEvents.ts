import type { WebhookEvent } from "../../src/api/contract/integrations.ts";
import type { Id } from "../../src/api/contract/records.ts";
import { soundPage } from "../../src/model/blocks/foreignBlocks.ts";
import { randomTail } from "../../src/model/ids.ts";
import { isPlainObject } from "../../src/model/merge/deepEqual.ts";
import type { Page } from "../../src/model/records.ts";
import { visibleWorkspace } from "../../src/model/visibleWorkspace.ts";
import { pageAddress } from "../documents/pageAddress.ts";
import { parsePage } from "../documents/parsePage.ts";
import { asWorkspace, noDocuments } from "../documents/readWorkspace.ts";
import { systemCodeOf } from "../frame/apiError.ts";
import { second } from "../frame/clock.ts";
import type { ServerContext } from "../frame/context.ts";
import { inTurns } from "../frame/turns.ts";
import { readDocumentText, readPageHead } from "../sync/pageHeads.ts";
import { connectedPages, mostWaiting } from "./integrations.ts";
import { type PageEvent, pageEvents } from "./pageEvents.ts";

/** An integration that is to be told of a change. */
interface Receiver {
  /** Of the row that says so. */
  id: number;
  integration: Id;
  page_ids: string;
}

/** What became of a page between two versions, for all who are to hear of it. */
interface ChangedPage {
  team: Id;
  page: Id;
  before_version: number;
  /** Null for the present one. */
  after_version: number | null;
  receivers: Receiver[];
}

/** A page is compared once it rested so long, or changes for longer than that. */
const rest = 5 * second;
const longestChange = 60 * second;
/** Pages that are compared for an integration before the others have their turn. */
const comparedAtOnce = 200;
/** After so long it is looked anew whose pages changed: nobody waits for all that somebody else has changed. */
const longestRound = second;

/**
 * The changes that are due, by workspace; several integrations may wait for the same one. What lies in the future was
 * noted before the clock was set back.
 */
function findDue({ db, clock }: ServerContext): ChangedPage[][] {
  const rows = db
    .prepare<object, Omit<ChangedPage, "receivers"> & Receiver>(
      `SELECT webhook_pages.*, page_ids FROM integrations JOIN webhook_pages ON webhook_pages.id IN
         (SELECT id FROM webhook_pages WHERE integration = integrations.id
            AND (after_version IS NOT NULL OR last_at <= @now - ${rest} OR first_at <= @now - ${longestChange}
              OR last_at > @now) ORDER BY id LIMIT ${comparedAtOnce})
       WHERE webhook_url IS NOT NULL ORDER BY webhook_pages.id`,
    )
    .all({ now: clock.now() });
  const teams = new Map<Id, Map<string, ChangedPage>>();
  for (const { id, integration, page_ids, team, page, before_version, after_version } of rows) {
    const changes = teams.get(team) ?? new Map<string, ChangedPage>();
    teams.set(team, changes);
    const name = `${page} ${before_version} ${after_version}`;
    const change = changes.get(name) ?? { team, page, before_version, after_version, receivers: [] };
    changes.set(name, change);
    change.receivers.push({ id, integration, page_ids });
  }
  return Array.from(teams.values(), (changes) => [...changes.values()]);
}

/**
 * Compares the pages that changed with what they were, and notes an event for each thing that happened. Workspaces take
 * turns; `onEvents` is told when some have theirs.
 */
export async function gatherEvents(server: ServerContext, onEvents: () => void): Promise<void> {
  const teams = findDue(server);
  const start = performance.now();
  for (let round = 0; teams.some((changes) => round < changes.length); round++) {
    for (const { [round]: changed } of teams) {
      if (server.jobs.isStopping) return;
      if (changed) await compareOrForget(server, changed);
    }
    onEvents();
    if (performance.now() - start > longestRound) return;
  }
}

async function compareOrForget(server: ServerContext, changed: ChangedPage): Promise<void> {
  try {
    await compare(server, changed);
  } catch (error) {
    // A busy disk passes. A page that cannot be read stays so, and must not hold up everybody else's events.
    if (systemCodeOf(error).startsWith("SQLITE_")) throw error;
    server.log.failure("comparing a page", error);
    forgetComparison(server, changed);
  }
}

/** Deletes a comparison, with the states of the page that no other one needs. */
function forgetComparison({ db }: ServerContext, { team, page, receivers }: ChangedPage): void {
  db.transaction(() => {
    for (const { id } of receivers) db.prepare("DELETE FROM webhook_pages WHERE id = ?").run(id);
    db.prepare(
      `DELETE FROM page_states WHERE team = @team AND page = @page AND NOT EXISTS (
         SELECT 1 FROM webhook_pages WHERE team = @team AND page = @page AND version IN (before_version, after_version))`,
    ).run({ team, page });
  })();
}

async function compare(server: ServerContext, changed: ChangedPage): Promise<void> {
  const { db } = server;
  const { team, page: pageId, before_version, after_version, receivers } = changed;
  const after =
    after_version === null ? readPresent(server, changed) : readState(server, changed, after_version);
  const before = readState(server, changed, before_version);
  const [was, is] = [await openPage(pageId, before.text), await openPage(pageId, after.text)];
  const page = is ?? was;
  const above = page && (await openPlaces(server, team, page));
  const told = receivers.filter(({ page_ids }) => {
    const connected = connectedPages({ page_ids });
    return above?.some((id) => connected.has(id));
  });
  const events = told.length > 0 ? await inTurns(pageEvents(withoutSecrets(was), withoutSecrets(is))) : [];
  db.transaction(() => {
    // Somebody changed it just now: then it is looked at again.
    if (after_version === null && readPresent(server, changed).version !== after.version) return;
    forgetComparison(server, changed);
    for (const { integration } of told) if (page) addEvents(server, integration, team, page, events);
  })();
}

interface State {
  version: number;
  text: Buffer | null;
}

function readState({ db }: ServerContext, { team, page }: ChangedPage, version: number): State {
  const text = db
    .prepare<[Id, Id, number], Buffer | null>(
      "SELECT CAST(data AS BLOB) FROM page_states WHERE team = ? AND page = ? AND version = ?",
    )
    .pluck()
    .get(team, page, version);
  return { version, text: text ?? null };
}

function readPresent({ db }: ServerContext, { team, page }: ChangedPage): State {
  const present = db
    .prepare<[Id, Id], State>(
      `SELECT version, iif(deleted, NULL, CAST(data AS BLOB)) AS text FROM docs
       WHERE team = ? AND kind = 'page' AND doc_id = ?`,
    )
    .get(team, page);
  return present ?? { version: 0, text: null };
}

async function openPage(id: Id, text: Buffer | null): Promise<Page | null> {
  const content = text && (await inTurns(parsePage(text)));
  return isPlainObject(content) && !content.enc ? soundPage(id, content) : null;
}

/** The page without what stands on rows behind the notes password. */
function withoutSecrets(page: Page | null): Page | null {
  if (!page) return null;
  const alone = { ...asWorkspace({ name: "" }, noDocuments), pages: { [page.id]: page } };
  return visibleWorkspace(alone, false).pages[page.id] ?? null;
}

/** Nobody puts pages so deep into others. */
const deepestPage = 100;

type PagePlace = Pick<Page, "id" | "parentId" | "passwordLocked" | "template">;

/**
 * The page and those above it, by which integrations reach it; it may just have gone into the trash together with them.
 * Null when it is closed to all of them.
 */
async function openPlaces({ db }: ServerContext, team: Id, page: Page): Promise<Id[] | null> {
  const places: Id[] = [];
  let at: PagePlace | null = page;
  while (at && places.length < deepestPage) {
    if (at.passwordLocked || at.template) return null;
    places.push(at.id);
    const { parentId }: PagePlace = at;
    if (!parentId) break;
    at =
      (await readPageHead(db, team, parentId)) ??
      (await openPage(parentId, readDocumentText(db, team, parentId)?.text ?? null));
  }
  return places;
}

/** Each event of a page repeats them: what is longer would fill the disk. */
const longestTitle = 200;
const longestId = 100;

/** The beginning of a title; no letter is cut in two. */
const shortTitle = (title: string) =>
  Array.from(title.slice(0, 2 * longestTitle))
    .slice(0, longestTitle)
    .join("");

function addEvents(server: ServerContext, integration: Id, team: Id, page: Page, events: PageEvent[]): void {
  const { db, clock } = server;
  const waiting = db
    .prepare<[Id], number>("SELECT count(*) FROM webhook_events WHERE integration = ?")
    .pluck()
    .get(integration);
  const place = { id: page.id, title: shortTitle(page.title), url: pageAddress(server, team, page.id) };
  for (const { type, row } of events.slice(0, Math.max(0, mostWaiting - (waiting ?? 0)))) {
    // Devices make shorter ones.
    if (row && Math.max(row.id.length, row.databaseId.length) > longestId) continue;
    addEvent(server, integration, {
      id: newEventId(),
      type,
      createdAt: clock.now(),
      workspaceId: team,
      page: place,
      ...(row && { row: { ...row, title: shortTitle(row.title) } }),
    });
  }
}

export const newEventId = (): Id => `evt_${randomTail(20)}`;

function addEvent({ db }: ServerContext, integration: Id, event: WebhookEvent): void {
  const { id, type, createdAt } = event;
  db.prepare(
    `INSERT INTO webhook_events (id, integration, type, body, created_at, next_try_at) VALUES (?, ?, ?, ?, ?, ?)`,
  ).run(id, integration, type, JSON.stringify(event), createdAt, createdAt);
}
