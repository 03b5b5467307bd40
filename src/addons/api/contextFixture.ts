/*
 * Builds an add-on context that lives in memory, so that an add-on can be tested without the app.
 * A test brings in states with `show` and sessions with `endFocus`; the add-on's answers are then
 * read from `views`, `blocks`, `reminders` and `requests`. The snapshot, the listeners and the
 * stored values belong to one call of `fakeContext`, so two contexts share nothing of these.
 */
import { findBlockDeep } from "../../model/blocks/blockWalk.ts";
import { changeBlock } from "../../model/operations/changeBlock.ts";
import { workspace } from "../../model/workspaceFixture.ts";
import type { FocusSessionSummary } from "../../seams/focusSession.ts";
import { patchAddonBlock } from "../host/patchAddonBlock.ts";
import type {
  AddonBlockOf,
  AddonBlockPatch,
  AddonBlockSpec,
  AddonContext,
  AddonManifest,
  AddonReminder,
  AddonViewSpec,
  Registration,
  WorkspaceSnapshot,
} from "./addonApi.ts";

export interface FakeContext extends AddonContext {
  /** What the add-on has registered and not taken back, by name. */
  views: Map<string, AddonViewSpec<never>>;
  blocks: Map<string, AddonBlockSpec<never>>;
  reminders: readonly AddonReminder[];
  /** What the add-on asked Ruvel to do, in its order: `["navigate", "page_1"]`. */
  requests: unknown[][];
  /** Brings the add-on another state of the workspace. */
  show(snapshot: Partial<WorkspaceSnapshot>): void;
  endFocus(summary: FocusSessionSummary): void;
}

/** A registry whose entries are taken back only by the one who made them. */
function register<Spec>(registry: Map<string, Spec>, name: string, spec: Spec): Registration {
  registry.set(name, spec);
  return {
    dispose() {
      // A later entry under the same name replaces the earlier one. The first maker's `dispose`
      // then finds another spec and leaves it alone.
      if (registry.get(name) === spec) registry.delete(name);
    },
  };
}

/** Stands in for Ruvel in the tests of an add-on. */
export function fakeContext(manifest: Partial<AddonManifest> = {}): FakeContext {
  const listeners = new Set<(snapshot: WorkspaceSnapshot) => void>();
  const focusListeners = new Set<(summary: FocusSessionSummary) => void>();
  const stored = new Map<string, string>();
  // Null until the first `show`, as when no workspace is open.
  let snapshot: WorkspaceSnapshot | null = null;
  const fake: FakeContext = {
    views: new Map(),
    blocks: new Map(),
    reminders: [],
    requests: [],
    show(change) {
      // Later spreads win: defaults, then the state before, then the change. After `show({
      // currentPageId: "page_1" })`, `show({ notesUnlocked: false })` still has that page. On the
      // first call `snapshot` is null, and spreading it adds nothing.
      snapshot = {
        workspace: workspace([]),
        currentPageId: "",
        people: [],
        meId: "me",
        notesUnlocked: true,
        ...snapshot,
        ...change,
      };
      for (const listener of listeners) listener(snapshot);
    },
    endFocus(summary) {
      for (const listener of focusListeners) listener(summary);
    },

    manifest: {
      id: "test",
      name: "Test",
      version: "1.0.0",
      description: "",
      author: "",
      engines: { addonApi: 4 },
      platforms: ["web", "desktop"],
      main: "main.js",
      contributes: {},
      files: {},
      size: { install: 0, onDemand: 0 },
      ...manifest,
    },
    // `fake` is named inside its own value, which works because these functions run only after it
    // is set. The cast lets views with different params share one map.
    registerView: (name, view) => register(fake.views, name, view as AddonViewSpec<never>),
    registerBlock: (kind, block) => register(fake.blocks, kind, block as AddonBlockSpec<never>),
    openView: (...request) => void fake.requests.push(["openView", ...request]),
    // Rest arguments record just what was passed: `navigate("page_1")` leaves `["navigate",
    // "page_1"]`, with no undefined for the options.
    navigate: (...request) => void fake.requests.push(["navigate", ...request]),
    enterZen: (...request) => void fake.requests.push(["enterZen", ...request]),
    askAgent: (prompt) => void fake.requests.push(["askAgent", prompt]),
    workspace: {
      get: () => snapshot,
      // The listener is not called at once, only at the next `show`; the present state comes from
      // `get`.
      subscribe(listener) {
        listeners.add(listener);
        return () => listeners.delete(listener);
      },
      patchBlock(pageId, blockId, patch) {
        // Before the first `show` there are no pages, so the search runs over an empty list and
        // the answer is false.
        const block = findBlockDeep(snapshot?.workspace.pages[pageId]?.blocks ?? [], blockId);
        if (!snapshot || block?.type !== "addon") return false;
        // Going through `show` tells the subscribers before `patchBlock` returns.
        fake.show({
          workspace: changeBlock(snapshot.workspace, blockId, () => patchAddonBlock(block, patch))[0],
        });
        return true;
      },
      createPage(options) {
        // Only the request is noted. The snapshot gets no such page, and the id is the same each
        // time.
        fake.requests.push(["createPage", options]);
        return "page_new";
      },
    },
    setReminders(reminders) {
      fake.reminders = reminders;
    },
    onFocusEnd(listener) {
      focusListeners.add(listener);
      return { dispose: () => void focusListeners.delete(listener) };
    },
    files: { toDataUrl: async (reference) => reference },
    // Slashes in front are dropped, so `icon.svg` and `/icon.svg` both give `/test/icon.svg`.
    assetUrl: (path) => `/test/${path.replace(/^\/+/, "")}`,
    storage: {
      // A missing key is read as the text `null` and so becomes undefined, as does a stored null.
      // `0`, `false` and an empty text come back as they are.
      get: (key) => JSON.parse(stored.get(key) ?? "null") ?? undefined,
      // Values are kept as JSON text, so a later change to the object does not reach the store.
      // `undefined` has no JSON text and is written as null.
      set: (key, value) => void stored.set(key, JSON.stringify(value ?? null)),
    },
  };
  return fake;
}

/** The block as it is after `onChange(patch)`. */
export function patched<Data>(block: AddonBlockOf<Data>, patch: AddonBlockPatch<Data>): AddonBlockOf<Data> {
  // The merge is shallow: `data` in a patch replaces the old `data` as a whole.
  return { ...block, ...(typeof patch === "function" ? patch(block) : patch) };
}
