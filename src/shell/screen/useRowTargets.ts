import { useDeferredValue } from "react";
import { indexDatabases } from "../../model/databaseIndex.ts";
import { slots } from "../../seams/slots.ts";
import { useSettledWorkspace } from "../../store/workspace/useSettledWorkspace.ts";
import type { TemplateTarget } from "../sidebar/TemplatesPanel.tsx";

const none: readonly TemplateTarget[] = [];

/** The databases whose new rows can start from a template page. */
export function useRowTargets(): readonly TemplateTarget[] {
  const { pages } = useSettledWorkspace();
  // Looking for them in all pages waits until the page is on the screen.
  const isLater = useDeferredValue(true, false);
  if (!isLater || !slots.database.value) return none;
  return [...indexDatabases(pages).values()]
    .filter(({ pageId }) => !pages[pageId]?.template)
    .map(({ block }) => ({ id: block.id, label: block.title || "Untitled database" }));
}
