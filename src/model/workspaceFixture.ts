import type { Block, Page, Workspace } from "./records.ts";

/** Small records for tests, with ids that can be read. */
export function paragraph(id: string, content = id): Block {
  return { id, type: "paragraph", content };
}

export function page(id: string, blocks: Block[] = [], rest: Partial<Page> = {}): Page {
  return { id, parentId: null, title: id, icon: "", blocks, createdAt: 1, updatedAt: 1, ...rest };
}

export function workspace(pages: Page[], rest: Partial<Workspace> = {}): Workspace {
  return {
    version: 3,
    name: "Test",
    pages: Object.fromEntries(pages.map((one) => [one.id, one])),
    rootPageIds: pages.filter((one) => one.parentId === null).map((one) => one.id),
    trash: [],
    favorites: [],
    recents: [],
    settings: {},
    ...rest,
  };
}

/** Makes any change in place throw. */
export function deepFreeze<Value>(value: Value): Value {
  if (typeof value === "object" && value !== null && !Object.isFrozen(value)) {
    Object.freeze(value);
    for (const inner of Object.values(value)) deepFreeze(inner);
  }
  return value;
}
