import type { Id, Ms } from "../../src/api/contract/records.ts";
import type { SiteLook } from "../../src/api/contract/sharing.ts";
import { randomTail } from "../../src/model/ids.ts";
import { ApiError } from "../frame/apiError.ts";
import type { PublicationDraft } from "./publishedPages.ts";

/** A site whose pages come in one request or in several. */
export interface SiteDraft {
  team: Id;
  user: Id;
  rootPageId: Id;
  title: string;
  slug: string;
  look: SiteLook;
  pages: PublicationDraft;
}

/** Between two requests; then whoever sent the first has gone. */
const longestPause: Ms = 10 * 60_000;

/** The sites whose next pages are awaited. */
export class SiteDrafts {
  readonly #waiting = new Map<string, { site: SiteDraft; timer: NodeJS.Timeout }>();

  /** Answers the name by which the next request goes on. */
  leave(site: SiteDraft): string {
    const name = randomTail(20);
    const drop = () => {
      this.#waiting.delete(name);
      void site.pages.drop();
    };
    this.#waiting.set(name, { site, timer: setTimeout(drop, longestPause).unref() });
    return name;
  }

  /** Hands a site to the one request that goes on with it. */
  take(name: string, { team, user, rootPageId }: Pick<SiteDraft, "team" | "user" | "rootPageId">): SiteDraft {
    const draft = this.#waiting.get(name);
    if (draft?.site.team !== team || draft.site.user !== user || draft.site.rootPageId !== rootPageId)
      throw new ApiError("not_found");
    clearTimeout(draft.timer);
    this.#waiting.delete(name);
    return draft.site;
  }
}
