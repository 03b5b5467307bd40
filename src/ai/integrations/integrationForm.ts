import type { ConnectablePage, Integration } from "../../api/contract/integrations.ts";
import type { Id } from "../../api/contract/records.ts";

/** What the form of one integration holds. */
export interface IntegrationForm {
  /** Absent until the integration is there. */
  id?: Id;
  name: string;
  canWrite: boolean;
  pageIds: readonly Id[];
  /** Empty for none. */
  webhookUrl: string;
  webhookSecret?: string;
}

export const newForm: IntegrationForm = { name: "", canWrite: false, pageIds: [], webhookUrl: "" };

export function formOf({
  id,
  name,
  canWrite,
  pageIds,
  webhookUrl,
  webhookSecret,
}: Integration): IntegrationForm {
  return {
    id,
    name,
    canWrite,
    pageIds,
    webhookUrl: webhookUrl ?? "",
    ...(webhookSecret !== undefined && { webhookSecret }),
  };
}

export interface PageChoice {
  page: ConnectablePage;
  /** Steps below the top. */
  level: number;
  isConnected: boolean;
  /** It is reached through a page above it, and cannot be left out. */
  isReached: boolean;
}

const deepestLevel = 20;

/** The pages in the order of their tree, with what a choice of some of them reaches. */
export function pageChoices(pages: readonly ConnectablePage[], chosen: readonly Id[]): PageChoice[] {
  const known = new Set(pages.map(({ id }) => id));
  const children = new Map<Id | null, ConnectablePage[]>();
  for (const page of pages) {
    const parentId = page.parentId !== null && known.has(page.parentId) ? page.parentId : null;
    const siblings = children.get(parentId);
    if (siblings) siblings.push(page);
    else children.set(parentId, [page]);
  }
  const choices: PageChoice[] = [];
  const addBelow = (parentId: Id | null, level: number, isReached: boolean) => {
    if (level > deepestLevel) return;
    for (const page of children.get(parentId) ?? []) {
      const isConnected = isReached || chosen.includes(page.id);
      choices.push({ page, level, isConnected, isReached });
      addBelow(page.id, level + 1, isConnected);
    }
  };
  addBelow(null, 0, false);
  return choices;
}
