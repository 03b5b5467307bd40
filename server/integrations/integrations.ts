import type { HeldKey } from "../../src/api/contract/integrations.ts";
import type { Id, Ms } from "../../src/api/contract/records.ts";
import type { PageMap } from "../../src/model/pageMap.ts";
import { isPasswordLocked } from "../../src/model/pageRules.ts";
import { ancestorsOf } from "../../src/model/pageTree.ts";
import type { Page } from "../../src/model/records.ts";
import type { ServerContext } from "../frame/context.ts";

/**
 * Pages and events that wait for one integration: an address that is gone must not fill the disk, nor an import hold
 * everybody up.
 */
export const mostWaiting = 10_000;

export interface IntegrationRow {
  id: Id;
  team: Id;
  name: string;
  can_write: 0 | 1;
  /** JSON text of a list. */
  page_ids: string;
  key_hash: string;
  key_holder: Id;
  created_at: Ms;
  last_used_at: Ms | null;
  webhook_url: string | null;
  /** Sealed under the server's key. */
  webhook_secret: string | null;
  webhook_status: string | null;
}

/** The integrations that work: whose key's holder is still in the workspace, while the server can read that. */
export const workingIntegrations = `SELECT integrations.* FROM integrations
  JOIN members ON members.team = integrations.team AND members.user = key_holder
  JOIN teams ON teams.id = integrations.team AND teams.deleted_at IS NULL AND teams.encrypted = 0`;

/** The integrations that work with a key of this person. */
export const keysOf = ({ db }: ServerContext, userId: Id): HeldKey[] =>
  db
    .prepare<[Id], HeldKey>(
      `SELECT held.name AS integration, teams.name AS teamName FROM (${workingIntegrations}) AS held
         JOIN teams ON teams.id = held.team WHERE key_holder = ? ORDER BY teams.name, held.name`,
    )
    .all(userId);

export const connectedPages = ({ page_ids }: Pick<IntegrationRow, "page_ids">): ReadonlySet<Id> =>
  new Set(JSON.parse(page_ids) as Id[]);

/** Pages that integrations may reach at all: no templates, and nothing behind the notes password. */
export const isConnectable = (pages: PageMap, page: Page): boolean =>
  !page.template && !isPasswordLocked(pages, page);

/** Whether an integration reaches a page: it, or one above it, is connected. */
export const reachesPage = (pages: PageMap, connected: ReadonlySet<Id>, page: Page): boolean =>
  isConnectable(pages, page) &&
  (connected.has(page.id) || ancestorsOf(pages, page.id).some(({ id }) => connected.has(id)));

/** Ends the integrations of a workspace that is encrypted from now on, and what was noted of its pages for them. */
export function dropIntegrations({ db }: ServerContext, teamId: Id): void {
  db.prepare("DELETE FROM integrations WHERE team = ?").run(teamId);
  db.prepare("DELETE FROM page_states WHERE team = ?").run(teamId);
}
