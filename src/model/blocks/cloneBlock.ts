import { newId } from "../ids.ts";
import { isNestingBlock } from "../pageRules.ts";
import type { Block, Row } from "../records.ts";

const cloneAll = (blocks: readonly Block[]) => blocks.map(cloneBlock);

function cloneRow(row: Row): Row {
  return { ...row, id: newId("row"), ...(row.blocks && { blocks: cloneAll(row.blocks) }) };
}

/** A deep copy with fresh ids throughout; the properties of a database keep theirs, so cells stay valid. */
export function cloneBlock(block: Block): Block {
  const copy: Block = { ...structuredClone(block), id: newId(block.type) };
  // Nested blocks are shown by nesting kinds only; others carry them along, and no id may stand twice.
  if (block.children) copy.children = cloneAll(block.children);
  else if (block.type === "toggle" && isNestingBlock(block)) copy.children = [];

  if (copy.type === "columns") {
    copy.columns = copy.columns.map((column) => ({
      ...column,
      id: newId("column"),
      blocks: cloneAll(column.blocks),
    }));
  } else if (copy.type === "button") {
    copy.template = cloneAll(copy.template);
  } else if (copy.type === "database") {
    const { templates, defaultTemplateId } = copy;
    copy.rows = copy.rows.map(cloneRow);
    if (!templates) return copy;
    copy.templates = templates.map(cloneRow);
    const index = templates.findIndex((template) => template.id === defaultTemplateId);
    const newDefault = copy.templates[index]?.id;
    if (newDefault) copy.defaultTemplateId = newDefault;
    else delete copy.defaultTemplateId;
  }
  return copy;
}
