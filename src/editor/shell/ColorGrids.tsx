/*
 * Draws one captioned group of radio-style buttons for each grid handed in: a default choice
 * first, then the palette. It keeps no state of its own. The checked button follows from the
 * grid's current value, and a click passes the colour, or undefined for the default, to that
 * grid's choose.
 */
import { colorPalette } from "../../model/colors.ts";
import { MenuCaption } from "../../ui/menu/MenuItem.tsx";
import type { ColorGrid } from "../blockList.ts";
import "./blockMenu.css";

/** The choices for the colour of a block's text and background; the default stands first. */
export function ColorGrids({ grids }: { grids: readonly ColorGrid[] }) {
  return grids.map(({ label, field, current, choose }) => {
    // Decides wording and look together: "Default" reads "Default text color" here, while a
    // palette entry leaves the last word out.
    const isText = field === "textColor";
    const noun = isText ? "text" : "background";
    return (
      <div key={field}>
        <MenuCaption>{label}</MenuCaption>
        <div className="color-grid" role="group" aria-label={label}>
          {[{ value: undefined, label: "Default" }, ...colorPalette].map((color) => (
            <button
              key={color.label}
              type="button"
              role="menuitemradio"
              aria-checked={current === color.value}
              aria-label={`${color.label} ${noun}${color.value ? "" : " color"}`}
              title={`${color.label} ${noun}${color.value ? "" : " color"}`}
              className={isText ? "color-choice" : "color-choice swatch"}
              data-color={color.value}
              onClick={() => choose(color.value)}
            >
              {isText ? "A" : ""}
            </button>
          ))}
        </div>
      </div>
    );
  });
}
