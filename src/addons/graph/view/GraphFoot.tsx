/*
 * Renders the legend and the counts below a graph. It holds no state: the lit branch comes in as a
 * prop, and a click on a legend button reports that branch, or null when it was lit already. The
 * counts are taken from the graph passed in.
 */
import { localize } from "../../../i18n/localize.ts";
import type { GraphNode, LinkGraph } from "../../../model/graph/linkGraph.ts";
import type { Page } from "../../../model/records.ts";
import type { AddonTheme } from "../../api/addonApi.ts";
import { type GroupSlots, groupColour } from "../canvas/groupColours.ts";
import { largestBranches } from "./findNodes.ts";

interface GraphFootProps {
  graph: LinkGraph;
  slots: GroupSlots;
  pages: Readonly<Record<string, Page>>;
  theme: AddonTheme;
  hasLegend: boolean;
  /** The branch that is lit up. */
  branch: string | null;
  onBranch(group: string | null): void;
}

/**
 * Only exactly 1 takes the singular, so 0 gives "0 pages". Large numbers are grouped as the
 * reader's locale does it.
 */
const counted = (count: number, one: string, many: string) =>
  `${count.toLocaleString()} ${count === 1 ? one : many}`;

/** What lies below the graph: the colours of the largest branches, and how much is shown. */
export function GraphFoot({ graph, slots, pages, theme, hasLegend, branch, onBranch }: GraphFootProps) {
  // An empty list stands for a hidden legend. A single branch shows no legend either, since there
  // is nothing to tell it apart from.
  const branches = hasLegend ? largestBranches(graph) : [];
  // Walks all nodes on each call, so the records, which are needed twice, are counted once and
  // kept. Nodes of other kinds, such as databases or people, appear in neither count.
  const countOf = (kind: GraphNode["kind"]) => graph.nodes.filter((node) => node.kind === kind).length;
  const records = countOf("record");
  return (
    <footer className="graph-foot">
      {branches.length > 1 && (
        <div className="graph-legend">
          {branches.map(({ group, pages: count }) => {
            // The count was renamed while unpacking, so `pages` is still the record of pages here.
            // An empty title counts as missing too, as does a group that has no page.
            const title = pages[group]?.title || localize("Untitled");
            return (
              <button
                key={group}
                type="button"
                aria-pressed={group === branch}
                data-tip={localize("Light up everything under {0}", title)}
                translate="no"
                onClick={() => onBranch(group === branch ? null : group)}
              >
                <i style={{ background: groupColour(group, slots, theme === "dark") }} />
                <bdi>{title}</bdi>
                <span>{count.toLocaleString()}</span>
              </button>
            );
          })}
        </div>
      )}
      <p className="graph-count">
        <span>{counted(countOf("page"), "page", "pages")}</span>
        {records > 0 && <span>{counted(records, "record", "records")}</span>}
        <span>{counted(graph.links.length, "connection", "connections")}</span>
      </p>
    </footer>
  );
}
