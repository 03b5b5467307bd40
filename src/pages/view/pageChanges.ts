import { updateDatabases } from "../../model/operations/databases.ts";
import { withPage } from "../../model/pageMap.ts";
import type { Page, Workspace } from "../../model/records.ts";
import type { DatabaseActions } from "../../seams/workspaceContexts.ts";

interface PageSource {
  page: Page;
  workspace: Workspace;
  onUpdate(page: Page): void;
}

/** A copy of a record with some fields replaced; a field given as undefined is left out of it. */
export function patchRecord<Item extends object>(item: Item, patch: Partial<Item>): Item {
  const next = { ...item, ...patch };
  for (const key in patch) if (patch[key] === undefined) delete next[key];
  return next;
}

/**
 * Reports the changes of the page on screen. Each is made over its newest record, whenever it arrives:
 * an upload ends long after the view that began it was drawn.
 */
export class PageChanges<View extends PageSource> {
  #view: View;
  #page: Page;

  constructor(view: View) {
    this.#view = view;
    this.#page = view.page;
  }

  /** Takes the page and its host's callbacks as they are now. */
  follow(view: View): void {
    this.#view = view;
    this.#page = view.page;
  }

  /** The newest callbacks, for controls that are not drawn again when the host makes new ones. */
  view(): View {
    return this.#view;
  }

  readonly patch = (fields: Partial<Page>): void => this.#change((page) => patchRecord(page, fields));

  /** For hosts without actions for databases, which find them on any page. */
  readonly updateDatabases: DatabaseActions["updateDatabases"] = (edit) =>
    this.#change((page) => {
      const [changed] = updateDatabases(withPage(this.#view.workspace, page), edit);
      return changed.pages[page.id] ?? page;
    });
  readonly updateDatabase: DatabaseActions["updateDatabase"] = (databaseId, change) =>
    this.updateDatabases((databases) => databases.update(databaseId, change));

  #change(change: (page: Page) => Page): void {
    // Two changes can come before the next drawing; the second must hold the first.
    const next = change(this.#page);
    if (next === this.#page) return;
    this.#page = next;
    this.#view.onUpdate(this.#page);
  }
}
