import { useEffect } from "react";
import { useWorkspace } from "../../store/workspace/useWorkspace.ts";
import { applyTheme, useSystemTheme } from "../../ui/theme.ts";

/** Gives the document the theme and page font of the open workspace. */
export function useLook(): void {
  const theme = useWorkspace((workspace) => workspace.settings.theme ?? "system");
  const pageFont = useWorkspace((workspace) => workspace.settings.pageFont ?? "default");
  const system = useSystemTheme();
  useEffect(() => applyTheme(theme, system), [theme, system]);
  useEffect(() => {
    document.documentElement.dataset.pageFont = pageFont;
  }, [pageFont]);
}
