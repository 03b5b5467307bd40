import {
  Columns2,
  Columns3,
  Heading1,
  Heading2,
  Heading3,
  List,
  ListCollapse,
  ListTodo,
  StickyNote,
  Type,
} from "lucide-react";
import { nestedLists } from "../../../model/blocks/blockWalk.ts";
import { isTextBlock } from "../../../model/kinds/blockKinds.ts";
import type { Block } from "../../../model/records.ts";
import type { BlockList, ColorGrid, KindButton } from "../../blockList.ts";
import { setBlockColor } from "../listEdits.ts";
import { wrapInColumns } from "../turnInto.ts";

const kindChoices: readonly Omit<KindButton, "run">[] = [
  { type: "paragraph", label: "Text", icon: Type },
  { type: "heading1", label: "Heading 1", icon: Heading1 },
  { type: "heading2", label: "Heading 2", icon: Heading2 },
  { type: "heading3", label: "Heading 3", icon: Heading3 },
  { type: "todo", label: "To-do", icon: ListTodo },
  { type: "toggle", label: "Toggle list", icon: ListCollapse },
  { type: "bulleted", label: "Bulleted list", icon: List },
  { type: "page", label: "Page", icon: StickyNote },
];

/** Databases and column sets stand in no column, nor does a block that holds one. */
const fitsColumn = (block: Block): boolean =>
  block.type !== "database" &&
  block.type !== "columns" &&
  nestedLists(block).every((inner) => inner.every(fitsColumn));

/** What a block can become. A block without text would lose its content, so it can only be put in columns. */
export function turnIntoButtons(list: BlockList, block: Block): KindButton[] {
  const { onCreatePage, nesting, inColumn } = list.props;
  const kinds = isTextBlock(block)
    ? kindChoices
        .filter((choice) => choice.type !== "page" || onCreatePage)
        .map((choice) => ({ ...choice, run: () => list.fx.changeType(block.id, choice.type) }))
    : [];
  if (nesting === "column" || inColumn || !fitsColumn(block)) return kinds;
  const wrap = (count: number) => () => {
    list.set({ slash: null, menuFor: null });
    list.edit(wrapInColumns(list.blocks, block.id, count));
  };
  return [
    ...kinds,
    { type: "columns2", label: "2 columns", icon: Columns2, run: wrap(2) },
    { type: "columns3", label: "3 columns", icon: Columns3, run: wrap(3) },
  ];
}

export function colorGrids(list: BlockList, block: Block): ColorGrid[] {
  const grid = (label: ColorGrid["label"], field: ColorGrid["field"]): ColorGrid => ({
    label,
    field,
    current: block[field],
    choose: (color) => void list.edit(setBlockColor(list.blocks, block.id, field, color)),
  });
  return [grid("Text color", "textColor"), grid("Background color", "backgroundColor")];
}
