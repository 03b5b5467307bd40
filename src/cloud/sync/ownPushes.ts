import type { Doc, Id, PushOrigin } from "../../api/contract/records.ts";
import { randomTail } from "../../model/ids.ts";
import type { DocumentContent, PushTrace, SyncDraft } from "../../model/merge/mergeWorkspaces.ts";

export function draftContent(draft: SyncDraft): DocumentContent {
  if ("meta" in draft) return draft.meta;
  return "page" in draft ? draft.page : null;
}

/** The traces of an unsent change, each with what its sender held. */
export function tracesWithContent(draft: SyncDraft): PushTrace[] {
  const kept = draftContent(draft);
  return (draft.traces ?? []).map((trace) => ({ kept, ...trace }));
}

/** The content of which both know that the server's document came from it, beyond the version known before. */
function sharedContent(trace: PushTrace, taken: NonNullable<Doc["pushes"]>): DocumentContent | undefined {
  const latest = taken.find(([sender, , version]) => sender === trace.sender && version > trace.version);
  if (!latest) return undefined;
  const sent = trace.sent.find(([push]) => push === latest[1]);
  return sent ? sent[1] : trace.kept;
}

/**
 * What was sent of each document since the version known of it, by this device now or before it was
 * started anew. A push whose answer was lost may come back with other people's words in it: by the pushes
 * that a document names, one's own words are told from theirs.
 */
export class OwnPushes {
  readonly #sender: Id = randomTail(12);
  #count = 0;
  readonly #traces = new Map<string, PushTrace[]>();

  /** To be told before a push, since its answer may never come. */
  begin(documents: Iterable<{ key: string; version: number; content: DocumentContent }>): PushOrigin {
    this.#count++;
    for (const { key, version, content } of documents) {
      const traces = this.#traces.get(key) ?? [];
      let own = traces.find((trace) => trace.sender === this.#sender);
      if (!own) {
        own = { sender: this.#sender, version, sent: [] };
        this.#traces.set(key, [...traces, own]);
      }
      own.sent.push([this.#count, content]);
    }
    return [this.#sender, this.#count];
  }

  /** The server refused the last push of a document, which therefore never comes back. */
  withdraw(key: string): void {
    const own = this.#traces.get(key)?.find((trace) => trace.sender === this.#sender);
    if (own?.sent.at(-1)?.[0] === this.#count) own.sent.pop();
  }

  /** What a document of the server came from, if more is known of that than the version before. */
  shared(key: string, taken: Doc["pushes"] = []): { content: DocumentContent } | undefined {
    for (const trace of this.#traces.get(key) ?? []) {
      const content = sharedContent(trace, taken);
      if (content !== undefined) return { content };
    }
    return undefined;
  }

  /** A newer version of a document is known: what was sent before is part of it, or was refused. */
  forget(key: string): void {
    this.#traces.delete(key);
  }

  /** The documents with pushes in flight: sent, and not acknowledged yet. */
  unanswered(): string[] {
    return [...this.#traces]
      .filter(([, traces]) => traces.some(({ sent }) => sent.length > 0))
      .map(([key]) => key);
  }

  /** What must be kept with an unsent change, so that the next start can tell own words as well. */
  tracesOf(key: string, version: number): PushTrace[] {
    const traces = this.#traces.get(key) ?? [];
    const hasOwn = traces.some((trace) => trace.sender === this.#sender);
    const all = hasOwn ? traces : [...traces, { sender: this.#sender, version, sent: [] }];
    return all.map((trace) => ({ ...trace, sent: [...trace.sent] }));
  }

  /** Takes over what an earlier start kept. */
  remember(key: string, traces: readonly PushTrace[]): void {
    this.#traces.set(key, [...(this.#traces.get(key) ?? []), ...traces]);
  }
}
