import type { Column } from "../../model/records.ts";

export interface NumberDisplayProps {
  value: number;
  /** The property whose settings say how its numbers show. */
  column: Column;
}

/** A number as text, bar or ring. */
export function NumberDisplay({ value }: NumberDisplayProps) {
  return <span translate="no">{String(value)}</span>;
}
