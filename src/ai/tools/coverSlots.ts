import { isPlainObject } from "../../model/merge/deepEqual.ts";
import type { ToolArguments } from "./tool.ts";

/** A place in the arguments of a call where a cover can stand. */
export interface CoverSlot {
  holder: Record<string, unknown>;
  key: "cover" | "_cover";
}

const objectsIn = (list: unknown) => (Array.isArray(list) ? list.filter(isPlainObject) : []);
const coversOf = (rows: readonly unknown[]): CoverSlot[] =>
  rows.filter(isPlainObject).map((holder) => ({ holder, key: "_cover" }));

/** Every place where the arguments of a tool may name a picture from the web. */
export function coverSlots(toolName: string, args: ToolArguments): CoverSlot[] {
  switch (toolName) {
    case "edit_page":
      return [{ holder: args as Record<string, unknown>, key: "cover" }];
    case "update_rows":
      return coversOf(objectsIn(args.rows).map(({ set }) => set));
    case "extend_database":
      return coversOf(objectsIn(args.rows));
    case "build_workspace":
      return objectsIn(args.databases).flatMap(({ rows }) => coversOf(objectsIn(rows)));
    default:
      return [];
  }
}
