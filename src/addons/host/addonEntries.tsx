import { Puzzle } from "lucide-react";
import { AddonIcon } from "../../pages/palette/AddonIcon.tsx";
import type { SlashEntry } from "../../seams/blockProps.ts";
import type { IconComponent } from "../../ui/Button.tsx";
import { addonsWithGallery, listAddonBlockKinds } from "./addonState.ts";

/** The blocks of add-ons in the slash menu, but for those that are made in the gallery. */
export function addonEntries(): SlashEntry[] {
  const inGallery = addonsWithGallery();
  return listAddonBlockKinds()
    .filter(({ addon }) => !inGallery.has(addon))
    .map(({ addon, kind, label, description, keywords, iconUrl }) => ({
      type: `addon:${addon}:${kind}`,
      label,
      description,
      keywords,
      icon: iconUrl ? iconOf(iconUrl) : Puzzle,
    }));
}

const icons = new Map<string, IconComponent>();

/** The same component for the same picture, so that it stays in place. */
function iconOf(url: string): IconComponent {
  const icon = icons.get(url) ?? (({ size }: { size?: number }) => <AddonIcon url={url} size={size} />);
  icons.set(url, icon);
  return icon;
}
