import { useEffect, useState } from "react";
import { flushSync } from "react-dom";
import type { Column } from "../../model/records.ts";

/** Whether the page is about to be printed, by whatever way: everything has to be drawn before the browser goes on. */
export function usePrinting(): boolean {
  const [isPrinted, setPrinted] = useState(false);
  useEffect(() => {
    const begin = () => flushSync(() => setPrinted(true));
    const end = () => setPrinted(false);
    window.addEventListener("beforeprint", begin);
    window.addEventListener("afterprint", end);
    return () => {
      window.removeEventListener("beforeprint", begin);
      window.removeEventListener("afterprint", end);
    };
  }, []);
  return isPrinted;
}

const addresses: readonly string[] = ["url", "email", "phone", "place"];

/** A property as paper needs it: there nobody scrolls in a field of one line, and an address is a text like others. */
export const onPaper = (column: Column): Column => ({
  ...column,
  wrap: true,
  ...(addresses.includes(column.type) && { type: "text" }),
});
