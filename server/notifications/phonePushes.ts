import type { Id, NotificationRequest } from "../../src/api/contract/records.ts";
import { second } from "../frame/clock.ts";
import type { ServerContext } from "../frame/context.ts";
import type { Delivered } from "./notifications.ts";

type Kind = NotificationRequest["kind"];

interface Phone {
  token: string;
  platform: string;
  /** JSON text of the kinds that the person wants to see. */
  kinds: string;
  lang: "en" | "ar";
}

/** Pushes pass through other companies: they name person and workspace, never what a page says. */
const titles: Record<Phone["lang"], Record<Kind, (name: string) => string>> = {
  en: { mention: (name) => `${name} mentioned you`, assign: (name) => `${name} assigned you` },
  ar: { mention: (name) => `أشار إليك ${name}`, assign: (name) => `أسند إليك ${name} مهمة` },
};

/** Sends new notifications to the phones of their receivers, where a push gateway is set up. */
export async function pushToPhones(
  server: ServerContext,
  delivered: Delivered[],
  { kind, actorName, teamName }: { kind: Kind; actorName: string; teamName: string },
): Promise<void> {
  const { push } = server.settings;
  if (!push) return;
  const phonesOf = server.db.prepare<[Id], Phone>(
    `SELECT token, platform, kinds, lang FROM push_tokens JOIN users ON users.id = user WHERE user = ?`,
  );
  const sends = delivered.flatMap(({ id, userId }) =>
    phonesOf
      .all(userId)
      .filter(({ kinds }) => (JSON.parse(kinds) as Kind[]).includes(kind))
      .map(async ({ token, platform, lang }) => {
        const title = titles[lang][kind](actorName);
        const answer = await fetch(push.url, {
          method: "POST",
          headers: { Authorization: `Bearer ${push.key}`, "Content-Type": "application/json" },
          body: JSON.stringify({ token, platform, title, body: teamName, data: { id } }),
          redirect: "error",
          signal: AbortSignal.timeout(10 * second),
        });
        await answer.body?.cancel();
        // The phone is gone or has a new token.
        if (answer.status === 410) server.db.prepare("DELETE FROM push_tokens WHERE token = ?").run(token);
      }),
  );
  for (const result of await Promise.allSettled(sends)) {
    if (result.status === "rejected") server.log.failure("sending a push", result.reason);
  }
}
