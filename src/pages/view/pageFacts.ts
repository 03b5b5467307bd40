import { titleText } from "../../model/databaseIndex.ts";
import type { PageMap } from "../../model/pageMap.ts";
import { isBlankLine } from "../../model/pageRules.ts";
import { templatesIn } from "../../model/pagesWhere.ts";
import { ancestorsOf } from "../../model/pageTree.ts";
import type { DatabaseBlock, Page, Row } from "../../model/records.ts";

export type Crumb = Pick<Page, "id" | "title" | "icon">;

/** The way from the top-level page down to the page itself. */
export function crumbsOf(pages: PageMap, page: Page): Crumb[] {
  return [page, ...ancestorsOf(pages, page.id)].reverse().map(({ id, title, icon }) => ({ id, title, icon }));
}

/** A row that is shown in place of its page ends the way to it. */
export const rowCrumb = ({ database, row }: { database: DatabaseBlock; row: Row }): Crumb => ({
  id: row.id,
  title: titleText(database, row),
  icon: row.icon ?? "",
});

/**
 * A long way folded in its middle: the top and the two pages at the end stay, and on a phone the end
 * alone. The hidden pages stand before the shown one at `hiddenAt`.
 */
export function foldCrumbs(crumbs: readonly Crumb[], isPhone: boolean) {
  const hiddenAt = isPhone ? 0 : 1;
  const isLong = crumbs.length > hiddenAt + 3;
  const hidden = isLong ? crumbs.slice(hiddenAt, -2) : [];
  return { shown: crumbs.filter((crumb) => !hidden.includes(crumb)), hidden, hiddenAt };
}

export function areSameCrumbs(a: readonly Crumb[], b: readonly Crumb[]): boolean {
  return (
    a.length === b.length &&
    a.every((crumb, index) => {
      const other = b[index];
      return crumb.id === other?.id && crumb.title === other.title && crumb.icon === other.icon;
    })
  );
}

/** Nothing was written on the page yet. */
export function isBlankPage({ cover, blocks }: Pick<Page, "cover" | "blocks">): boolean {
  return !cover && blocks.length === 1 && blocks.every(isBlankLine);
}

/** The days with a daily note next to a day; two pages may claim one day. */
export function neighbourDays(pages: PageMap, day: string): { previous?: string; next?: string } {
  let previous: string | undefined;
  let next: string | undefined;
  for (const id in pages) {
    const date = pages[id]?.dailyDate;
    if (!date) continue;
    if (date < day && (previous === undefined || date > previous)) previous = date;
    if (date > day && (next === undefined || date < next)) next = date;
  }
  return { previous, next };
}

/** The templates used last, for a page that is still empty. */
export function suggestedTemplates(pages: PageMap, count = 3): Page[] {
  const usedAt = (page: Page) => page.templateUsedAt ?? page.updatedAt;
  return templatesIn(pages)
    .toSorted((a, b) => usedAt(b) - usedAt(a))
    .slice(0, count);
}
