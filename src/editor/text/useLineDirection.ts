import { useState } from "react";
import { type Direction, mixedDirection } from "../../model/text/textDirection.ts";

/**
 * The direction of a line with words of both; undefined where browsers find it by themselves. It never turns
 * under somebody's hands, but once the caret has left the line.
 */
export function useLineDirection(content: string, hasCaret: boolean): Direction | undefined {
  const [held, setHeld] = useState(() => mixedDirection(content));
  // Without one to hold there is nothing to work out at each letter.
  const isHeld = hasCaret && (held === undefined || mixedDirection(content) !== undefined);
  const direction = isHeld ? held : mixedDirection(content);
  if (direction !== held) setHeld(direction);
  return direction;
}
