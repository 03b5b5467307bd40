import { ArrowUpRight } from "lucide-react";
import { normalizeLink, openLink } from "../../../api/links.ts";
import { useRun } from "../desk/useDesk.ts";

const mostSources = 6;

/** The pages of the web that the agent read in this run. What is no link is only named. */
export function Sources() {
  const sources = useRun((run) => run.sources);
  if (sources.length === 0) return null;
  return (
    <section className="agent-sources">
      <h4>Sources</h4>
      <ul>
        {sources.slice(0, mostSources).map(({ title, url }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two searches may name one page
          <li key={index} translate="no">
            {normalizeLink(url) ? (
              <button type="button" data-tip={url} onClick={() => void openLink(url)}>
                <span dir="auto">{title}</span>
                <ArrowUpRight size={12} className="points-along" aria-hidden="true" />
              </button>
            ) : (
              <span dir="auto">{title}</span>
            )}
          </li>
        ))}
      </ul>
    </section>
  );
}
