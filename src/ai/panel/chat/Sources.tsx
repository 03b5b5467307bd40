import { SourceLink } from "../../SourceLink.tsx";
import { useRun } from "../desk/useDesk.ts";

const mostSources = 6;

/** The pages of the web that the agent read in this run. */
export function Sources() {
  const sources = useRun((run) => run.sources);
  if (sources.length === 0) return null;
  return (
    <section className="agent-sources">
      <h4>Sources</h4>
      <ul>
        {sources.slice(0, mostSources).map((source, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two searches may name one page
          <li key={index}>
            <SourceLink source={source} />
          </li>
        ))}
      </ul>
    </section>
  );
}
