import { textsFor } from "../../i18n/lateTexts.ts";
import type {
  Activate,
  AddonBlockSpec,
  AddonContext,
  AddonManifest,
  AddonViewSpec,
  Registration,
} from "../api/addonApi.ts";
import { addonState, noteAddon, onFocusEnd, registerBlock, registerView } from "./addonState.ts";
import { addonStorage } from "./addonStorage.ts";
import { addonBaseUrl, addonCacheBuster, isAddonCompatible } from "./catalog.ts";
import { followSnapshots, hostServices } from "./hostServices.ts";
import { shareHouse, shareModules } from "./sharedModules.ts";

/** What undoes all that one load of an add-on did, newest last. */
type CleanUps = (() => void)[];

const cleanUpsOf = new Map<string, CleanUps>();
const pendingLoads = new Map<string, Promise<void>>();
/** An import that failed may be remembered by the browser for its address. */
const failedImports = new Map<string, number>();

function runCleanUps(id: string, cleanUps: CleanUps): void {
  for (const cleanUp of cleanUps.splice(0).reverse()) {
    try {
      cleanUp();
    } catch (error) {
      console.error(`Add-on ${id} failed to clean up`, error);
    }
  }
}

function createContext(manifest: AddonManifest, baseUrl: string, cleanUps: CleanUps): AddonContext {
  const { id } = manifest;
  const keep = (registration: Registration): Registration => {
    cleanUps.push(registration.dispose);
    return registration;
  };
  const endReminders = () => hostServices.setReminders(id, []);
  return {
    manifest,
    registerView: (name, view) =>
      keep(
        registerView({
          ...(view as AddonViewSpec<never>),
          key: `${id}:${name}`,
          addon: id,
          ...(view.icon && { iconUrl: baseUrl + view.icon }),
        }),
      ),
    registerBlock: (kind, block) => keep(registerBlock(id, kind, block as AddonBlockSpec<never>)),
    openView: (name, params) => hostServices.openView(`${id}:${name}`, params),
    workspace: {
      get: () => hostServices.snapshot,
      subscribe(listener) {
        const end = followSnapshots(listener);
        cleanUps.push(end);
        // Blocks come and go while the add-on stays.
        return () => {
          end();
          cleanUps.splice(0, cleanUps.length, ...cleanUps.filter((cleanUp) => cleanUp !== end));
        };
      },
      patchBlock: (pageId, blockId, patch) => hostServices.patchBlock(id, pageId, blockId, patch),
      createPage: (options) => hostServices.createPage(options),
    },
    navigate: (pageId, options) => hostServices.navigate(pageId, options),
    enterZen: (pageId, options) => hostServices.enterZen(pageId, options),
    setReminders(reminders) {
      if (!cleanUps.includes(endReminders)) cleanUps.push(endReminders);
      hostServices.setReminders(id, reminders);
    },
    files: { toDataUrl: (reference) => hostServices.toDataUrl(reference) },
    get askAgent() {
      return hostServices.askAgent ?? undefined;
    },
    onFocusEnd: (listener) => keep(onFocusEnd(listener)),
    assetUrl: (path) => baseUrl + path.replace(/^\/+/, ""),
    storage: addonStorage(id),
  };
}

/** A hash as the browser compares it with what it fetched. */
function integrityOf({ files = {} }: AddonManifest, path: string): string {
  const hex = files[path]?.sha256 ?? "";
  if (!/^[0-9a-f]{64}$/.test(hex)) throw new Error(`The add-on doesn't name its file ${path}`);
  const bytes = hex.match(/../g) ?? [];
  return `sha256-${btoa(String.fromCharCode(...bytes.map((byte) => Number.parseInt(byte, 16))))}`;
}

function link(rel: string, manifest: AddonManifest, path: string, address: string): HTMLLinkElement {
  const element = document.createElement("link");
  element.rel = rel;
  element.dataset.addon = manifest.id;
  element.crossOrigin = "anonymous";
  element.integrity = integrityOf(manifest, path);
  element.href = address;
  return element;
}

/** Fetches scripts ahead of their import, so that the browser has compared each with its hash. */
async function fetchChecked(links: readonly HTMLLinkElement[]): Promise<void> {
  const arrivals = links.map(
    (element) =>
      new Promise<void>((resolve, reject) => {
        element.onload = () => resolve();
        element.onerror = () =>
          reject(new Error("A file of the add-on is missing, or not what it should be"));
      }),
  );
  document.head.append(...links);
  await Promise.all(arrivals).finally(() => {
    for (const element of links) element.remove();
  });
}

