/*
 * Draws a block as one editable box whose text is never rendered by React: the browser changes it
 * while somebody types, and an effect writes the block's content into the element only where the
 * two differ. Typed text goes out through the props, and keys become callbacks of the list, with
 * the caret's offsets read from the element at that moment. The effect also counts its runs for
 * each block id in a map shared by the whole module, so the count rises when a block's object
 * changes, not at each render.
 */
import { useLayoutEffect, useRef } from "react";
import { splitMarkedText } from "../../model/text/markedText.ts";
import type { TextBlockProps } from "../contract.ts";
import { getSelectionOffsets, setSelectionOffsets } from "../text/caret.ts";

/** How often each block's surface was drawn. */
export const surfaceDrawings = new Map<string, number>();

/** A plain surface for tests of lists: no marks, no menus, only text and the keys that lists ask for. */
export function TestSurface(props: TextBlockProps) {
  const { block } = props;
  const surface = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    surfaceDrawings.set(block.id, (surfaceDrawings.get(block.id) ?? 0) + 1);
    const element = surface.current;
    // After typing, the element already has the text that comes back, so it is left alone and the
    // caret stays.
    if (!element || element.textContent === block.content) return;
    // The offset must be read before the text is replaced, because that removes the nodes in which
    // the selection stands.
    const { start } = getSelectionOffsets(element);
    const hasFocus = document.activeElement === element;
    element.textContent = block.content;
    if (hasFocus) setSelectionOffsets(element, start, start);
  }, [block]);

  return (
    <>
      <div
        ref={surface}
        role="textbox"
        tabIndex={0}
        contentEditable="plaintext-only"
        suppressContentEditableWarning
        data-editable="true"
        style={{ whiteSpace: "pre-wrap", minHeight: "1.6em" }}
        onInput={(event) => {
          const content = event.currentTarget.textContent ?? "";
          // A truthy answer means that the input was taken care of, and no ordinary change is
          // reported.
          if (!props.onInputContent(content)) props.onChange({ ...block, content });
        }}
        onKeyDown={(event) => {
          const { start, end } = getSelectionOffsets(event.currentTarget);
          const text = event.currentTarget.textContent ?? "";
          const take = (action: () => void) => {
            event.preventDefault();
            action();
          };
          // The two cases for the open slash menu must stand before the plain ones, or Enter would
          // split the block instead of choosing a command.
          if (props.slashOpen && event.key === "Enter") take(props.onSlashCommit);
          else if (props.slashOpen && event.key === "ArrowDown") take(() => props.onSlashMove(1));
          else if (event.key === "Enter") take(() => props.onEnter(...splitMarkedText(text, start, end)));
          else if (event.key === "Backspace" && start === 0 && end === 0) take(props.onBackspaceAtStart);
          else if (event.key === "ArrowUp" && start === 0 && props.onArrowOut(-1)) event.preventDefault();
          else if (event.key === "ArrowDown" && end === text.length && props.onArrowOut(1))
            event.preventDefault();
        }}
      />
      {props.toggleChildren && <div style={{ paddingInlineStart: 24 }}>{props.toggleChildren}</div>}
    </>
  );
}
