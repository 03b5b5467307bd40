import { expect, test } from "vitest";
import { blockKinds } from "../kinds/blockKinds.ts";
import type { Block, BlockType } from "../records.ts";
import { mergeBlock } from "./mergeBlocks.ts";

/**
 * Names and addresses are wholes: half of one and half of another would be neither. An add-on makes the text of its
 * block from the data.
 */
const wholes = ["url", "fileName", "name", "text"];

test.each(Object.keys(blockKinds) as BlockType[])(
  "%s: words that two devices write in one text all stay",
  (type) => {
    const kind = blockKinds[type] as (typeof blockKinds)["paragraph"];
    const made = { ...(kind.make() as Block), type } as Block;
    const read = (block: Block) =>
      [
        ...kind.lines(block as never, () => []),
        ...kind.searchParts(block as never).flatMap(({ texts }) => texts),
      ].join("\n");
    // Texts that a new block lacks, such as what was said in a file, are found by what is looked for.
    const fields = new Set(Object.keys(made));
    read(
      new Proxy(made, {
        get: (block, field) => {
          if (typeof field === "string") fields.add(field);
          return Reflect.get(block, field);
        },
      }),
    );
    for (const field of fields) {
      const value = made[field as keyof Block] ?? "";
      if (typeof value !== "string" || wholes.includes(field)) continue;
      const write = (text: string) => ({ ...made, [field]: text }) as Block;
      if (!read(write("qqwords")).includes("qqwords")) continue;
      const merged = mergeBlock(write("one two"), write("zero one two"), write("one two three"));
      expect(merged).toMatchObject({ [field]: "zero one two three" });
    }
  },
);
