/*
 * Checks the code around a stored drawing without opening an editor: what a snapshot keeps, which
 * words and signature come out of it, when a preview picture is out of date, how files are decoded
 * and handed over, and which addresses are allowed. The tests share one fixed clock and a builder
 * of small elements, so ages and versions are exact. Where files are read, a plain object and a
 * function take the place of the editor and the storage.
 */
import { expect, test } from "vitest";
import { type DrawingData, type DrawingElement, drawingSignature, pickAppState } from "../drawingData.ts";
import { isOutdated } from "../drawnPicture.ts";
import { isEmbeddable, isOutsideLink } from "./addresses.ts";
import { decodeDataUrl, restoreDrawingFiles } from "./drawingFiles.ts";
import { extractDrawingText, makeDrawingSnapshot } from "./drawingSnapshot.ts";

const day = 24 * 60 * 60 * 1000;
const now = 100 * day;
/**
 * `fields` is spread last, so it overrides the defaults, even with an explicit undefined as for
 * the element without a date.
 */
const element = (id: string, fields: Partial<DrawingElement> = {}): DrawingElement => ({
  id,
  type: "rectangle",
  version: 1,
  versionNonce: 1,
  isDeleted: false,
  updated: now,
  ...fields,
});

test("a snapshot tells of deletions for 30 days, and holds the pictures in use", () => {
  // Deleted elements stay while their age is below 30 days: 29 passes and 31 does not. Without a
  // date the age counts as now - now = 0, so that element stays.
  const elements = [
    element("shown", { fileId: "used" }),
    element("lately", { isDeleted: true, updated: now - 29 * day, fileId: "gone" }),
    element("long ago", { isDeleted: true, updated: now - 31 * day }),
    element("undated", { isDeleted: true, updated: undefined }),
  ];
  const meta = { mimeType: "image/png", created: 1 };
  const state = { gridSize: 20, scrollX: 5, viewBackgroundColor: "#fff", gridStep: undefined };
  const data = makeDrawingSnapshot(elements, state, { used: meta, gone: meta }, now);
  expect(data.elements.map(({ id }) => id)).toEqual(["shown", "lately", "undated"]);
  // The picture of the lately deleted element goes although the element itself is kept, because
  // only shown elements count as users of a file.
  expect(data.fileMeta).toEqual({ used: meta });
  // Compared as text, so the order of the keys counts too: the colour comes first though `state`
  // names it later.
  expect(JSON.stringify(data.appState)).toBe('{"viewBackgroundColor":"#fff","gridSize":20}');
  expect(data.elements[0]).not.toBe(elements[0]);
});

test("what did not change stays the same record from one snapshot to the next", () => {
  const scene = [element("a"), element("b")];
  const first = makeDrawingSnapshot(scene, {}, {}, now);
  // Changes the element in place, as the editor does. The new version makes the second snapshot
  // copy it, while the first keeps its own rectangle.
  Object.assign(scene[1] as object, { version: 2, type: "ellipse" });
  const second = makeDrawingSnapshot(scene, {}, {}, now, first.elements);
  expect(second.elements[0]).toBe(first.elements[0]);
  expect([first.elements[1]?.type, second.elements[1]?.type]).toEqual(["rectangle", "ellipse"]);
});

test("the words of a drawing are those that were written, without deleted ones", () => {
  const texts = [
    element("a", { type: "text", text: "bro\nken", originalText: " broken " }),
    element("b", { type: "text", text: "plain" }),
    element("c", { type: "text", text: " ", originalText: " " }),
    element("d", { type: "text", text: "gone", isDeleted: true }),
  ];
  // `originalText` wins over the wrapped `text` and is trimmed; a text of blanks becomes empty and
  // adds no line.
  expect(extractDrawingText(texts)).toBe("broken\nplain");
});

test("a signature changes with what is drawn", () => {
  const settings = pickAppState({ viewBackgroundColor: "#fff" });
  const before = drawingSignature([element("a"), element("b")], settings);
  expect(before).toBe('2:32:{"viewBackgroundColor":"#fff"}');
  for (const change of [{ version: 2 }, { isDeleted: true }])
    expect(drawingSignature([element("a"), element("b", change)], settings)).not.toBe(before);
  expect(drawingSignature([element("a"), element("b")], {})).not.toBe(before);
  // High versions on many elements must not make the middle number ever longer: it stays within
  // ten digits and may be negative.
  const many = Array.from({ length: 50 }, (_, index) => element(`${index}`, { version: 9999 }));
  expect(drawingSignature(many, {})).toMatch(/^50:-?\d{1,10}:\{\}$/);
});

