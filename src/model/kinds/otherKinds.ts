import { localize } from "../../i18n/localize.ts";
import { withoutMemory } from "../addonMemory.ts";
import { newId } from "../ids.ts";
import { mapShared } from "../mapShared.ts";
import { isPlainObject } from "../merge/deepEqual.ts";
import type {
  AddonBlock,
  Block,
  ButtonAction,
  ButtonBlock,
  EquationBlock,
  MediaRef,
  PageLinkBlock,
  PlainBlock,
} from "../records.ts";
import { type BlockKind, changeMedia, mapChildMedia, withFields, withoutText } from "./blockKind.ts";
import { anything, number, optionalList, records, text } from "./shapes.ts";
import { createBlock } from "./textKinds.ts";

/** Kinds that only show something of the page around them. */
const quietKind = (type: PlainBlock["type"]): BlockKind<PlainBlock> => ({
  ...withoutText,
  make: () => ({ id: newId(type), type }),
  shape: () => ({}),
  mapMedia: mapChildMedia,
  lines: () => [],
  searchParts: () => [],
});

export const tocKind = quietKind("toc");
export const breadcrumbKind = quietKind("breadcrumb");
export const dividerKind: BlockKind<PlainBlock> = {
  ...quietKind("divider"),
  lines: () => ["———"],
};

export const pageLinkKind: BlockKind<PageLinkBlock> = {
  ...withoutText,
  make: () => ({ id: newId("page-link"), type: "page", pageId: "" }),
  shape: () => ({ pageId: text }),
  mapMedia: mapChildMedia,
  // The page has its own entry wherever pages are listed or searched.
  lines: () => [],
  searchParts: () => [],
};

export const equationKind: BlockKind<EquationBlock> = {
  ...withoutText,
  make: () => ({ id: newId("equation"), type: "equation", expression: "" }),
  shape: () => ({ expression: text }),
  mapMedia: mapChildMedia,
  lines: ({ expression }) => [expression],
  searchParts: ({ expression }) => [{ texts: [expression] }],
};

function isBlockList(value: unknown): value is Block[] {
  return Array.isArray(value) && value.every((item) => isPlainObject(item) && typeof item.type === "string");
}

/** Actions have no fixed place for blocks, but whatever list of blocks one carries is entered. */
function mapActionMedia(action: ButtonAction, inner: (blocks: Block[]) => Block[]): ButtonAction {
  const lists = Object.entries(action).filter(([, value]) => isBlockList(value));
  return withFields(action, Object.fromEntries(lists.map(([key, list]) => [key, inner(list)])));
}

export const buttonKind: BlockKind<ButtonBlock> = {
  ...withoutText,
  make: () => ({
    id: newId("button"),
    type: "button",
    label: localize("New to-do"),
    template: [createBlock("todo")],
  }),
  shape: (blocks) => ({ label: text, template: blocks, actions: optionalList(records({})) }),
  renew: (copy, renewAll) => ({ ...copy, template: renewAll(copy.template) }),
  mapMedia: (block, _change, inner) =>
    withFields(block, {
      template: inner(block.template),
      actions: block.actions && mapShared(block.actions, (action) => mapActionMedia(action, inner)),
    }),
  lines: ({ label }) => [label],
  searchParts: ({ label }) => [{ texts: [label] }],
};

export const addonKind: BlockKind<AddonBlock> = {
  ...withoutText,
  make: () => ({ id: newId("addon"), type: "addon", addon: "", kind: "", schemaVersion: 1, data: null }),
  shape: () => ({ addon: text, kind: text, schemaVersion: number, data: anything }),
  renew: withoutMemory,
  mapMedia: (block, change) => {
    const preview = changeMedia(block.preview, change);
    const entries = Object.entries(block.files ?? {});
    const changed = mapShared(entries, (entry): [string, MediaRef] => {
      const ref = changeMedia(entry[1], change);
      return ref === entry[1] ? entry : [entry[0], ref];
    });
    return withFields(block, {
      preview,
      files: changed === entries ? block.files : Object.fromEntries(changed),
    });
  },
  lines: (block) => [block.text],
  searchParts: (block) => [{ texts: [block.text] }],
};
