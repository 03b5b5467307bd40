import { useEffect, useLayoutEffect, useState } from "react";
import { borrowTheme } from "../../ui/theme.ts";
import { loadZenSettings, saveZenSettings, type ZenSettings } from "./zenSettings.ts";

export type SettingsChange = (change: (settings: ZenSettings) => Partial<ZenSettings>) => void;

/** Whether each theme is a light or a dark one; "norvi" is what the interface is. */
const themeLights = { paper: "light", night: "dark", dusk: "dark", norvi: undefined } as const;

/** The settings of this device, applied to the whole document while Zen is shown. */
export function useZenSettings(): [ZenSettings, SettingsChange] {
  const [settings, setSettings] = useState(loadZenSettings);
  const { theme, focus, zoom } = settings;
  useEffect(() => saveZenSettings(settings), [settings]);
  useLayoutEffect(() => {
    const { dataset, style } = document.documentElement;
    dataset.zen = theme;
    dataset.zenFocus = focus;
    style.setProperty("--zen-zoom", String(zoom));
    const giveBack = borrowTheme(themeLights[theme]);
    return () => {
      giveBack();
      delete dataset.zen;
      delete dataset.zenFocus;
      style.removeProperty("--zen-zoom");
    };
  }, [theme, focus, zoom]);
  return [settings, (change) => setSettings((current) => ({ ...current, ...change(current) }))];
}
