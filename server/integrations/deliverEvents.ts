import { createHmac } from "node:crypto";
import { type WebhookStatus, webhookStatuses } from "../../src/api/contract/integrations.ts";
import type { Id, Ms } from "../../src/api/contract/records.ts";
import { minute, second } from "../frame/clock.ts";
import type { ServerContext } from "../frame/context.ts";
import { postToPublic } from "../frame/publicRequest.ts";
import { type IntegrationRow, workingIntegrations } from "./integrations.ts";

interface WaitingEvent {
  id: Id;
  type: string;
  body: string;
  tries: number;
}

/** After each failed try; after the last one the event is given up. */
const pauses: readonly Ms[] = [10 * second, minute, 10 * minute, 60 * minute];

/** Further away than any pause a time was noted before the clock was set back. */
const isDue = `(next_try_at <= @now OR next_try_at > @now + ${Math.max(...pauses)})`;

/** Sends one event, signed, and notes what became of it. */
export async function sendEvent(
  server: ServerContext,
  integration: IntegrationRow,
  { id, type, body }: Omit<WaitingEvent, "tries">,
): Promise<WebhookStatus> {
  const secret = server.serverKey.open(integration.webhook_secret ?? "") ?? "";
  const time = Math.floor(server.clock.now() / second);
  const signature = createHmac("sha256", secret).update(`${time}.${body}`).digest("hex");
  const status = await postToPublic(server, integration.webhook_url ?? "", body, {
    "Content-Type": "application/json",
    "User-Agent": "Ruvel-Webhooks",
    "Ruvel-Event": type,
    "Ruvel-Delivery": id,
    "Ruvel-Signature": `t=${time},v1=${signature}`,
  }).then(
    (answer): WebhookStatus => (answer >= 200 && answer < 300 ? "delivered" : "refused"),
    (): WebhookStatus => "unreachable",
  );
  // The server may have been closed meanwhile.
  if (server.db.open) {
    server.db
      .prepare("UPDATE integrations SET webhook_status = ? WHERE id = ? AND webhook_url = ?")
      .run(webhookStatuses[status], integration.id, integration.webhook_url);
  }
  return status;
}

/** Brings events to their addresses. Each integration has its own line, so that a slow one keeps no other waiting. */
export class EventDelivery {
  readonly #server: ServerContext;
  readonly #busy = new Set<Id>();

  constructor(server: ServerContext) {
    this.#server = server;
  }

  /** Begins with what is due, where nothing is under way. */
  begin(): void {
    const { db, clock, log } = this.#server;
    const due = db
      .prepare<object, IntegrationRow>(
        `${workingIntegrations} WHERE webhook_url IS NOT NULL
           AND integrations.id IN (SELECT integration FROM webhook_events WHERE ${isDue})`,
      )
      .all({ now: clock.now() });
    for (const integration of due) {
      if (this.#busy.has(integration.id)) continue;
      this.#busy.add(integration.id);
      this.#deliver(integration)
        .catch((error) => log.failure("delivering events", error))
        .finally(() => this.#busy.delete(integration.id));
    }
  }

  async #deliver(integration: IntegrationRow): Promise<void> {
    const { db, clock, jobs } = this.#server;
    const findNext = db.prepare<object, WaitingEvent>(
      `SELECT id, type, body, tries FROM webhook_events WHERE integration = @id AND ${isDue}
       ORDER BY created_at, rowid LIMIT 1`,
    );
    const findSame = db.prepare<[Id], IntegrationRow>(`${workingIntegrations} WHERE integrations.id = ?`);
    while (!jobs.isStopping) {
      // The address may have been changed or taken away since the last event.
      const present = findSame.get(integration.id);
      const event = present?.webhook_url ? findNext.get({ id: integration.id, now: clock.now() }) : undefined;
      if (!present || !event) return;
      const status = await sendEvent(this.#server, present, event);
      if (!db.open) return;
      const pause = pauses[event.tries];
      if (status === "delivered" || pause === undefined) {
        db.prepare("DELETE FROM webhook_events WHERE id = ?").run(event.id);
        continue;
      }
      const nextTry = clock.now() + pause;
      db.prepare("UPDATE webhook_events SET tries = tries + 1, next_try_at = ? WHERE id = ?").run(
        nextTry,
        event.id,
      );
      // Nobody answers: the others wait, too, and none of them counts as tried.
      if (status === "unreachable") {
        const postpone = "UPDATE webhook_events SET next_try_at = max(next_try_at, ?) WHERE integration = ?";
        db.prepare(postpone).run(nextTry, integration.id);
      }
    }
  }
}
