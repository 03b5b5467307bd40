import { ConnectPopover } from "./ConnectPopover.tsx";
import { TileMenu } from "./TileMenu.tsx";
import type { OpenSettings } from "./tileSettings.ts";

interface SettingsOverProps extends OpenSettings {
  opened: "menu" | "connect";
  onConnect(): void;
}

/** What opens over a tile: its menu or its settings. */
export function SettingsOver({ opened, ...props }: SettingsOverProps) {
  return opened === "menu" ? <TileMenu {...props} /> : <ConnectPopover {...props} />;
}
