/*
 * Draws the frame around one block: the add button and the drag handle, the content chosen by the
 * block's kind, and the menus and gallery that open at it. What is dragged, selected, open or
 * hinted comes in through the properties, and events go out through fx. Blocks can lie inside
 * blocks, and events of the inner ones bubble through the outer frames, so several handlers first
 * check whose event it is. The guard stands around the content alone, so the controls remain when
 * a block fails.
 */
import { type DragEvent, type FocusEvent, type MouseEvent, memo } from "react";
import { isTextBlock } from "../../model/kinds/blockKinds.ts";
import { findPage } from "../../model/pageMap.ts";
import { marks } from "../../seams/blockMarks.ts";
import { slots } from "../../seams/slots.ts";
import { lazyPart } from "../../ui/lazyPart.tsx";
import { editorKindOf } from "../kinds/editorKinds.ts";
import { hasControls } from "../list/operations/controlKeys.ts";
import { keepFocus } from "../list/operations/writeOn.ts";
import { menuEntries } from "../slash/menuEntries.ts";
import { BlockGuard } from "./BlockGuard.tsx";
import type { BlockShellProps } from "./shellProps.ts";
import { isTouchFirst } from "./touchFirst.ts";
import "./blockShell.css";

/**
 * Waits for the code of the menu and for the menu entries together, so the entries have been
 * fetched by the time the menu is first drawn.
 */
const BlockMenu = lazyPart(
  async () => {
    const [{ BlockMenu }] = await Promise.all([import("./BlockMenu.tsx"), menuEntries.fetch()]);
    return BlockMenu;
  },
  { isUrgent: true },
);
const SlashMenu = lazyPart(() => import("../slash/SlashMenu.tsx").then((file) => file.SlashMenu), {
  isUrgent: true,
});

/** The two controls beside a block. Its keys do the same, so they are no stops for the Tab key. */
function BlockControls({ block, fx, menuOpen }: BlockShellProps) {
  const classes = ["block-controls", menuOpen && "open", !isTextBlock(block) && "without-text"];
  return (
    <div className={classes.filter(Boolean).join(" ")}>
      <button
        type="button"
        className="add-block"
        tabIndex={-1}
        title="Add block"
        onClick={() => fx.addAfter(block.id)}
      />
      <button
        type="button"
        className="drag-handle"
        tabIndex={-1}
        title="Drag to move, or click for block options"
        draggable
        onDragStart={(event) => {
          // The drag is reported here, for this block; left to bubble, the event would also pass
          // through the frames of outer blocks.
          event.stopPropagation();
          fx.startBlockDrag(event, block);
        }}
        onDragEnd={(event) => {
          event.stopPropagation();
          fx.endDrag();
        }}
        onClick={() => fx.setBlockMenuFor(menuOpen ? null : block.id)}
      />
    </div>
  );
}

function Gallery({ block, gallery, nesting, inColumn, fx }: BlockShellProps) {
  const ModuleGallery = slots.moduleGallery.value;
  // The slot may still be empty; then there is no gallery, even if one was asked for.
  if (!gallery || !ModuleGallery) return null;
  const { fill, tab } = gallery;
  // Layouts are not offered inside a column or while columns are being filled, so no columns are
  // put into columns from here. For the hint, column 0 of 3 reads "Column 1 of 3".
  return (
    <ModuleGallery
      allowLayouts={nesting !== "column" && !inColumn && !fill}
      initialTab={tab}
      columnHint={fill && `Column ${fill.column + 1} of ${fill.total}`}
      onPickLayout={(widths) => fx.placeLayout(block.id, widths)}
      onPickModule={(item) => fx.placeModule(block.id, item)}
      onClose={fx.closeGallery}
    />
  );
}

/**
 * True when the frame itself is dragged, and false for a selected word, a link or a block within
 * it, whose events bubble up to here.
 */
const isOwn = (event: DragEvent | FocusEvent) => event.target === event.currentTarget;

/** What a pointer drags or selects in a block without moving the block: sliders, players, words to copy. */
const draggedWithin = "input, textarea, audio, video, .voice-note-words";

