import { useEffect } from "react";

const passingKeys = ["Tab", "Shift", "Escape"];

/**
 * In a text the Tab key indents, and in a table it goes from cell to cell. After Escape it leaves them, and
 * goes on from one control to the next until something else is pressed. What can be done with selected
 * text comes first.
 */
export function useTabOut(): void {
  useEffect(() => {
    let isLeaving = false;
    // Escape that closes something over the page does not come here.
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key === "Escape") isLeaving = true;
      if (!passingKeys.includes(event.key)) isLeaving = false;
      if (event.key !== "Tab" || !isLeaving || event.ctrlKey || event.metaKey || event.altKey) return;
      const isInBlocks = event.target instanceof Element && event.target.closest(".block-editor") !== null;
      if (!isInBlocks) return;
      // The browser still moves the focus; the text does not hear of the key.
      event.stopPropagation();
      const toolbar = document.querySelector<HTMLElement>(".selection-toolbar button");
      if (!toolbar || event.shiftKey) return;
      event.preventDefault();
      toolbar.focus();
    };
    const onPress = () => {
      isLeaving = false;
    };
    document.addEventListener("keydown", onKeyDown, true);
    document.addEventListener("pointerdown", onPress, true);
    return () => {
      document.removeEventListener("keydown", onKeyDown, true);
      document.removeEventListener("pointerdown", onPress, true);
    };
  }, []);
}