test("a picture that shows an older state is known by what it says of itself", () => {
  const data: DrawingData = { elements: [element("a")], appState: {}, fileMeta: {} };
  // Percent-encoded, because the quotes in a signature with settings would end the attribute.
  const stamp = encodeURIComponent(drawingSignature(data.elements, {}));
  const picture = (stamped: string) => `data:image/svg+xml;base64,${btoa(`<svg ${stamped}></svg>`)}`;
  expect(isOutdated(picture(`data-drawing="${stamp}"`), data)).toBe(false);
  // Reads 1:9:{} once decoded, so it differs from the current signature in the middle number.
  expect(isOutdated(picture('data-drawing="1%3A9%3A%7B%7D"'), data)).toBe(true);
  expect(isOutdated(undefined, data)).toBe(true);
  // From the time when photos were negatives in the dark theme.
  const withPhoto = { ...data, elements: [element("a", { type: "image" })] };
  expect(isOutdated(picture(`data-drawing="${stamp}"`), withPhoto)).toBe(true);
  expect(isOutdated(picture(`data-drawing="${stamp}" id="dark"`), withPhoto)).toBe(false);
  // Drawn by another program, which knows best.
  expect(isOutdated(picture(""), data)).toBe(false);
  // With nothing shown there is nothing to draw, so a missing picture is not outdated.
  expect(isOutdated(undefined, { ...data, elements: [element("a", { isDeleted: true })] })).toBe(false);
  expect(isOutdated(undefined, null)).toBe(false);
});

// Without `;base64` the data is percent-decoded, and without a type it gets the general binary
// one. Only the first comma separates, so `a,b` keeps its own.
test.each([
  ["data:image/png;base64,AAE=", "image/png", [0, 1]],
  ["data:,%C3%A9", "application/octet-stream", [0xc3, 0xa9]],
  ["data:text/plain;charset=utf-8,a,b", "text/plain", [0x61, 0x2c, 0x62]],
])("%s is decoded", async (address, type, bytes) => {
  const blob = decodeDataUrl(address);
  expect(blob.type).toBe(type);
  expect(Array.from(new Uint8Array(await blob.arrayBuffer()))).toEqual(bytes);
});

test("the editor is given the pictures that it lacks, all at once", async () => {
  const meta = { mimeType: "image/png", created: 1 };
  // `known` is already in the editor, `unreadable` fails to load and `unstored` has no entry in
  // `files`. None of them may keep `lacking` from arriving.
  const fileMeta = { known: meta, lacking: meta, unreadable: meta, unstored: meta };
  // Holds one list for each call, so the expected single list also proves that there was one call.
  const added: string[][] = [];
  const editor = {
    getFiles: () => ({ known: {} }) as never,
    addFiles: (files: { id: string }[]) => void added.push(files.map(({ id }) => id)),
  };
  const read = async (reference: string) => {
    if (reference === "broken") throw new Error("gone");
    return `data:image/png;base64,${reference}`;
  };
  const files = { known: "a", lacking: "b", unreadable: "broken" };
  await restoreDrawingFiles(editor, { elements: [], appState: {}, fileMeta }, files, read);
  expect(added).toEqual([["lacking"]]);
});

test("only videos of the two hosts play within a drawing, and only outside links lead out of it", () => {
  const allowed = [
    "https://www.youtube.com/watch?v=1",
    "https://youtu.be/1",
    "https://player.vimeo.com/video/1",
  ];
  // In turn: the host is merely the start of a longer one, the scheme is not https, the host
  // stands in the path, and there is no scheme.
  const refused = [
    "https://www.youtube.com.evil.example/",
    "http://www.youtube.com/watch",
    "https://evil.example/https://youtube.com/",
    "youtube.com",
  ];
  expect(allowed.map(isEmbeddable)).toEqual([true, true, true]);
  expect(refused.map(isEmbeddable)).toEqual([false, false, false, false]);
  // The capitals show that the case of a scheme does not matter.
  const links = ["https://a.test", "MAILTO:a@b.test", "ftp://a.test", "#element"];
  expect(links.map(isOutsideLink)).toEqual([true, true, false, false]);
});
