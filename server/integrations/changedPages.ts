import type { Id } from "../../src/api/contract/records.ts";
import type { ServerContext } from "../frame/context.ts";
import { type IntegrationRow, mostWaiting, workingIntegrations } from "./integrations.ts";

/** A page as it was at a version; 0 when it was not there yet. */
const keepState = `INSERT OR IGNORE INTO page_states (team, page, version, data)
  SELECT @team, @page, ifnull(max(version), 0), max(iif(deleted, NULL, data)) FROM docs
  WHERE team = @team AND kind = 'page' AND doc_id = @page`;
const versionNow = `(SELECT ifnull(max(version), 0) FROM docs
  WHERE team = @team AND kind = 'page' AND doc_id = @page)`;

/**
 * For integrations that want to be told of changes: keeps the former state of each page that changes, from the first
 * change until all of them are compared. Null when nobody wants to know, which is nearly always. What an integration
 * changes itself it is not told: that ends what is being gathered for it.
 */
export function noteChangedPages(
  { db, clock, disk }: ServerContext,
  teamId: Id,
  changedBy?: Id,
): ((pageId: Id) => void) | null {
  const receivers = db
    .prepare<[Id], IntegrationRow>(
      `${workingIntegrations} WHERE integrations.team = ? AND webhook_url IS NOT NULL`,
    )
    .all(teamId)
    .map(({ id }) => id);
  // On a full disk people must be able to throw pages away, whoever hears of it.
  if (receivers.length === 0 || !disk.hasRoom()) return null;
  const countWaiting = db
    .prepare<[Id], number>("SELECT count(*) FROM webhook_pages WHERE integration = ?")
    .pluck();
  const room = new Map(receivers.map((id) => [id, mostWaiting - (countWaiting.get(id) ?? 0)]));
  const now = clock.now();
  const keep = db.prepare(keepState);
  const note = db.prepare(
    `INSERT INTO webhook_pages (integration, team, page, before_version, first_at, last_at)
     VALUES (@integration, @team, @page, ${versionNow}, @now, @now)
     ON CONFLICT (integration, page) WHERE after_version IS NULL DO UPDATE SET last_at = excluded.last_at`,
  );
  const settle = db.prepare(
    `UPDATE webhook_pages SET after_version = ${versionNow}
     WHERE integration = @integration AND page = @page AND after_version IS NULL`,
  );
  const gathering = db
    .prepare<[Id, Id], Id>(
      "SELECT integration FROM webhook_pages WHERE team = ? AND page = ? AND after_version IS NULL",
    )
    .pluck();
  return (pageId) => {
    const place = { team: teamId, page: pageId };
    const isGathered = new Set(gathering.all(teamId, pageId));
    // The state of now begins what is gathered for others, and ends it for the one who makes the change.
    if (receivers.some((id) => (id === changedBy) === isGathered.has(id))) keep.run(place);
    for (const integration of receivers) {
      const left = room.get(integration) ?? 0;
      if (integration === changedBy) settle.run({ ...place, integration });
      else if (left > 0) note.run({ ...place, integration, now });
      room.set(integration, left - 1);
    }
  };
}
