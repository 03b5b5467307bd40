/*
 * Finds out which add-ons are installed, brings them up to date, and installs, switches and
 * removes them. Desktop shells keep their own records, a browser keeps them in local storage, and
 * bundled add-ons come from their own catalog with only the turned-off ids stored. Each change is
 * written first, then read back into the shared state by `publishInstalled`, and the code is
 * loaded or unloaded to match.
 */
import { sha256 } from "../../model/bytes.ts";
import { serverBaseUrl, webOrigin } from "../../platform/serverAddress.ts";
import { desktop, phone } from "../../platform/shell.ts";
import { readLocalJson, readLocalRecord } from "../../store/device/localEntries.ts";
import type { AddonManifest } from "../api/addonApi.ts";
import { addonState, type InstalledAddon, noteAddon, setAddonState } from "./addonState.ts";
import {
  addonBaseUrl,
  addonCacheBuster,
  compareVersions,
  fetchBundledCatalog,
  fetchRemoteCatalog,
  isAddonCompatible,
} from "./catalog.ts";
import { loadAddon, unloadAddon } from "./loadAddon.ts";

/** Add-ons that were installed in this browser; shells keep their own. */
const installedKey = "norvi-addons";
/** Those that come with Ruvel and were turned off. */
const turnedOffKey = "norvi-addons-off";

type Installed = Record<string, InstalledAddon>;

const readTurnedOff = (): string[] => {
  // Anything but a list counts as nothing turned off.
  const ids = readLocalJson(turnedOffKey);
  return Array.isArray(ids) ? ids : [];
};

const readRecords = () => readLocalRecord(installedKey) as Installed;

/** Throws where the browser keeps nothing: a change would be lost with the window. */
const writeRecords = (records: Installed) => localStorage.setItem(installedKey, JSON.stringify(records));

async function readInstalledAddons(): Promise<Installed> {
  const shell = desktop()?.addons;
  const records = shell ? await shell.list() : phone() ? {} : readRecords();
  const turnedOff = readTurnedOff();
  const builtIn = (await fetchBundledCatalog()).map((manifest): [string, InstalledAddon] => [
    manifest.id,
    { version: manifest.version, enabled: !turnedOff.includes(manifest.id), manifest, bundled: true },
  ]);
  // Bundled entries are spread last, so they replace a stored record with the same id.
  return { ...records, ...Object.fromEntries(builtIn) };
}

const publishInstalled = async () => setAddonState({ installed: await readInstalledAddons() });

export async function fetchAddonRegistry(): Promise<void> {
  try {
    setAddonState({ catalog: await fetchRemoteCatalog(), catalogError: null });
  } catch (error) {
    const message = error instanceof Error ? error.message : "";
    // Only the error is set, so a catalog fetched earlier stays in use. An empty message gets the
    // general sentence, as `catalogError` has to say something.
    setAddonState({ catalogError: message || "Could not reach the add-on catalog" });
  }
}

/** What the server offers in a newer version than the installed one. */
export function listAddonUpdates(): AddonManifest[] {
  const { installed, catalog } = addonState();
  return Object.entries(installed).flatMap(([id, { version, bundled }]) => {
    const offered = catalog?.find((entry) => entry.id === id);
    // Compared number by number: 1.10.0 is newer than 1.9.0, since 10 - 9 is above 0. Bundled
    // add-ons are left out, as their version comes from the bundled catalog.
    const isNewer = offered && !bundled && compareVersions(offered.version, version) > 0;
    return isNewer && isAddonCompatible(offered) ? [offered] : [];
  });
}

const loadAll = () => {
  for (const id of Object.keys(addonState().installed)) void loadAddon(id);
};

let isStarted = false;

/** Starts every add-on that is on, once. None is waited for: one that hangs must not hold the others up. */
export async function startAddons(): Promise<void> {
  if (isStarted) return;
  // Set before the first await, so a second call returns at once even while the first is still at
  // work.
  isStarted = true;
  await publishInstalled();
  // Loading begins before the server is asked, so a slow or failing catalog does not delay what is
  // already installed.
  loadAll();
  await fetchAddonRegistry();
  const updates = listAddonUpdates();
  if (desktop()?.addons) {
    for (const { id } of updates) void installAddon(id);
    return;
  }
  // One after the other here. A failed update comes back as a sentence and not as an error, so the
  // next still gets its turn.
  for (const { id } of updates) await installAddon(id);
}

