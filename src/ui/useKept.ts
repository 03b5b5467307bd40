import { useState } from "react";

/** The value of an earlier drawing for as long as the new one says the same. */
export function useKept<Value>(value: Value, isSame: (kept: Value, value: Value) => boolean): Value {
  const [kept, setKept] = useState(value);
  if (kept === value || isSame(kept, value)) return kept;
  setKept(value);
  return value;
}

/** Whether two records of the same shape hold the very same values. */
export function hasSameFields<Fields extends object>(a: Fields, b: Fields): boolean {
  return (Object.keys(b) as (keyof Fields)[]).every((field) => a[field] === b[field]);
}
