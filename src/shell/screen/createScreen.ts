import type { WorkspaceStore } from "../../store/workspace/workspaceStore.ts";
import { createScreenActions, type ScreenOptions } from "./actions/screenActions.ts";
import type { OpenScreen, Screen } from "./screenContext.ts";
import type { ScreenMemory } from "./screenState.ts";
import { followWorkspace, selectedPageId } from "./tabs.ts";

const toastTime = 2600;
const toastTimeWithAction = 6000;

/** Binds the screen's actions to a workspace store and to what the screen remembers. */
export function createScreen(
  store: WorkspaceStore,
  memory: ScreenMemory,
  options: ScreenOptions,
): OpenScreen {
  let toastTimer: ReturnType<typeof setTimeout> | undefined;
  const workspace = () => {
    if (!store.workspace) throw new Error("No workspace is open");
    return store.workspace;
  };
  const showToast: Screen["showToast"] = (message, kind = "success", action) => {
    clearTimeout(toastTimer);
    const hide = () => memory.set({ toast: null });
    const run = () => {
      hide();
      action?.run();
    };
    memory.set({ toast: { message, kind, ...(action && { action: { label: action.label, run } }) } });
    toastTimer = setTimeout(hide, action ? toastTimeWithAction : toastTime);
  };
  const navigate: Screen["navigate"] = (change) =>
    memory.navigate((navigation) => followWorkspace(change(navigation), workspace()));
  const screen: Screen = {
    store,
    memory,
    navigate,
    selectedId: () => selectedPageId(memory.state.navigation),
    workspace,
    pages: () => workspace().pages,
    showToast,
    zoomRef: { current: null },
    historyRef: { current: null },
    guardReadOnly: () => {
      if (store.status.readOnly) showToast("This workspace is read-only right now", "error");
      return store.status.readOnly;
    },
  };
  /** Keeps the selection on pages that exist, as others delete and bring them. */
  const start = () => {
    const follow = () => memory.follow(workspace());
    follow();
    return store.subscribe(follow);
  };
  return { ...screen, start, actions: createScreenActions(screen, options) };
}
