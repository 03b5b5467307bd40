/*
 * Holds one shared object through which add-on code reaches the open workspace, and passes new
 * snapshots on to followers. Until a workspace fills it in, calls do nothing or give a harmless
 * answer. `setAddonHostServices` first updates the object and then tells the followers, so a
 * follower that reads `hostServices` finds the new state.
 */
import type {
  AddonBlockPatch,
  AddonReminder,
  NavigateOptions,
  NewAddonPage,
  WorkspaceSnapshot,
} from "../api/addonApi.ts";

/** What the open workspace does for add-ons. It changes with the workspace, and add-ons always reach the latest. */
export interface AddonHostServices {
  snapshot: WorkspaceSnapshot | null;
  navigate(pageId: string, options?: NavigateOptions): void;
  openView(key: string, params?: unknown): void;
  patchBlock(addon: string, pageId: string, blockId: string, patch: AddonBlockPatch): boolean;
  createPage(options: NewAddonPage): string;
  enterZen(pageId: string, options?: { timer?: number }): void;
  setReminders(addon: string, reminders: readonly AddonReminder[]): void;
  askAgent: ((prompt: string) => void) | null;
  toDataUrl(reference: string): Promise<string>;
}

const ignore = () => {};

export const hostServices: AddonHostServices = {
  snapshot: null,
  navigate: ignore,
  openView: ignore,
  patchBlock: () => false,
  createPage: () => "",
  enterZen: ignore,
  setReminders: ignore,
  askAgent: null,
  toDataUrl: async (reference) => reference,
};

const followers = new Set<(snapshot: WorkspaceSnapshot) => void>();

/** The open workspace says what it can do now, and how it stands. */
export function setAddonHostServices(services: Partial<AddonHostServices>): void {
  // Changed in place: whoever holds the object sees the new services, and members that are not
  // passed keep their value.
  Object.assign(hostServices, services);
  const { snapshot } = services;
  if (!snapshot) return;
  // Goes over a copy, so followers may come or go during the round.
  for (const follower of [...followers]) {
    try {
      follower(snapshot);
    } catch (error) {
      console.error("An add-on failed on a change of the workspace", error);
    }
  }
}

export function followSnapshots(follower: (snapshot: WorkspaceSnapshot) => void): () => void {
  followers.add(follower);
  return () => void followers.delete(follower);
}
