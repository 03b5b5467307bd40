import { Suspense, use } from "react";
import { blockKindComponent } from "../kinds/kindComponents.ts";
import { ColumnGrid } from "./ColumnGrid.tsx";
import { type BlockShellProps, NestedEditorContext } from "./shellProps.ts";

/** The line of a divider; a click on it opens the menu that its handle opens. */
function DividerLine({ block, fx }: BlockShellProps) {
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: as above
    <div className="divider-line" onClick={() => fx.setBlockMenuFor(block.id)} />
  );
}

/** What a block that is no text shows inside its frame. */
export function BlockContent({ shell }: { shell: BlockShellProps }) {
  const { block, fx, pages, toc, sourcePageId, canOpenPage } = shell;
  const Editor = use(NestedEditorContext);
  if (block.type === "divider") return <DividerLine {...shell} />;
  if (block.type === "columns") return <ColumnGrid set={block} shell={shell} />;

  const Kind = blockKindComponent(block.type);
  if (!Kind) return null;
  return (
    <Suspense fallback={null}>
      <Kind
        block={block}
        onChange={(next) => fx.updateBlock(block.id, next)}
        onUpdate={(change) => fx.changeBlock(block.id, change)}
        onRemove={() => fx.removeBlock(block.id)}
        pageId={sourcePageId}
        pages={pages}
        onOpenPage={canOpenPage ? fx.onOpenPage : undefined}
        toc={toc}
        onPress={block.type === "button" ? () => fx.pressButton(block) : undefined}
        renderEditor={(props) => Editor && <Editor {...props} />}
      />
    </Suspense>
  );
}