/** Fetches every file and compares it with its hash: nothing else may ever run. */
async function checkFiles(manifest: AddonManifest): Promise<void> {
  const { id, name, version, main, styles = [], files = {} } = manifest;
  // Only paths listed in `files` are fetched and compared below. A main file or style without an
  // entry would go unchecked, so it ends the install before any download.
  if ([main, ...styles].some((path) => !Object.hasOwn(files, path)))
    throw new Error(`Could not install ${name}`);
  await Promise.all(
    Object.entries(files).map(async ([path, file]) => {
      const answer = await fetch(addonBaseUrl(id, version) + path + addonCacheBuster(manifest, path));
      const bytes = answer.ok ? await answer.arrayBuffer() : null;
      if (!bytes || (await sha256(bytes)) !== file.sha256) throw new Error(`Could not download ${name}`);
    }),
  );
}

async function installInBrowser(manifest: AddonManifest): Promise<void> {
  await checkFiles(manifest);
  const { id, version } = manifest;
  // Read after the downloads, so that changes made to the records in the meantime are kept. A new
  // add-on starts enabled, and a known one keeps its setting.
  const records = readRecords();
  writeRecords({ ...records, [id]: { version, enabled: records[id]?.enabled ?? true, manifest } });
  // Reads back what was written, in case it was not kept. The empty message makes `installAddon`
  // answer with its general sentence.
  if (readRecords()[id]?.version !== version) throw new Error("");
}

/** Installs or updates an add-on. Answers a sentence when that failed. An update of one that is off stays off. */
export async function installAddon(id: string): Promise<string | undefined> {
  const { installed, catalog } = addonState();
  // There is nothing to download for a bundled add-on: installing it means turning it on.
  if (installed[id]?.bundled) {
    await setAddonEnabled(id, true);
    return undefined;
  }
  const manifest = catalog?.find((entry) => entry.id === id);
  if (!manifest) return "This add-on is not in the catalog";
  const { name } = manifest;
  if (!isAddonCompatible(manifest)) return `${name} needs a newer version of Ruvel`;
  noteAddon("busy", id, "installing");
  try {
    const shell = desktop()?.addons;
    if (shell) {
      const { ok, error } = await shell.install(serverBaseUrl() || webOrigin(), id);
      if (!ok) return error || `Could not install ${name}`;
    } else await installInBrowser(manifest);
    // Published before the reload, so that `installed` already names the new version when
    // `loadAddon` runs.
    await publishInstalled();
    unloadAddon(id);
    await loadAddon(id);
    return undefined;
  } catch (error) {
    return (error instanceof Error && error.message) || `Could not install ${name}`;
  } finally {
    // Runs after the early return for a failed shell install too, so the busy mark goes in every
    // case.
    noteAddon("busy", id, undefined);
  }
}

export async function setAddonEnabled(id: string, wanted: boolean): Promise<void> {
  const shell = desktop()?.addons;
  if (addonState().installed[id]?.bundled) {
    // The id is taken out first, so turning an add-on off twice still lists it once.
    const others = readTurnedOff().filter((other) => other !== id);
    localStorage.setItem(turnedOffKey, JSON.stringify(wanted ? others : [...others, id]));
  } else if (shell) await shell.setEnabled(id, wanted);
  else {
    const records = readRecords();
    const record = records[id];
    // An id without a record writes nothing.
    if (record) writeRecords({ ...records, [id]: { ...record, enabled: wanted } });
  }
  await publishInstalled();
  if (wanted) await loadAddon(id);
  else unloadAddon(id);
}

export async function uninstallAddon(id: string): Promise<void> {
  // A bundled add-on is only turned off, as its entry would come back from the bundled catalog.
  if (addonState().installed[id]?.bundled) return setAddonEnabled(id, false);
  noteAddon("busy", id, "removing");
  try {
    const shell = desktop()?.addons;
    if (shell) await shell.uninstall(id);
    else {
      const { [id]: _removed, ...others } = readRecords();
      writeRecords(others);
    }
  } finally {
    noteAddon("busy", id, undefined);
    // Done after a failure as well, so the state shows what is really still stored. The error
    // itself goes on to the caller.
    await publishInstalled();
    unloadAddon(id);
  }
}
