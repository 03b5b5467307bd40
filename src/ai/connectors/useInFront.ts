import { useEffect, useState } from "react";

const longEnoughToSee = 1000;

/**
 * Whether the page has been in front of the person long enough for them to see what they press. A page that comes up
 * between the two presses of a double click gets the second one.
 */
export function useInFront(isShown: boolean): boolean {
  const [isSeen, setSeen] = useState(false);
  useEffect(() => {
    if (!isShown) return undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const leave = () => {
      clearTimeout(timer);
      setSeen(false);
    };
    const look = () => {
      leave();
      if (document.visibilityState === "visible" && document.hasFocus())
        timer = setTimeout(() => setSeen(true), longEnoughToSee);
    };
    look();
    document.addEventListener("visibilitychange", look);
    window.addEventListener("focus", look);
    window.addEventListener("blur", leave);
    return () => {
      leave();
      document.removeEventListener("visibilitychange", look);
      window.removeEventListener("focus", look);
      window.removeEventListener("blur", leave);
    };
  }, [isShown]);
  return isSeen;
}
