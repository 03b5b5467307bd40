import type { WebhookEvent } from "../../src/api/contract/integrations.ts";
import type { Id, Ms } from "../../src/api/contract/records.ts";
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

interface ChangedPage {
  id: number;
  integration: Id;
  team: Id;
  page: Id;
  before_version: number;
  after_version: number | null;
  page_ids: string;
}

/** A page is compared once it rested so long, or changes for longer than that. */
const rest = 5 * second;
const longestChange = 60 * second;
/** Pages that are compared for an integration before the others have their turn. */
const comparedAtOnce = 200;

/** Compares the pages that changed with what they were, and notes an event for each thing that happened. */
export async function gatherEvents(server: ServerContext): Promise<void> {
  const { db, clock, jobs, log } = server;
  const now = clock.now();
  const due = db
    .prepare<[Ms, Ms], ChangedPage>(
      `SELECT webhook_pages.*, page_ids FROM integrations JOIN webhook_pages ON webhook_pages.id IN
         (SELECT id FROM webhook_pages WHERE integration = integrations.id
            AND (after_version IS NOT NULL OR last_at <= ? OR first_at <= ?) ORDER BY id LIMIT ${comparedAtOnce})
       WHERE webhook_url IS NOT NULL ORDER BY webhook_pages.id`,
    )
    .all(now - rest, now - longestChange);
  for (const changed of due) {
    if (jobs.isStopping) return;
    try {
      await compare(server, changed);
    } catch (error) {
      // A busy disk passes. A page that cannot be read stays so, and must not hold up everybody else's events.
      if (systemCodeOf(error).startsWith("SQLITE_")) throw error;
      log.failure("comparing a page", error);
      forgetComparison(server, changed);
    }
  }
}

/** Deletes a comparison, with the states of the page that no other one needs. */
function forgetComparison({ db }: ServerContext, { id, team, page }: ChangedPage): void {
  db.transaction(() => {
    db.prepare("DELETE FROM webhook_pages WHERE id = ?").run(id);
    db.prepare(
      `DELETE FROM page_states WHERE team = @team AND page = @page AND NOT EXISTS (
         SELECT 1 FROM webhook_pages WHERE team = @team AND page = @page AND version IN (before_version, after_version))`,
    ).run({ team, page });
  })();
}

async function compare(server: ServerContext, changed: ChangedPage): Promise<void> {
  const { db } = server;
  const { integration, team, page: pageId, before_version, after_version } = changed;
  const after =
    after_version === null ? readPresent(server, changed) : readState(server, changed, after_version);
  const before = readState(server, changed, before_version);
  const [was, is] = [await openPage(pageId, before.text), await openPage(pageId, after.text)];
  const page = is ?? was;
  const isReached = page !== null && (await reaches(server, changed, page));
  const events = isReached ? await inTurns(pageEvents(withoutSecrets(was), withoutSecrets(is))) : [];
  db.transaction(() => {
    // Somebody changed it just now: then it is looked at again.
    if (after_version === null && readPresent(server, changed).version !== after.version) return;
    forgetComparison(server, changed);
    if (page) addEvents(server, integration, team, page, events);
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

/** Whether the integration reaches a page, which may just have gone into the trash together with those above it. */
async function reaches({ db }: ServerContext, { team, page_ids }: ChangedPage, page: Page): Promise<boolean> {
  const connected = connectedPages({ page_ids });
  let isConnected = false;
  let at: PagePlace | null = page;
  for (let steps = 0; at && steps < deepestPage; steps++) {
    if (at.passwordLocked || at.template) return false;
    isConnected ||= connected.has(at.id);
    const { parentId }: PagePlace = at;
    if (!parentId) break;
    at =
      (await readPageHead(db, team, parentId)) ??
      (await openPage(parentId, readDocumentText(db, team, parentId)?.text ?? null));
  }
  return isConnected;
}

function addEvents(server: ServerContext, integration: Id, team: Id, page: Page, events: PageEvent[]): void {
  const { db, clock } = server;
  const waiting = db
    .prepare<[Id], number>("SELECT count(*) FROM webhook_events WHERE integration = ?")
    .pluck()
    .get(integration);
  const place = { id: page.id, title: page.title, url: pageAddress(server, team, page.id) };
  for (const { type, row } of events.slice(0, Math.max(0, mostWaiting - (waiting ?? 0)))) {
    addEvent(server, integration, {
      id: newEventId(),
      type,
      createdAt: clock.now(),
      workspaceId: team,
      page: place,
      ...(row && { row }),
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
