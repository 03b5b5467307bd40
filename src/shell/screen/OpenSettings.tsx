/*
 * Connects the settings dialog to the open workspace: names, themes and fonts go through the
 * screen's actions, the interface scale through its own setter, and import and export through a
 * separate hook.
 */
import { useWorkspace } from "../../store/workspace/useWorkspace.ts";
import { SettingsDialog } from "../settings/SettingsDialog.tsx";
import { useScreen } from "./screenContext.ts";
import { setUiScale } from "./uiScale.ts";
import { useExchangeActions } from "./useExchangeActions.ts";

/** The settings of the person and of the open workspace. */
export function OpenSettings({ section = "preferences", uiScale }: { section?: string; uiScale: number }) {
  const { actions } = useScreen();
  const workspace = useWorkspace((current) => current);
  const exchange = useExchangeActions();
  // The exchange props are spread last, so one that shares a name with a prop above would replace
  // it.
  return (
    <SettingsDialog
      section={section}
      workspace={workspace}
      onRename={actions.renameWorkspace}
      onSetTheme={actions.setTheme}
      onSetPageFont={actions.setPageFont}
      onToggleSaveStatus={actions.toggleSaveStatus}
      uiScale={uiScale}
      onSetUiScale={setUiScale}
      {...exchange}
    />
  );
}
