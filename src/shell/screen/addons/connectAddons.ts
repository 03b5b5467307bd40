/*
 * Connects add-ons to the open workspace in both directions. tell passes a fresh snapshot and the
 * services to the add-on host whenever something they depend on has changed, and showViews copies
 * the views of the add-ons into the screen's memory. What add-ons do comes back through the
 * services, where a change to a block or a new page is refused in read-only mode or by locks. The
 * function that connectAddons returns has to be called before another workspace is connected,
 * since it empties the snapshot that all connections share.
 */
import { listAddonViews, subscribeAddonState } from "../../../addons/host/addonState.ts";
import { type AddonHostServices, setAddonHostServices } from "../../../addons/host/hostServices.ts";
import { startAddons } from "../../../addons/host/installAddons.ts";
import { patchAddonBlock } from "../../../addons/host/patchAddonBlock.ts";
import { readReference } from "../../../addons/host/readReference.ts";
import { rememberViews } from "../../../addons/host/rememberedViews.ts";
import {
  refreshReminders,
  setAddonReminders,
} from "../../../cloud/notifications/reminders/reminderService.ts";
import { findBlockDeep } from "../../../model/blocks/blockWalk.ts";
import { isOnlyMemory } from "../../../model/blocks/memories.ts";
import { type ChangeOrigin, Refusal } from "../../../model/changeGate.ts";
import { changeBlock } from "../../../model/operations/changeBlock.ts";
import { addPages, newPage } from "../../../model/operations/pages.ts";
import { followPeople, getMembers } from "../../../model/people.ts";
import { isStorable } from "../../../model/storable.ts";
import { visibleWorkspace } from "../../../model/visibleWorkspace.ts";
import type { TeamFileStore } from "../../../store/files/teamFileStore.ts";
import type { OpenScreen } from "../screenContext.ts";

interface AddonSetting {
  files: TeamFileStore | null;
  workspaceId: string;
  userId?: string;
}

/**
 * Hands the open workspace to the add-ons, and their views to the screen, until the answer is called. The code that
 * merges must be there: what add-ons remember stays when earlier steps are undone.
 */
export function connectAddons(screen: OpenScreen, setting: AddonSetting): () => void {
  const { memory, store } = screen;
  let known: readonly unknown[] = [];
  const tell = () => {
    const { workspace, status } = store;
    const { notesUnlocked } = memory.state;
    const currentPageId = screen.selectedId();
    const people = getMembers();
    // Subscriptions also fire for changes that add-ons cannot see, so nothing is told unless one
    // of these five values differs from last time. readOnly is among them because askAgent depends
    // on it.
    const news = [workspace, status.readOnly, currentPageId, notesUnlocked, people];
    if (!workspace || news.every((part, index) => part === known[index])) return;
    known = news;
    setAddonHostServices({
      ...addonServices(screen, setting),
      snapshot: {
        // Told with every letter, and seldom read.
        get workspace() {
          // Worked out when read, from the workspace and the unlock state of this very telling, so
          // a later change shows up only in the next snapshot.
          return visibleWorkspace(workspace, notesUnlocked);
        },
        currentPageId,
        people,
        meId: setting.userId ?? "",
        notesUnlocked,
      },
    });
  };
  const showViews = () => {
    const views = listAddonViews();
    const { addonViews } = memory.state;
    // Compared one by one and in order, so memory is not set again when the list holds the same
    // views as before.
    if (views.length !== addonViews.length || views.some((view, index) => view !== addonViews[index])) {
      memory.set({ addonViews: views });
      rememberViews(views);
    }
  };
  // Both run once by hand, because a subscription need not report the present state.
  tell();
  showViews();
  void startAddons();
  const ends = [
    store.subscribe(tell),
    memory.subscribe(tell),
    followPeople(tell),
    subscribeAddonState(showViews),
  ];
  return () => {
    for (const end of ends) end();
    // The next workspace takes its time to load, and may be somebody else's.
    setAddonHostServices({ snapshot: null });
  };
}

const mostReminders = 20;

/** What add-ons can do in the open workspace, as far as the person may. */
function addonServices(
  { actions, store, memory, pages, showToast, guardReadOnly }: OpenScreen,
  { files, workspaceId, userId }: AddonSetting,
): Omit<AddonHostServices, "snapshot"> {
  // A function, so that each change carries the unlock state of its own moment rather than that of
  // the last telling.
  const origin = (): ChangeOrigin => ({ by: "addon", notesUnlocked: memory.state.notesUnlocked });
  /** True, with a word on why, when locks forbid what an add-on did at the person's hand. */
  const isRefused = (result: unknown): boolean => {
    if (result instanceof Refusal) showToast(result.message, "error");
    return result instanceof Refusal;
  };
  return {
    navigate(pageId, { newTab, blockId, rowId } = {}) {
      if (!pages()[pageId]) return;
      // The order matters: with newTab a row is ignored, and a rowId without a blockId just calls
      // closePlace.
      if (newTab) actions.openTab(pageId);
      else if (rowId && blockId) actions.openRow(blockId, rowId);
      else if (rowId) actions.closePlace();
      else actions.openPageAt(pageId, { blockId });
    },
    openView: (key, params) => actions.openPlace({ kind: "view", key, params }),
    patchBlock(addon, pageId, blockId, patch) {
      const page = pages()[pageId];
      if (!page || guardReadOnly()) return false;
      const block = findBlockDeep(page.blocks, blockId);
      // An add-on may change only blocks of its own: “cards” asking for a block of “study” gets
      // false and no toast.
      if (block?.type !== "addon" || block.addon !== addon) return false;
      const next = patchAddonBlock(block, patch);
      // Changes to mere memory are marked “lasting”, which keeps them when earlier steps are
      // undone; all else is an ordinary edit.
      const result = store.update((now) => changeBlock(now, blockId, () => next), {
        history: isOnlyMemory(block, next) ? "lasting" : "edit",
        ...origin(),
      });
      return !isRefused(result);
    },
    createPage({ title = "", icon, parentId = null, blocks, open = true }) {
      if (guardReadOnly()) return "";
      const page = { ...newPage(parentId, title), ...(icon && { icon }), ...(blocks && { blocks }) };
      // Thrown rather than answered, and before the store is touched, so a page that cannot be
      // saved is not added.
      if (!isStorable(page)) throw new TypeError("The page holds something that can't be saved.");
      if (isRefused(store.update((now) => addPages(now, [page]), origin()))) return "";
      if (open) {
        // The add-on's view closes.
        actions.selectPage(page.id);
        actions.openNewPage(page.id);
      }
      return page.id;
    },
    enterZen: actions.enterZen,
    setReminders(addon, reminders) {
      // Keeps the first twenty in the order given, so of 25 the last five are dropped; the prefix
      // keeps equal keys of two add-ons apart.
      const entries = reminders
        .slice(0, mostReminders)
        .map(({ key, at, text, place, title, pageId, blockId }) => ({
          key: `${addon}:${key}`,
          due: at,
          snippet: text,
          pageTitle: place,
          place,
          ...(title && { title }),
          pageId,
          blockId,
        }));
      setAddonReminders(workspaceId, addon, entries);
      refreshReminders(workspaceId, pages(), userId);
    },
    askAgent: store.status.readOnly
      ? null
      : (prompt) => memory.set({ agent: { isOpen: true, request: { id: Date.now(), prompt } } }),
    toDataUrl: (reference) => readReference(reference, files),
  };
}
