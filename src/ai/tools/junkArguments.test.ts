import fc from "fast-check";
import { expect, test } from "vitest";
import { soundPage } from "../../model/blocks/foreignBlocks.ts";
import { createBlock } from "../../model/kinds/textKinds.ts";
import type { Block } from "../../model/records.ts";
import { deepFreeze, paragraph } from "../../model/workspaceFixture.ts";
import { agentTools, runWorkspaceTool } from "./agentTools.ts";
import { context } from "./build/buildFixture.ts";
import { findArgumentFault } from "./findArgumentFault.ts";
import { BuildError } from "./tool.ts";
import { notes } from "./toolFixture.ts";

interface Schema {
  type?: string;
  enum?: string[];
  items?: Schema;
  anyOf?: Schema[];
  properties?: Record<string, Schema>;
  required?: string[];
}

/** What names something here; where nothing does, any of the others. */
const fields: Record<string, string[]> = {
  database: ["tasks"],
  pageId: ["home"],
  id: ["home", "r1"],
  find: ["line", "text", "Chart"],
  after: ["line", "start"],
  blocks: ["line", "box"],
  remove: ["Chart", "Table"],
  name: ["Chart", "Table", "Name", "Sum"],
  title: ["Write", "Read"],
  titles: ["Write", "Read"],
  properties: ["Name", "Due"],
  markdown: ["new", "", "<columns>\n<column>\nx", "| a |\n| - |"],
  icon: ["🎬", ""],
  cover: ["norvi-art:dunes", ""],
  open: ["Table", "Sum"],
  colorBy: ["Status"],
  formula: ['prop("Name")', "1 +"],
};
const columns = ["Name", "Status", "Due", "Hours", "Paid"];
const odd = ["", "2026-02-30", "-1", "__proto__", "constructor", "tasks", "😀"];
const junk = fc.jsonValue({ maxDepth: 2 });

/** Mostly what a schema asks for, and sometimes anything else. */
const fitting = (schema: Schema, field: string): fc.Arbitrary<unknown> =>
  fc.oneof({ weight: 24, arbitrary: exactly(schema, field) }, { weight: 1, arbitrary: junk });

function exactly(schema: Schema, field = ""): fc.Arbitrary<unknown> {
  const { type, enum: choices, items, anyOf, properties = {}, required = [] } = schema;
  if (choices) return fc.constantFrom(...choices);
  if (anyOf) return fc.oneof(...anyOf.map((one) => fitting(one, field)));
  switch (type) {
    case "number":
      return fc.oneof(fc.integer({ min: -2, max: 5 }), fc.double());
    case "boolean":
      return fc.boolean();
    case "array":
      return fc.array(fitting(items ?? {}, field), { maxLength: 3 });
    case "object": {
      const entries = Object.entries(properties).map(([key, one]) => [key, fitting(one, key)] as const);
      const value = fc.oneof(fc.constantFrom(...columns, ...odd, "3", "2026-03-04"), junk);
      if (entries.length === 0) return fc.dictionary(fc.constantFrom(...columns), value, { maxKeys: 3 });
      return fc.record(Object.fromEntries(entries), { requiredKeys: required });
    }
    default: {
      const names = fc.constantFrom(...(fields[field] ?? columns));
      return fc.oneof({ weight: 12, arbitrary: names }, { weight: 1, arbitrary: fc.constantFrom(...odd) });
    }
  }
}

const box = { ...createBlock("toggle", "box"), id: "box", children: [paragraph("text")] } as Block;
const chart = {
  id: "chart",
  type: "view",
  databaseId: "tasks",
  layout: { id: "l", name: "Chart", view: "chart" },
} as Block;
const start = deepFreeze(notes([paragraph("line"), box, chart]));

const writing = agentTools.filter(({ name }) => /^(build|extend|add|delete|update|edit)_/.test(name));

test.each(writing)("$name refuses what it cannot read, and makes only what can be shown", (tool) => {
  let made = 0;
  const callWith = (args: Record<string, unknown>) => {
    if (findArgumentFault(tool, args)) return;
    try {
      const { pages = {} } = runWorkspaceTool(tool.name, args, start, context)?.workspace ?? {};
      for (const [id, page] of Object.entries(pages))
        if (page !== start.pages[id]) expect(soundPage(id, page)).toEqual(page);
      made++;
    } catch (error) {
      if (!(error instanceof BuildError)) throw error;
    }
  };
  const calls = exactly(tool.parameters as Schema) as fc.Arbitrary<Record<string, unknown>>;
  fc.assert(fc.property(calls, callWith), { numRuns: 600 });
  expect(made).toBeGreaterThan(0);
});
