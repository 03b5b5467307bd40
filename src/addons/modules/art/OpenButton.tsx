import type { ButtonHTMLAttributes } from "react";
import "./tile.css";

/** Leads on from a tile, on locked pages, too. */
export function OpenButton({ className = "tile-opens", ...rest }: ButtonHTMLAttributes<HTMLButtonElement>) {
  return <button type="button" data-navigates="" className={className} {...rest} />;
}
