import type { CSSProperties } from "react";

/** Tells the sheet how much room a figure needs. */
export const lettersOf = (text: string): CSSProperties => ({ "--letters": text.length }) as CSSProperties;
