/*
 * Lists the sources of an answer as links, and renders nothing at all, not even the heading, when
 * there are none.
 */
import type { ModelSource } from "../agent/modelContract.ts";
import { SourceLink } from "../SourceLink.tsx";

/**
 * The first five in the order given are shown.
 */
const mostSources = 5;

/** Where an answer has its facts from. */
export function WritingSources({ sources }: { sources: readonly ModelSource[] }) {
  if (sources.length === 0) return null;
  return (
    <section className="writing-sources">
      <h4>Sources</h4>
      {sources.slice(0, mostSources).map((source) => (
        <SourceLink key={source.url} source={source} />
      ))}
    </section>
  );
}
