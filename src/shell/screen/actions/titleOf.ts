import type { Page } from "../../../model/records.ts";

/** What messages call a page. */
export const titleOf = (page: Pick<Page, "title"> | undefined): string => page?.title || "Untitled";
