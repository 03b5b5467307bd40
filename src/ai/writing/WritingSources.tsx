import { ArrowUpRight } from "lucide-react";
import { normalizeLink, openLink } from "../../api/links.ts";
import type { ModelSource } from "../agent/modelContract.ts";

const mostSources = 5;

/** Where an answer has its facts from. What is no link is only named. */
export function WritingSources({ sources }: { sources: readonly ModelSource[] }) {
  if (sources.length === 0) return null;
  return (
    <section className="writing-sources">
      <h4>Sources</h4>
      {sources.slice(0, mostSources).map(({ title, url }) =>
        normalizeLink(url) ? (
          <button key={url} type="button" translate="no" data-tip={url} onClick={() => void openLink(url)}>
            <span dir="auto">{title}</span>
            <ArrowUpRight size={12} className="points-along" aria-hidden="true" />
          </button>
        ) : (
          <span key={url} dir="auto" translate="no">
            {title}
          </span>
        ),
      )}
    </section>
  );
}
