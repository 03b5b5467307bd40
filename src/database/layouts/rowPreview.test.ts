/*
 * Runs rowPreview with cards set to show covers, over rows that each reach another way out of it.
 */
import { expect, test } from "vitest";
import type { Block, Row } from "../../model/records.ts";
import { rowPreview } from "./rowPreview.ts";

/**
 * The blocks have just the fields that a preview reads, hence the casts.
 */
const text = (content: string) => ({ id: content, type: "paragraph", content }) as Block;
const picture = { id: "p", type: "image", dataUrl: "data:image/png;base64,AA" } as Block;
const inColumns = { id: "c", type: "columns", columns: [{ id: "1", blocks: [picture] }] } as Block;
/**
 * The search for pictures enters columns but not toggles, so this one counts for its own text.
 */
const inToggle = { id: "t", type: "toggle", content: "Fold", open: true, children: [picture] } as Block;

test.each<[string, Partial<Row>, object]>([
  ["a picture in columns", { blocks: [text("a"), inColumns] }, { kind: "picture" }],
  ["the text of a toggle, not its picture", { blocks: [text(" "), inToggle] }, { text: "Fold" }],
  ["a gradient", { cover: "linear-gradient(red, blue)" }, { background: "linear-gradient(red, blue)" }],
  [
    "a cover at its place",
    { cover: "norvi-art:mountains", coverPosition: { x: 10, y: 20 } },
    { picture: "norvi-art:mountains", position: { x: 10, y: 20 } },
  ],
  ["no cover that calls a server", { cover: "url(https://example.com)", blocks: [text("a")] }, { text: "a" }],
  ["nothing of a locked page", { cover: "red", blocks: [picture], passwordLocked: true }, { text: "" }],
])("a card shows %s", (_what, row, shown) => {
  // The match ignores fields that a case does not name, so the first case can ask for the kind
  // alone. The cover with a url is passed over, and the text of the page shows instead.
  expect(rowPreview({ galleryCard: "cover" }, { id: "r", cells: {}, ...row })).toMatchObject(shown);
});
