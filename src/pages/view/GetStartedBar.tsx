/*
 * Offers beginnings for an empty page: a database, a table or a template. Each button only reports
 * its choice through a callback, and the owner fills the page and takes the bar away. As the bar
 * goes, it hands the focus to the first place to write in the page.
 */
import { LayoutTemplate, Table2, TableProperties } from "lucide-react";
import { useEffect, useRef } from "react";
import { blockKinds } from "../../model/kinds/blockKinds.ts";
import type { PageMap } from "../../model/pageMap.ts";
import type { Block } from "../../model/records.ts";
import { createFromTemplate } from "../../model/starter/templates.ts";
import { PageIcon } from "../../seams/PageIcon.tsx";
import { slots } from "../../seams/slots.ts";
import { returnFocus } from "../../ui/focus.ts";
import { suggestedTemplates } from "./pageFacts.ts";

interface GetStartedBarProps {
  pages: PageMap;
  isTemplate: boolean;
  onFill(blocks: Block[]): void;
  /**
   * Without it no single templates are offered.
   */
  onApplyTemplate?(templatePageId: string): void;
  onOpenTemplates?(): void;
}

/** What a page that is still empty can begin with. */
export function GetStartedBar({
  pages,
  isTemplate,
  onFill,
  onApplyTemplate,
  onOpenTemplates,
}: GetStartedBarProps) {
  const bar = useRef<HTMLDivElement>(null);
  // The effect only looks up the page when the bar appears. Its real work is in the cleanup, as
  // the bar goes away.
  useEffect(() => {
    // Must be looked up now: by the time of the cleanup the ref is empty, and the page could not
    // be found from it.
    const page = bar.current?.closest(".page-area");
    // The button that filled the page goes away with the bar: writing goes on in what it made.
    const goOn = () => {
      // If the page area went away together with the bar, the focus is left alone.
      if (page?.isConnected)
        returnFocus(
          page.querySelector(".block-editor :is(textarea, [contenteditable], .database-title input)"),
        );
    };
    // Waits a turn, so that the new blocks can be in place before a field is looked for.
    return () => void setTimeout(goOn);
  }, []);
  // A page that is a template itself is offered none, and the last button then reads "Templates".
  const templates = isTemplate ? [] : suggestedTemplates(pages);
  return (
    <div ref={bar} className="get-started" role="toolbar" aria-label="Get started with">
      <span className="get-started-label">Get started with</span>
      {slots.database.value && (
        <button type="button" onClick={() => onFill(createFromTemplate("database", null)[0]?.blocks ?? [])}>
          <TableProperties size={15} aria-hidden="true" />
          <span>Database</span>
        </button>
      )}
      <button type="button" onClick={() => onFill([blockKinds.table.make()])}>
        <Table2 size={15} aria-hidden="true" />
        <span>Table</span>
      </button>
      {onApplyTemplate &&
        templates.map(({ id, icon, title }) => (
          <button key={id} type="button" className="own-template" onClick={() => onApplyTemplate(id)}>
            <PageIcon icon={icon} size={15} />
            <span dir={title ? "auto" : undefined}>{title || "Untitled"}</span>
          </button>
        ))}
      {onOpenTemplates && (
        <button type="button" onClick={onOpenTemplates}>
          <LayoutTemplate size={15} aria-hidden="true" />
          <span>{templates.length > 0 ? "All templates…" : "Templates"}</span>
        </button>
      )}
    </div>
  );
}
