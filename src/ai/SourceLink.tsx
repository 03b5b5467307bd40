import { ArrowUpRight } from "lucide-react";
import { openLink } from "../api/links.ts";
import { normalizeLink } from "../model/text/links.ts";
import type { ModelSource } from "./agent/modelContract.ts";

/** A page of the web that an answer names. What is no link is only named. */
export function SourceLink({ source: { title, url } }: { source: ModelSource }) {
  if (!normalizeLink(url))
    return (
      <span dir="auto" translate="no">
        {title}
      </span>
    );
  return (
    <button type="button" translate="no" data-tip={url} onClick={() => void openLink(url)}>
      <span dir="auto">{title}</span>
      <ArrowUpRight size={12} className="points-along" aria-hidden="true" />
    </button>
  );
}
