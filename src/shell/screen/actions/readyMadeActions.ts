import { addFromKind, startPageFrom } from "../../../model/operations/readyMade.ts";
import { templateCatalog } from "../../../model/starter/templates.ts";
import type { OpenScreen } from "../screenContext.ts";
import { selectTitle } from "./focusOnPage.ts";

/*
 * Actions of dialogs alone: they come with them, since what ready-made pages say is long.
 */

/** Adds the pages of a ready-made kind, or a plain one. */
export function addReadyMade({ store, actions, showToast, guardReadOnly }: OpenScreen, kind: string): void {
  if (kind === "page") {
    actions.createPage();
    return;
  }
  if (guardReadOnly()) return;
  const [main, ...linked] = store.update((current) => addFromKind(current, kind, null)) ?? [];
  if (!main) return;
  actions.setSelectedPage(main.id);
  // Ready-made pages have names of their own; this one waits for its name.
  if (kind === "database") selectTitle();
  const label = templateCatalog.find((entry) => entry.kind === kind)?.label ?? "Page";
  if (linked.length > 0) showToast(`${label} added with ${linked.length} linked pages`);
}

export function fillFromReadyMade({ store }: OpenScreen, pageId: string, kind: string): void {
  store.update((current) => startPageFrom(current, pageId, kind));
}
