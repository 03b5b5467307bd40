import { newId } from "../ids.ts";
import type { EmbedBlock, FileBlock, ImageBlock } from "../records.ts";
import { type BlockKind, changeMedia, mapChildMedia, withFields, withoutText } from "./blockKind.ts";
import { number, text } from "./shapes.ts";

export const imageKind: BlockKind<ImageBlock> = {
  ...withoutText,
  make: () => ({
    id: newId("image"),
    type: "image",
    dataUrl: "",
    fileName: "",
    caption: "",
    alt: "",
    width: 100,
    alignment: "center",
  }),
  shape: () => ({ dataUrl: text, fileName: text, caption: text, alt: text, width: number, alignment: text }),
  mapMedia: (block, change) => withFields(block, { dataUrl: changeMedia(block.dataUrl, change) }),
  lines: ({ caption }) => [caption],
  searchParts: ({ caption, alt, fileName }) => [{ texts: [caption, alt, fileName] }],
};

export const embedKind: BlockKind<EmbedBlock> = {
  ...withoutText,
  make: () => ({ id: newId("embed"), type: "embed", url: "", caption: "" }),
  shape: () => ({ url: text, caption: text }),
  mapMedia: mapChildMedia,
  lines: ({ caption, url }) => [caption, url],
  searchParts: ({ caption, url }) => [{ texts: [caption, url] }],
};

export const fileKind: BlockKind<FileBlock> = {
  ...withoutText,
  make: () => ({ id: newId("file"), type: "file", fileId: "", name: "", size: 0, accept: "any" }),
  shape: () => ({ fileId: text, name: text, size: number, accept: text }),
  mapMedia: mapChildMedia,
  lines: ({ name, transcript }) => [name, transcript],
  searchParts: ({ name, transcript }) => [{ texts: [name, transcript] }],
};
