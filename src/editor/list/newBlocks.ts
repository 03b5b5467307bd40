import { localize } from "../../i18n/localize.ts";
import { newId } from "../../model/ids.ts";
import { isTextKind } from "../../model/kinds/blockKinds.ts";
import { createBlock } from "../../model/kinds/textKinds.ts";
import type { Block, ColumnsBlock, FileBlock } from "../../model/records.ts";
import { createSampleTracker } from "../../model/starter/sampleTracker.ts";

const fileKinds: Record<string, FileBlock["accept"]> = {
  file: "any",
  pdf: "pdf",
  video: "video",
  audio: "audio",
  voice: "audio",
};

/** A set of equal columns, each ready to write in; the first one may hold a given block. */
export function createColumnsBlock(count: number, first?: Block): ColumnsBlock {
  const columns = Array.from({ length: count }, (_unused, index) => ({
    id: newId("column"),
    blocks: [index === 0 && first ? first : createBlock()],
  }));
  return { id: newId("columns"), type: "columns", columns };
}

/** The record that an entry of the slash menu, or a choice of "Turn into", stands for. */
export function createBlockFromMenu(kind: string): Block {
  if (isTextKind(kind)) return createBlock(kind);
  const accept = fileKinds[kind];
  if (accept) return { id: newId("file"), type: "file", fileId: "", name: "", size: 0, accept };

  const [source, addon = "", addonKind = ""] = kind.split(":");
  if (source === "addon") {
    return { id: newId("addon"), type: "addon", addon, kind: addonKind, schemaVersion: 1, data: null };
  }
  switch (kind) {
    case "divider":
    case "toc":
    case "breadcrumb":
      return { id: newId(kind), type: kind };
    case "page":
      return { id: newId("page-link"), type: "page", pageId: "" };
    case "columns2":
      return createColumnsBlock(2);
    case "columns3":
      return createColumnsBlock(3);
    case "embed":
    case "bookmark":
      return { id: newId("embed"), type: "embed", url: "", caption: "" };
    case "image":
      return {
        id: newId("image"),
        type: "image",
        dataUrl: "",
        fileName: "",
        caption: "",
        alt: "",
        width: 100,
        alignment: "center",
      };
    case "equation":
      return { id: newId("equation"), type: "equation", expression: "" };
    case "button":
      return {
        id: newId("button"),
        type: "button",
        label: localize("New to-do"),
        template: [createBlock("todo")],
      };
    case "table":
      return {
        id: newId("table"),
        type: "table",
        headerRow: true,
        rows: [0, 1, 2].map(() => ["", "", ""]),
      };
    case "database":
      return createSampleTracker(localize("Untitled database"));
    case "view":
      return {
        id: newId("view"),
        type: "view",
        databaseId: "",
        layout: { id: newId("view"), name: "", view: "table" },
      };
    default:
      return createBlock();
  }
}
