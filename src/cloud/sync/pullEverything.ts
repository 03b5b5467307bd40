import type { ApiClient } from "../../api/apiClient.ts";
import { nextPlaceHeader } from "../../api/contract/limits.ts";
import type { Id, PullAnswer } from "../../api/contract/records.ts";
import { syncPath } from "../../api/syncPath.ts";

/** One answer on its way, and where the next begins: null behind the last one. */
interface Coming {
  answer: Promise<PullAnswer>;
  next: Promise<number | null>;
}

function ask(api: ApiClient, teamId: Id, since: number): Coming {
  let sayNext: (since: number) => void = () => {};
  const answer = api.get(syncPath(teamId, `&since=${since}&large=on`), {
    onHeaders(headers) {
      const next = headers.get(nextPlaceHeader);
      if (next) sayNext(Number(next));
    },
  }) as Promise<PullAnswer>;
  const next = new Promise<number | null>((resolve, reject) => {
    sayNext = resolve;
    answer.then(({ more, cursor }) => resolve(more ? cursor : null), reject);
  });
  // Whoever waits for the answer hears of a failure.
  next.catch(() => {});
  return { answer, next };
}

/** All that the server holds, in large answers. The server prepares one while the one before is read. */
export async function* pullEverything(api: ApiClient, teamId: Id): AsyncGenerator<PullAnswer, void> {
  for (let coming: Coming | null = ask(api, teamId, 0); coming; ) {
    const { answer } = coming;
    const since: number | null = await coming.next;
    coming = since === null ? null : ask(api, teamId, since);
    coming?.answer.catch(() => {});
    yield await answer;
  }
}
