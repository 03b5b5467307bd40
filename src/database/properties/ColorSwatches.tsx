/*
 * Shows the palette as a group of buttons and marks the chosen one as pressed. It keeps no choice
 * of its own: a press goes to onChoose, and the mark moves once the caller passes the new value.
 */
import { type ColorName, colorPalette } from "../../model/colors.ts";
import "./colorSwatches.css";

/** The nine colours to choose from. */
export function ColorSwatches({
  label,
  value,
  onChoose,
}: {
  label: string;
  value: ColorName;
  onChoose(color: ColorName): void;
}) {
  return (
    <div role="group" aria-label={label} className="color-swatches">
      {colorPalette.map((color) => (
        <button
          key={color.value}
          type="button"
          className="color-swatch"
          data-color={color.value}
          aria-label={color.label}
          data-tip={color.label}
          aria-pressed={color.value === value}
          onClick={() => onChoose(color.value)}
        />
      ))}
    </div>
  );
}
