import { expect, test } from "vitest";
import type { Block } from "../../model/records.ts";
import { mapBlockLists, parseRowIconCover, splitLeadingEmoji, walkBlocks } from "./toolRecords.ts";

const line = (id: string, children?: Block[]) =>
  ({ id, type: "toggle", content: id, ...(children && { children }) }) as Block;
const tree = [
  {
    id: "columns",
    type: "columns",
    columns: [
      { id: "c1", blocks: [line("a", [line("b")])] },
      { id: "c2", blocks: [line("c")] },
    ],
  },
  line("d"),
] as Block[];

const idsIn = (blocks: Block[]) => {
  const ids: string[] = [];
  walkBlocks(blocks, ({ id }) => ids.push(id));
  return ids.join(" ");
};

test("blocks are met in the order in which they are read, and change at any depth", () => {
  expect(idsIn(tree)).toBe("columns a b c d");
  const without = mapBlockLists(tree, (list) => list.filter(({ id }) => id !== "b"));
  expect(idsIn(without)).toBe("columns a c d");
  expect(without[1]).toBe(tree[1]);
  expect(mapBlockLists(tree, (list) => list)).toBe(tree);
});

test.each([
  ["🎬 Films", undefined, "Films", "🎬"],
  ["🎬 Films", "🍿", "Films", "🍿"],
  ["🎬", undefined, "🎬", ""],
  [" Films ", undefined, "Films", ""],
  ["👩🏽‍🚀 Crew", undefined, "Crew", "👩🏽‍🚀"],
])("%j with the icon %j is %j with %j", (title, icon, name, sign) => {
  expect(splitLeadingEmoji(title, icon)).toEqual({ title: name, icon: sign });
});

test("a row takes one emoji and a stored picture, and says what it was given else", () => {
  expect(parseRowIconCover({ _icon: "", _cover: "norvi-art:dunes" })).toEqual({
    icon: "",
    cover: "norvi-art:dunes",
  });
  const gradient = "linear-gradient(120deg, #fff 0%, red 100%)";
  expect(parseRowIconCover({ _cover: gradient })).toEqual({ cover: gradient });
  for (const address of ["url(//a.example/b.png)", "image-set('//a.example/b.png' 1x)"])
    expect(() => parseRowIconCover({ _cover: `${gradient}, ${address}` })).toThrow("_cover must be");
  expect(() => parseRowIconCover({ _icon: "🎬🎬" })).toThrow('_icon must be one emoji, not "🎬🎬".');
  expect(() => parseRowIconCover({ _cover: "https://a.example/b.png" })).toThrow(
    '_cover must be an https link to a PNG, JPEG, WebP or GIF image, not "https://a.example/b.png".',
  );
});
