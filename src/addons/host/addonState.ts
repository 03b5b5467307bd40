import { useSyncExternalStore } from "react";
import type { FocusSessionSummary } from "../../seams/focusSession.ts";
import type {
  AddonBlockSpec,
  AddonManifest,
  AddonViewSpec,
  BlockContribution,
  GalleryItem,
  Registration,
} from "../api/addonApi.ts";
import { addonBaseUrl } from "./catalog.ts";
import { type AddonViewEntry, rememberedViews } from "./rememberedViews.ts";

export interface InstalledAddon {
  version: string;
  enabled: boolean;
  manifest: AddonManifest;
  /** Comes with Ruvel: it can be turned off and never removed. */
  bundled?: true;
}

export interface AddonHostState {
  /** What the server offers; null until it has answered. */
  catalog: readonly AddonManifest[] | null;
  catalogError: string | null;
  installed: Readonly<Record<string, InstalledAddon>>;
  /** Absent for add-ons that were not loaded. */
  status: Readonly<Record<string, "loading" | "ready" | "broken">>;
  /** Why an add-on is broken. */
  errors: Readonly<Record<string, string>>;
  busy: Readonly<Record<string, "installing" | "removing">>;
  /** Grows with every view and block kind that comes or goes. */
  kindsVersion: number;
}

let state: AddonHostState = {
  catalog: null,
  catalogError: null,
  installed: {},
  status: {},
  errors: {},
  busy: {},
  kindsVersion: 0,
};
const listeners = new Set<() => void>();

export const addonState = (): AddonHostState => state;

export function setAddonState(change: Partial<AddonHostState>): void {
  state = { ...state, ...change };
  for (const listener of [...listeners]) listener();
}

/** Whether it has been found out which add-ons there are. */
export const areAddonsKnown = ({ installed, catalog, catalogError }: AddonHostState): boolean =>
  Object.keys(installed).length > 0 || catalog !== null || catalogError !== null;

/** Sets, or with `undefined` removes, what is known of one add-on. */
export function noteAddon<Field extends "status" | "errors" | "busy">(
  field: Field,
  id: string,
  value: AddonHostState[Field][string] | undefined,
): void {
  const { [id]: _before, ...others } = state[field];
  setAddonState({
    [field]: value === undefined ? others : { ...others, [id]: value },
  } as Partial<AddonHostState>);
}

export function subscribeAddonState(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export function useAddonState(): AddonHostState {
  return useSyncExternalStore(subscribeAddonState, addonState);
}

/** A view of an add-on with where it comes from. */
export interface RegisteredView extends AddonViewSpec<never> {
  /** "<add-on>:<name>" */
  key: string;
  addon: string;
  iconUrl?: string;
}

const views = new Map<string, RegisteredView>();
const blocks = new Map<string, AddonBlockSpec<never>>();
const focusListeners = new Set<(summary: FocusSessionSummary) => void>();

const kindsChanged = () => setAddonState({ kindsVersion: state.kindsVersion + 1 });

/** An older handle never takes back what was registered under the same key since. */
function register<Entry>(registry: Map<string, Entry>, key: string, entry: Entry): Registration {
  registry.set(key, entry);
  kindsChanged();
  return {
    dispose() {
      if (registry.get(key) !== entry) return;
      registry.delete(key);
      kindsChanged();
    },
  };
}

export const registerView = (view: RegisteredView) => register(views, view.key, view);
export const registerBlock = (addon: string, kind: string, spec: AddonBlockSpec<never>) =>
  register(blocks, `${addon}:${kind}`, spec);

/** Those that were there the last time. */
const remembered = rememberedViews();
const addonOf = ({ key }: AddonViewEntry) => key.slice(0, key.indexOf(":"));

/** Whether a view is not there yet and will probably come: its add-on was not started, or is starting. */
function isAwaited(view: AddonViewEntry): boolean {
  const id = addonOf(view);
  const hasEnded = state.status[id] === "ready" || state.status[id] === "broken";
  return (
    !views.has(view.key) && !hasEnded && (!areAddonsKnown(state) || state.installed[id]?.enabled === true)
  );
}

/** A view; null while it may still come. */
export const getAddonView = (key: string): RegisteredView | null | undefined =>
  views.get(key) ?? (remembered.some((view) => view.key === key && isAwaited(view)) ? null : undefined);
export const useAddonView = (key: string) =>
  useSyncExternalStore(subscribeAddonState, () => getAddonView(key));

/** In the order of the add-ons: which of them starts first is up to the network. */
export function listAddonViews(): AddonViewEntry[] {
  const order = Object.keys(state.installed);
  return [...views.values(), ...remembered.filter(isAwaited)].sort(
    (a, b) => order.indexOf(addonOf(a)) - order.indexOf(addonOf(b)),
  );
}
export const getAddonBlockKind = (addon: string, kind: string): AddonBlockSpec<never> | undefined =>
  blocks.get(`${addon}:${kind}`);

export function onFocusEnd(listener: (summary: FocusSessionSummary) => void): Registration {
  focusListeners.add(listener);
  return { dispose: () => void focusListeners.delete(listener) };
}

/** Tells every add-on that a focus session has ended. */
export function notifyFocusEnd(summary: FocusSessionSummary): void {
  for (const listener of [...focusListeners]) {
    try {
      listener(summary);
    } catch (error) {
      console.error("An add-on failed on the end of a focus session", error);
    }
  }
}

const enabledManifests = () =>
  Object.values(state.installed)
    .filter(({ enabled }) => enabled)
    .map(({ manifest }) => manifest);

export interface AddonBlockKind extends BlockContribution {
  addon: string;
  version: string;
  iconUrl?: string;
}

/** The block kinds of all add-ons that are on. Manifests name them, so they are offered before they are loaded. */
export function listAddonBlockKinds(): AddonBlockKind[] {
  return enabledManifests().flatMap(({ id, version, contributes }) =>
    (contributes.blocks ?? []).map((block) => ({
      ...block,
      addon: id,
      version,
      ...(block.icon && { iconUrl: addonBaseUrl(id, version) + block.icon }),
    })),
  );
}

export interface GalleryModule extends GalleryItem {
  addon: string;
  kind: string;
}

/** What the gallery of modules offers. */
export function listGalleryModules(): GalleryModule[] {
  return enabledManifests().flatMap(({ id, contributes }) => {
    const kind = contributes.blocks?.[0]?.kind;
    return kind ? (contributes.gallery ?? []).map((item) => ({ ...item, addon: id, kind })) : [];
  });
}

/** Their blocks are made in the gallery alone. */
export const addonsWithGallery = (): ReadonlySet<string> =>
  new Set(listGalleryModules().map(({ addon }) => addon));

/** What is known of an add-on, installed or not. */
export const getAddonManifest = (id: string): AddonManifest | undefined =>
  state.catalog?.find((entry) => entry.id === id) ?? state.installed[id]?.manifest;
