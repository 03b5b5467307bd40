/*
 * Lists the gallery's kinds as buttons and writes the chosen one into the block as a new
 * configuration, with the kind's label as the block's text.
 */
import { readModuleConfig } from "../../../database/engine/modules/readModuleConfig.ts";
import type { AddonBlockProps, AddonContext, GalleryItem } from "../../api/addonApi.ts";
import { galleryItems } from "./galleryItems.ts";

interface KindChoiceProps extends Pick<AddonBlockProps, "readOnly" | "onChange"> {
  context: AddonContext;
}

/** Asks what a tile is to show when its block does not say it. */
export function KindChoice({ readOnly, onChange, context }: KindChoiceProps) {
  // The check runs on the latest block, not on the one that was drawn: if it has got a readable
  // configuration meanwhile, the empty patch leaves that as it is.
  const choose = ({ id, label }: GalleryItem) =>
    onChange((latest) => (readModuleConfig(latest.data) ? {} : { data: { v: 1, module: id }, text: label }));
  return (
    <ul className="tile-kinds">
      {galleryItems(context).map((item) => (
        <li key={item.id}>
          <button type="button" className="tile-opens" disabled={readOnly} onClick={() => choose(item)}>
            <b>{item.label}</b>
            <span className="tile-quiet">{item.summary}</span>
          </button>
        </li>
      ))}
    </ul>
  );
}
