/*
 * Decides whether a list shows the toolbar: the selection must lie in one of its own blocks, that
 * block must hold marked text, and no popover may be open, the link dialog included. Where touch
 * comes first it never subscribes.
 */
import { useSyncExternalStore } from "react";
import { isMarkedText } from "../../../model/kinds/blockKinds.ts";
import { useIsOnlyRead } from "../../../seams/workspaceContexts.ts";
import { lazyPart } from "../../../ui/lazyPart.tsx";
import type { ListExtensionProps } from "../../blockList.ts";
import { isTouchFirst } from "../../shell/touchFirst.ts";
import { getSelectedText, subscribeSelectedText } from "./selectedText.ts";

const SelectedTextTools = lazyPart(
  () => import("./SelectedTextTools.tsx").then((file) => file.SelectedTextTools),
  { isUrgent: true },
);

const noSubscription = () => () => {};

/** Shows the toolbar over text that is selected in this list. */
export function SelectionToolbarExtension({ list, state }: ListExtensionProps) {
  // React compares snapshots by identity; `getSelectedText` returns the same object until another
  // selection is published, so this does not render in a loop.
  const selected = useSyncExternalStore(isTouchFirst() ? noSubscription : subscribeSelectedText, () => {
    const text = getSelectedText();
    return text && list.find(text.blockId) ? text : null;
  });
  const isOnlyRead = useIsOnlyRead();
  const block = selected && list.find(selected.blockId);
  if (state.popover || !selected || !block || !isMarkedText(block)) return null;
  return <SelectedTextTools list={list} selected={selected} block={block} isOnlyRead={isOnlyRead} />;
}
