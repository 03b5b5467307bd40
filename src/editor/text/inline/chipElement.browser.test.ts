import { expect, test } from "vitest";
import { createPageRecord } from "../../../model/constructors.ts";
import { parseMentionChip } from "../../../model/text/mentionChips.ts";
import { createChipElement } from "./chipElement.ts";

test.each(["constructor", "__proto__", "toString"])(
  "a mention of the page %s, which is none, says so",
  (id) => {
    const token = `@[page:${id}|Plan]`;
    const chip = parseMentionChip(token);
    if (!chip) throw new Error("This is a mention");
    const pages = { home: createPageRecord("Home", "", null, []) };
    expect(createChipElement(token, chip, pages).dataset).toMatchObject({ label: "Plan", missing: "" });
  },
);
