import type { ColorName } from "../model/colors.ts";
import "./tag.css";

/** An option or label in its colour; the text is the person's own. */
export function Tag({
  color = "gray",
  hasDot = false,
  children,
}: {
  color?: ColorName;
  hasDot?: boolean;
  children: string;
}) {
  return (
    <span className="tag" data-color={color}>
      {hasDot && <span className="color-dot" aria-hidden="true" />}
      <span dir="auto">{children}</span>
    </span>
  );
}