/** The surface that gains or loses the focus, when it is this block's own. */
function ownSurface(event: FocusEvent): HTMLElement | null {
  const { target, currentTarget } = event;
  const isSurface = target instanceof HTMLElement && target.matches(marks.editable);
  // Focus in a text within a column reaches the frame of the columns too. The nearest shell of
  // that text is the inner one, so the outer frame gets null and leaves the matter to the inner.
  return isSurface && target.closest(`.${marks.shell}`) === currentTarget ? target : null;
}

/**
 * The frame of one block: its controls, what it shows and the menus that open at it. It keeps no state
 * and is drawn again only when one of its properties changed.
 */
export const BlockShell = memo(function BlockShell(props: BlockShellProps) {
  const { block, fx, isDragging, isSelected, dropHint, menuOpen, slash, slashResults, pages } = props;
  const { id, type } = block;
  // Hidden only when the list of pages is there and lacks the page; until the pages are known the
  // block stays visible. It remains in the DOM either way.
  const isMissingPage = type === "page" && !!block.pageId && !!pages && !findPage(pages, block.pageId);
  const { Content, isColored, isDraggedWhole } = editorKindOf(block);
  const isDraggable = isSelected || isDraggedWhole;
  // A drop inside the block is shown by a class on the frame, a drop at one of its sides by a line
  // of its own: left and right mark a new column, the other places an insertion.
  const hintPlace = dropHint && dropHint.placement !== "inside" ? dropHint.placement : null;
  const hintKind = hintPlace === "left" || hintPlace === "right" ? "column-drop-hint" : "block-insert-hint";
  const classes = [
    marks.shell,
    `block-${type}`,
    isDragging && "dragging",
    isSelected && "marquee-highlighted",
    dropHint?.placement === "inside" && "drop-inside",
  ];
  return (
    <div
      className={classes.filter(Boolean).join(" ")}
      data-block-id={id}
      data-text-color={isColored ? block.textColor : undefined}
      data-background-color={isColored ? block.backgroundColor : undefined}
      hidden={isMissingPage}
      draggable={isDraggable || undefined}
      // Players tell of no press, only that the pointer has come.
      onPointerOver={({ target, currentTarget }) => {
        // Set directly on the element, without a new drawing. Over a slider the frame stops being
        // draggable, so the pointer moves the slider and not the block; over the rest of the frame
        // it becomes draggable again.
        if (isDraggable) currentTarget.draggable = !(target as Element).closest(draggedWithin);
      }}
      onKeyDown={(event) => fx.handleBlockKeys(event, block)}
      onFocus={(event) => {
        // The focused surface is recorded on touch devices only; elsewhere element is false and
        // nothing is set.
        const element = isTouchFirst() && ownSurface(event);
        if (element) fx.setFocused({ id, element });
      }}
      onBlur={(event) => {
        const element = ownSurface(event);
        // Cleared only while this element is still the recorded one. If another surface has
        // already taken its place, that entry stays.
        if (element) fx.setFocused((focused) => (focused?.element === element ? null : focused));
      }}
      onDragStart={(event) => isOwn(event) && fx.startBlockDrag(event, block)}
      onDragEnd={(event) => isOwn(event) && fx.endDrag()}
      onClick={(event: MouseEvent<HTMLElement>) => {
        const { target, currentTarget } = event;
        // Menus are drawn elsewhere, but their clicks arrive here too.
        const isInBlock = target instanceof Element && currentTarget.contains(target);
        // A click on the controls keeps the selection, so the block menu can be opened while
        // blocks are selected.
        if (isSelected && isInBlock && !target.closest(".block-controls")) fx.clearSelection();
      }}
    >
      {hintPlace && <div className={`${hintKind} ${hintPlace}`} aria-hidden="true" />}
      <BlockControls {...props} />
      {menuOpen && <BlockMenu {...props} />}
      <div className="block-content" ref={hasControls(block) ? keepFocus : undefined}>
        <BlockGuard>
          <Content shell={props} />
        </BlockGuard>
      </div>
      {props.gallery && <Gallery {...props} />}
      {slash && slashResults.length > 0 && <SlashMenu slash={slash} results={slashResults} fx={fx} />}
    </div>
  );
});
