import { describeModule } from "../../database/engine/modules/describeModule.ts";
import type { Person } from "../../model/people.ts";
import type { Page, Workspace } from "../../model/records.ts";
import { listPageViews, type PageView } from "../tools/edit/listPageViews.ts";

/** Adds the views on a page to what was read of it, each tile with what it shows. Rows and plain pages have none. */
export function withPageViews<Answer extends object>(
  answer: Answer,
  workspace: Workspace,
  page: Page | undefined,
  people: readonly Person[],
): Answer & { views?: PageView[] } {
  const views = page
    ? listPageViews(workspace, page, (block) => describeModule(block, workspace, new Date(), people))
    : [];
  return views.length > 0 ? { ...answer, views } : answer;
}
