import type { Block, DatabaseBlock, Page } from "../records.ts";

const colorPart = (block: Block) => `${block.textColor ?? ""}/${block.backgroundColor ?? ""}`;

function databaseKey(block: DatabaseBlock): string {
  const sort = block.sort ? `${block.sort.columnId}:${block.sort.direction}` : "";
  const columns = block.columns.map((column) => `${column.id}:${column.type}`).join(",");
  const rows = block.rows
    .map((row) => `${row.id}<${row.blocks ? blockStructureKey(row.blocks) : ""}>`)
    .join(",");
  return `${block.view}/${block.boardColumnId ?? ""}/${block.groupColumnId ?? ""}/${sort}/${columns};${rows}`;
}

function innerKey(block: Block): string | undefined {
  switch (block.type) {
    case "columns":
      return block.columns.map((column) => `${column.id}[${blockStructureKey(column.blocks)}]`).join("+");
    case "database":
      return databaseKey(block);
    case "toggle":
      return blockStructureKey(block.children ?? []);
    case "bulleted":
    case "numbered":
    case "todo":
      return block.children?.length ? blockStructureKey(block.children) : undefined;
    case "table":
      return `${block.rows.length}x${block.rows[0]?.length ?? 0}/${block.headerRow ? "h" : ""}${block.headerColumn ? "c" : ""}`;
    default:
      return undefined;
  }
}

/** Keys of whole lists: stored lists never change in place. */
const knownKeys = new WeakMap<readonly Block[], string>();

/** A fingerprint of which blocks stand where, without any text or value in them. */
export function blockStructureKey(blocks: readonly Block[]): string {
  const known = knownKeys.get(blocks);
  if (known !== undefined) return known;
  const key = blocks
    .map((block) => {
      const inner = innerKey(block);
      return `${block.id}:${block.type}{${colorPart(block)}}${inner === undefined ? "" : `(${inner})`}`;
    })
    .join("|");
  knownKeys.set(blocks, key);
  return key;
}

/** Equal for two states of a page that differ only in text and values: such edits join one undo step. */
export function pageSignature(page: Page): string {
  const { icon, iconSize, iconX, cover, coverPosition, parentId, blocks } = page;
  return [
    icon,
    `${iconSize ?? ""},${iconX ?? ""}`,
    cover ?? "",
    coverPosition ? `${coverPosition.x},${coverPosition.y}` : "",
    parentId ?? "",
    blockStructureKey(blocks),
  ].join("|");
}

/** Whether two lists have the same structure key; of a list that was edited only the changed blocks are read. */
function hasSameStructure(a: readonly Block[], b: readonly Block[]): boolean {
  return (
    a.length === b.length &&
    a.every((block, index) => {
      const other = b[index] as Block;
      return block === other || blockStructureKey([block]) === blockStructureKey([other]);
    })
  );
}

/** Whether two states of a page have the same signature. */
export function hasSameSignature(a: Page, b: Page): boolean {
  return (
    hasSameStructure(a.blocks, b.blocks) &&
    pageSignature({ ...a, blocks: [] }) === pageSignature({ ...b, blocks: [] })
  );
}
