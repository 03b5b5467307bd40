import type { Refusal } from "../../model/changeGate.ts";
import { findInTrash } from "../../model/operations/trash.ts";
import type { WorkspaceStore } from "../../store/workspace/workspaceStore.ts";
import { createScreenActions, type ScreenOptions } from "./actions/screenActions.ts";
import { titleOf } from "./actions/titleOf.ts";
import type { OpenScreen, Screen } from "./screenContext.ts";
import type { ScreenMemory } from "./screenState.ts";
import { followWorkspace, selectedPageId } from "./tabs.ts";

const toastTime = 2600;
const toastTimeWithAction = 6000;

/** Whoever writes on is not told again until they have paused for so long. */
const refusalPause = 5000;

/** Says why something was refused once, and not at every letter. Viewers see by the whole screen that they are some. */
function tellOnce(showToast: Screen["showToast"]): (refusal: Refusal) => void {
  let last = { message: "", at: 0 };
  return ({ reason, message }) => {
    const at = Date.now();
    const isKnown = message === last.message && at - last.at < refusalPause;
    last = { message, at };
    if (!isKnown && (reason === "locked" || reason === "password")) showToast(message, "error");
  };
}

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
  const actions = createScreenActions(screen, options);
  const tellRefusal = tellOnce(showToast);
  /** Keeps the selection on pages that exist, as others delete and bring them. */
  const follow = () => {
    const pageId = screen.selectedId();
    // No word makes a page come or go.
    const settled = store.settled ?? workspace();
    memory.follow(settled);
    if (!pageId || settled.pages[pageId]) return;
    // Whoever deletes a page themselves has left it before.
    const { page } = findInTrash(workspace(), pageId) ?? {};
    if (!page) return;
    const restore = { label: "Restore", run: () => actions.restorePage(page.id) };
    showToast(
      `“${titleOf(page)}” was moved to Trash`,
      "success",
      store.status.readOnly ? undefined : restore,
    );
  };
  const start = () => {
    // A page that was gone before is the business of the link that led to it.
    memory.follow(workspace());
    const ends = [store.subscribe(follow), store.followRefusals(tellRefusal)];
    return () => {
      for (const end of ends) end();
    };
  };
  return { ...screen, start, actions };
}
