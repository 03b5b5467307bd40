/*
 * Lets whole blocks of one list be selected with the pointer and then acted on with keys, the
 * clipboard or a menu. A press goes through pressEffect, which decides whether the selection
 * stays, is cleared or gives way to a drawn box; following the pointer is left to the lazily
 * fetched selecting part. The selected ids live in list.state, where the listeners read them at
 * the moment of an event, while rendering goes by the state prop. Keys and pastes are listened for
 * only while something is selected.
 */
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { findBlockElement } from "../../../seams/blockMarks.ts";
import { useLayer } from "../../../ui/layers.ts";
import { lazyPart } from "../../../ui/lazyPart.tsx";
import type { AnchorBox } from "../../../ui/menu/placeMenu.ts";
import { Notice } from "../../../ui/Notice.tsx";
import type { ListExtensionProps } from "../../blockList.ts";
import { beginWithPress } from "../beginWith.ts";
import { ownShellOf } from "../placedShells.ts";
import { leaveSelection } from "./blockSpan.ts";
import { prepareCopying } from "./copyBlocks.ts";
import { watchSelectAll } from "./selectAllKey.ts";
import { selecting } from "./selecting.ts";
import { hasSelectedText, isForSelection, isOnText, pressEffect } from "./selectionPress.ts";
import "../move.css";

const noticeMs = 5000;

const SelectionMenu = lazyPart(() => import("./SelectionMenu.tsx").then((file) => file.SelectionMenu), {
  isUrgent: true,
});

