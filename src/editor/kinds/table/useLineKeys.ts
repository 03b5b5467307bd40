import { useLayoutEffect, useRef, useState } from "react";
import { merging } from "../../../store/merging.ts";
import { type Cells, tableWidth } from "./tableEdits.ts";

type Keys = readonly number[];

/** The keys of as many lines as there are now; `places` says where each of them stood before. */
function carryKeys(keys: Keys, count: number, places: Int32Array | undefined): Keys {
  if (keys.length === count) return keys;
  const unused = Math.max(-1, ...keys) + 1;
  return Array.from({ length: count }, (_line, at) => keys[places?.[at] ?? at] ?? unused + at);
}

/**
 * Rows and columns are stored without an identity. These keys stay with them when others add or delete some
 * before them: whoever writes in a cell goes on in the same one, and in none once that is gone.
 */
export function useLineKeys(rows: Cells): { rowKeys: Keys; columnKeys: Keys } {
  const width = tableWidth(rows);
  const drawn = useRef(rows);
  const [keys, setKeys] = useState(() => ({
    rowKeys: carryKeys([], rows.length, undefined),
    columnKeys: carryKeys([], width, undefined),
  }));
  useLayoutEffect(() => {
    drawn.current = rows;
  });
  if (keys.rowKeys.length === rows.length && keys.columnKeys.length === width) return keys;
  // Before this code is here, nothing that others write reaches the page.
  const places = merging.part?.findTableLines(drawn.current, rows);
  const carried = {
    rowKeys: carryKeys(keys.rowKeys, rows.length, places?.rows),
    columnKeys: carryKeys(keys.columnKeys, width, places?.columns),
  };
  setKeys(carried);
  return carried;
}
