/*
 * Connects a text surface to the operations of the list, binding this block's id to the callbacks
 * that need one. Typed text passes through takeInput first, whose result tells the surface whether
 * the text was used up. Nested blocks are built here and handed to the surface ready to draw.
 */
import { isMarkedText } from "../../model/kinds/blockKinds.ts";
import { isNestingBlock } from "../../model/pageRules.ts";
import type { TextBlock as TextRecord } from "../../model/records.ts";
import { slots } from "../../seams/slots.ts";
import type { BlockOperations } from "../blockList.ts";
import { layoutTriggerIndex } from "../slash/slashQuery.ts";
import { TextBlock } from "../text/TextBlock.tsx";
import { NestedBlocks } from "./NestedBlocks.tsx";
import type { ContentProps } from "./shellProps.ts";

/** What typed text means beyond itself; true when it was used up. */
function takeInput(fx: BlockOperations, block: TextRecord, text: string): boolean {
  const { id } = block;
  // Markdown comes first: text that it uses up never reaches the slash menu or the gallery.
  if (fx.applyMarkdown(id, text)) return true;
  fx.handleSlashInput(id, text);
  // Compared with null further down, since index 0 is a valid trigger at the very start of the
  // text.
  const trigger = isMarkedText(block) && slots.moduleGallery.value ? layoutTriggerIndex(text) : null;
  if (trigger === null) return false;
  // The slash handler has already seen this text, so its menu is closed before the gallery takes
  // over.
  fx.setSlash(null);
  // Keeps only what stands in front of the trigger: with a trigger at 6, the first six characters
  // stay. The gallery gets the full text as restore.
  fx.changeBlock(id, (now) => ({ ...now, content: text.slice(0, trigger) }) as TextRecord);
  fx.setGallery({ blockId: id, tab: "modules", restore: text });
  return true;
}

/** A text block with its surface, wired to the list. */
export function TextContent({ shell }: ContentProps<TextRecord>) {
  const { block, fx, number, onlyBlock, slash, pages, canOpenPage, canCreatePage } = shell;
  const { id } = block;
  // A toggle gets its nested editor even without children, because that editor then offers a line
  // to write in. Other nesting blocks get one only once they have children.
  const hasNested = block.type === "toggle" || (isNestingBlock(block) && !!block.children?.length);
  return (
    <TextBlock
      // Another kind gets a new surface.
      key={block.type}
      block={block}
      number={number}
      showParagraphPlaceholder={onlyBlock}
      slashOpen={slash !== null}
      pages={pages}
      nestedBlocks={hasNested ? <NestedBlocks parent={block} shell={shell} /> : undefined}
      onChange={(next) => fx.updateBlock(id, next)}
      onInputContent={(text) => takeInput(fx, block, text)}
      onEnter={(before, after) => fx.splitBlock(id, before, after)}
      onPaste={(before, after, text, html, more) =>
        fx.pasteStructuredText(id, before, after, text, html, more)
      }
      onBackspaceAtStart={() => fx.backspaceAtStart(id)}
      onDeleteAtEnd={() => fx.deleteAtEnd(id)}
      onArrowOut={(direction) => fx.moveFocus(id, direction)}
      onSlashMove={fx.moveSlashSelection}
      onSlashCommit={fx.commitSlashSelection}
      onSlashClose={() => fx.setSlash(null)}
      onOpenPage={canOpenPage ? fx.onOpenPage : undefined}
      onCreateSubpage={canCreatePage ? (title, rest) => fx.createSubpageFrom(id, title, rest) : undefined}
    />
  );
}
