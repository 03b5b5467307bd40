import type { BlockType } from "../model/records.ts";

/** Kinds whose Enter makes another item of the same kind. */
export const listContinuationKinds: readonly BlockType[] = ["todo", "bulleted", "numbered"];

/** Kinds that are dragged by their whole frame. */
export const dragWholeKinds: readonly BlockType[] = ["page", "divider", "file", "toc", "breadcrumb"];
