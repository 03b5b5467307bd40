import { useEffect } from "react";

/** What the Tab key does after Escape: it leads to the tools for selected text, then from control to control. */
type Way = "tools" | "on" | null;

const passingKeys = ["Tab", "Shift"];

/**
 * In a text the Tab key indents, and in a table it goes from cell to cell. After Escape it leaves them, and
 * goes on from one control to the next until something else is pressed.
 */
export function useTabOut(): void {
  useEffect(() => {
    let way: Way = null;
    // Escape that closes something over the page does not come here.
    const onKeyDown = (event: KeyboardEvent) => {
      const { key, target } = event;
      if (!(target instanceof Element)) return;
      if (key === "Escape") way = target.closest(".selection-toolbar") ? "on" : "tools";
      else if (!passingKeys.includes(key)) way = null;
      if (key !== "Tab" || !way || event.ctrlKey || event.metaKey || event.altKey) return;
      if (!target.closest(".block-editor")) return;
      // The browser still moves the focus; the text does not hear of the key.
      event.stopPropagation();
      const tool = document.querySelector<HTMLElement>(".selection-toolbar button");
      if (way === "tools" && tool && !event.shiftKey) {
        event.preventDefault();
        tool.focus();
      }
      way = "on";
    };
    const onPress = () => {
      way = null;
    };
    document.addEventListener("keydown", onKeyDown, true);
    document.addEventListener("pointerdown", onPress, true);
    return () => {
      document.removeEventListener("keydown", onKeyDown, true);
      document.removeEventListener("pointerdown", onPress, true);
    };
  }, []);
}