/** The selection of whole blocks of one list: drawn with the pointer, used with keys and a menu. */
export function SelectionExtension({ list, state }: ListExtensionProps) {
  const [menuAt, setMenuAt] = useState<AnchorBox | null>(null);
  const [hasFailed, setFailed] = useState(false);
  const frame = useRef<HTMLDivElement>(null);
  const hasSelection = state.selectedIds.length > 0;
  // Leaving this way puts the caret at the end of the block the selection had grown to, or of its
  // last text block when no such head is known.
  useLayer(() => leaveSelection(list, "head"), hasSelection);

  const copy = async (isCut: boolean) => {
    const { copySelected } = selecting.part ?? (await selecting.fetch());
    // False means that nothing reached the clipboard. A cut has then removed nothing either, which
    // the notice below relies on.
    if (await copySelected(list, isCut)) return;
    setFailed(true);
    setTimeout(() => setFailed(false), noticeMs);
  };
  /** One block has its own menu, several have one for them all. */
  const openMenuByKey = () => {
    const [first = "", ...others] = list.state.selectedIds;
    const shell = list.element && findBlockElement(list.element, first);
    if (others.length === 0) list.fx.setBlockMenuFor(first);
    else if (shell) setMenuAt(shell.getBoundingClientRect());
  };
  // An effect event sees the current copy and openMenuByKey, so the effect that listens need not
  // run again at each render. Until the selecting part has arrived there is no action, and the key
  // passes on untouched.
  const onKey = useEffectEvent((event: KeyboardEvent) => {
    const action = selecting.part?.selectionKeyAction(list, event, {
      copy: (isCut) => void copy(isCut),
      openMenu: openMenuByKey,
    });
    if (!action) return;
    event.preventDefault();
    event.stopPropagation();
    action();
  });
  useEffect(() => {
    if (!hasSelection) return;
    void selecting.fetch().catch(() => {});
    prepareCopying();
    const listener = (event: KeyboardEvent) => onKey(event);
    const paste = (event: ClipboardEvent) => {
      if (selecting.part?.pasteOverSelected(list, event)) event.preventDefault();
    };
    // Capturing on the window puts these ahead of the handlers inside the editor, so a key meant
    // for the blocks can be stopped before a text gets it.
    window.addEventListener("keydown", listener, true);
    window.addEventListener("paste", paste, true);
    return () => {
      window.removeEventListener("keydown", listener, true);
      window.removeEventListener("paste", paste, true);
    };
  }, [hasSelection, list]);

  useEffect(() => (list.ownsDrag ? watchSelectAll(list) : undefined), [list]);
  useEffect(() => {
    const editor = list.element;
    if (!editor) return;
    let stopDrawing: (() => void) | undefined;
    const press = (event: PointerEvent) => {
      // Ctrl with the main button opens the context menu on a Mac, so such a press must not clear
      // the selection.
      if (event.button !== 0 || event.ctrlKey || event.metaKey || event.pointerType === "touch") return;
      const effect = pressEffect(list, event);
      if (event.shiftKey) {
        if (isOnText(event)) selecting.part?.selectToPress(list, event);
        return;
      }
      if (effect === "keep") return;
      // Both "clear" and "draw" start from an empty selection, and a gesture still running from an
      // earlier press is ended before a new one takes its place in stopDrawing.
      list.fx.clearSelection();
      stopDrawing?.();
      if (effect === "clear")
        stopDrawing = beginWithPress(selecting, ({ armTextDrag }) => armTextDrag(list, event));
      const box = frame.current;
      if (effect !== "draw" || !box) return;
      list.set({ slash: null, menuFor: null });
      // The box appears only once the pointer has gone 5 pixels: 3 across and 4 down is just
      // enough, 2 and 4 is still a click.
      stopDrawing = beginWithPress(selecting, ({ armMarquee }) => armMarquee(list, event, box));
    };
    const openMenu = (event: MouseEvent) => {
      const { target } = event;
      const id = target instanceof Element ? ownShellOf(editor, target)?.dataset.blockId : undefined;
      // A block that is not selected, or selected text, leaves the event to whoever else handles
      // it.
      if (!id || !list.state.selectedIds.includes(id) || hasSelectedText()) return;
      event.preventDefault();
      event.stopPropagation();
      const { clientX, clientY } = event;
      // The anchor is a box without size: a click at 300, 200 gives left and right 300, top and
      // bottom 200.
      setMenuAt({ left: clientX, right: clientX, top: clientY, bottom: clientY });
    };
    /** The caret stays away from selected blocks whose menu opens: keys are for the blocks afterwards, too. */
    const keepKeys = (event: MouseEvent) => {
      const { target } = event;
      const id = target instanceof Element ? ownShellOf(editor, target)?.dataset.blockId : undefined;
      const opensMenu = event.button === 2 || (event.button === 0 && event.ctrlKey);
      // Without this the press could focus the text under it, and giveWay would clear the
      // selection before the menu opens.
      if (opensMenu && id && list.state.selectedIds.includes(id)) event.preventDefault();
    };
    /** Whatever leads into a text ends the selection: what looks selected is what keys act on. */
    const giveWay = ({ target }: FocusEvent) => {
      // Some browsers go on selecting text while blocks are selected, and focus what they reach.
      if (editor.classList.contains("selecting-blocks")) return;
      if (list.state.selectedIds.length > 0 && !isForSelection(list, target)) list.fx.clearSelection();
    };
    // A list that owns dragging also takes presses beside its blocks, anywhere in the scrolling
    // area around it.
    const ground = list.ownsDrag ? (editor.closest(".page-scroll, .row-peek-scroll") ?? editor) : editor;
    ground.addEventListener("pointerdown", press as EventListener);
    editor.addEventListener("mousedown", keepKeys);
    editor.addEventListener("contextmenu", openMenu);
    editor.addEventListener("focusin", giveWay);
    return () => {
      // A gesture listens on the window by itself, so removing the listeners here would not end
      // it.
      stopDrawing?.();
      ground.removeEventListener("pointerdown", press as EventListener);
      editor.removeEventListener("mousedown", keepKeys);
      editor.removeEventListener("contextmenu", openMenu);
      editor.removeEventListener("focusin", giveWay);
    };
  }, [list]);

  return (
    <>
      <div ref={frame} className="block-selection-marquee" hidden aria-hidden="true" />
      {hasSelection && (
        <span role="status" className="only-read-aloud">
          {state.selectedIds.length === 1
            ? "1 block selected"
            : `${state.selectedIds.length} blocks selected`}
        </span>
      )}
      {menuAt && hasSelection && (
        <SelectionMenu
          list={list}
          at={menuAt}
          copy={(isCut) => void copy(isCut)}
          onClose={() => setMenuAt(null)}
        />
      )}
      {hasFailed && (
        <Notice kind="error" message="The browser did not let Ruvel copy. Nothing was removed." />
      )}
    </>
  );
}
