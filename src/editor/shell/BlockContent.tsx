/*
 * Fits a component that knows only its own block into the block frame. The operations of the shell
 * are bound to the block's id here, so the component gets plain callbacks such as onChange and
 * onRemove. One wrapper takes the component itself, the other a slot that holds it.
 */
import { type ComponentType, Suspense, use } from "react";
import type { Block } from "../../model/records.ts";
import type { BlockKindProps } from "../../seams/blockProps.ts";
import type { Slot } from "../../seams/slot.ts";
import { type ContentProps, NestedEditorContext } from "./shellProps.ts";

interface BlockContentProps<Kind extends Block> extends ContentProps<Kind> {
  Component: ComponentType<BlockKindProps<Kind>>;
}

function BlockContent<Kind extends Block>({ Component, shell }: BlockContentProps<Kind>) {
  const { block, fx, pages, toc, sourcePageId, canOpenPage } = shell;
  // Comes through a context; where that holds no editor, renderEditor draws nothing.
  const Editor = use(NestedEditorContext);
  // A component whose code is still loading leaves just its own place empty, not the frame around
  // it.
  return (
    <Suspense fallback={null}>
      <Component
        block={block}
        onChange={(next) => fx.updateBlock(block.id, next)}
        onUpdate={(change, by) => fx.changeBlock(block.id, (now) => change(now as Kind), by)}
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

/** Fills the frame by a component that need not know how a list and its frames work together. */
export const drawnBy =
  <Kind extends Block>(Component: ComponentType<BlockKindProps<Kind>>) =>
  (props: ContentProps<Kind>) => <BlockContent Component={Component} {...props} />;

/** The same with what a later room puts into a slot. */
export const drawnByRoom =
  <Kind extends Block>(slot: Slot<ComponentType<BlockKindProps<Kind>>>) =>
  (props: ContentProps<Kind>) => {
    // Read at each drawing and not when the wrapper is made, so the slot may be filled after this
    // module has run.
    const Component = slot.value;
    return Component ? <BlockContent Component={Component} {...props} /> : null;
  };