async function start(manifest: AddonManifest, isBundled: boolean, cleanUps: CleanUps): Promise<void> {
  const { id, version, main, styles = [], files = {} } = manifest;
  if (!isAddonCompatible(manifest)) throw new Error("Needs a newer version of Ruvel");
  shareModules();
  if (isBundled) await Promise.all([manifest.usesHouse && shareHouse(), textsFor({ addon: id })]);
  const baseUrl = addonBaseUrl(id, version);
  const addressOf = (path: string) => baseUrl + path + addonCacheBuster(manifest, path);
  for (const path of styles) {
    const sheet = link("stylesheet", manifest, path, addressOf(path));
    document.head.append(sheet);
    cleanUps.push(() => sheet.remove());
  }
  const tries = failedImports.get(addressOf(main)) ?? 0;
  const mainAddress = addressOf(main) + (tries > 0 ? `&try=${tries}` : "");
  // Scripts that come with Ruvel are fetched as they are needed: the page itself names their hashes.
  const others = isBundled ? [] : Object.keys(files).filter((path) => path !== main && /\.m?js$/.test(path));
  try {
    await fetchChecked([
      link("modulepreload", manifest, main, mainAddress),
      ...others.map((path) => link("modulepreload", manifest, path, baseUrl + path)),
    ]);
    const module = (await import(/* @vite-ignore */ mainAddress)) as { default?: unknown };
    // Turned off, or begun anew: what this one registered now would stand in the other's place, and go with it.
    if (cleanUpsOf.get(id) !== cleanUps) return;
    if (typeof module.default !== "function") throw new Error("The add-on has no activate function");
    const activated = (module.default as Activate)(createContext(manifest, baseUrl, cleanUps));
    if (typeof activated === "function") cleanUps.push(activated);
    else if (typeof activated?.dispose === "function") cleanUps.push(() => activated.dispose?.());
  } catch (error) {
    failedImports.set(addressOf(main), tries + 1);
    throw error;
  }
}

async function load(id: string): Promise<void> {
  const installed = addonState().installed[id];
  if (!installed) return;
  const { manifest, bundled } = installed;
  const cleanUps: CleanUps = [];
  cleanUpsOf.set(id, cleanUps);
  noteAddon("status", id, "loading");
  let failure: unknown;
  try {
    await start(manifest, bundled === true, cleanUps);
  } catch (error) {
    failure = error ?? new Error("The add-on failed");
  }
  // It may have been turned off, removed or replaced while it loaded.
  const now = addonState().installed[id];
  const isWanted = now?.enabled && now.version === manifest.version && cleanUpsOf.get(id) === cleanUps;
  if (isWanted && failure === undefined) {
    noteAddon("errors", id, undefined);
    noteAddon("status", id, "ready");
    return;
  }
  runCleanUps(id, cleanUps);
  if (cleanUpsOf.get(id) === cleanUps) cleanUpsOf.delete(id);
  // Whoever turned it off, or began another load, has said so already.
  if (!isWanted) return;
  console.error(`Add-on ${id} failed to load`, failure);
  noteAddon("errors", id, failure instanceof Error ? failure.message : String(failure));
  noteAddon("status", id, "broken");
}

/** Starts an add-on that is installed, on, and not started yet. It never fails: the state says how it went. */
export async function loadAddon(id: string): Promise<void> {
  const { installed, status } = addonState();
  if (!installed[id]?.enabled || status[id] === "ready") return;
  const pending = pendingLoads.get(id);
  if (pending) return pending;
  const loading = load(id).finally(() => {
    if (pendingLoads.get(id) === loading) pendingLoads.delete(id);
  });
  pendingLoads.set(id, loading);
  await loading;
}

/** Takes everything back that an add-on did. */
export function unloadAddon(id: string): void {
  const cleanUps = cleanUpsOf.get(id) ?? [];
  cleanUpsOf.delete(id);
  // A load under way finds out at its end; if it never comes, nobody waits for it.
  pendingLoads.delete(id);
  runCleanUps(id, cleanUps);
  noteAddon("status", id, undefined);
}
