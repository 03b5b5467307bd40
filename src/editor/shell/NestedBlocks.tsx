import { use, useState } from "react";
import { createBlock } from "../../model/kinds/textKinds.ts";
import type { Block, TextBlock } from "../../model/records.ts";
import { NestingLevelContext } from "../text/nestingLevel.ts";
import { type BlockShellProps, NestedEditorContext } from "./shellProps.ts";

/** An editor of what is nested in a toggle or a list item. */
export function NestedBlocks({ parent, shell }: { parent: TextBlock; shell: BlockShellProps }) {
  const { fx, toc, pages, sourcePageId, nesting, inColumn, canCreatePage, canOpenPage, canMoveBlocks } =
    shell;
  const Editor = use(NestedEditorContext);
  const level = use(NestingLevelContext);
  // An empty toggle shows a line to write in, which is stored only once it is written in.
  const [unwritten, setUnwritten] = useState(() => [createBlock()]);
  if (!Editor) return null;
  const store = (children: Block[]) => {
    fx.changeBlock(parent.id, (block) => ({ ...block, children }));
    setUnwritten([createBlock()]);
  };
  return (
    <NestingLevelContext value={level + 1}>
      <Editor
        nesting="toggle"
        inColumn={inColumn || nesting === "column"}
        tocSource={toc ?? []}
        blocks={parent.children?.length ? parent.children : unwritten}
        onChange={store}
        onOutdent={(leaving) => {
          fx.outdentFromToggle(parent.id, leaving);
          setUnwritten([createBlock()]);
        }}
        pages={pages}
        sourcePageId={sourcePageId}
        onCreatePage={canCreatePage ? fx.onCreatePage : undefined}
        onOpenPage={canOpenPage ? fx.onOpenPage : undefined}
        onMoveBlockToPage={canMoveBlocks ? fx.onMoveBlockToPage : undefined}
      />
    </NestingLevelContext>
  );
}
