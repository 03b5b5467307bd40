import { serverBaseUrl } from "../../platform/serverAddress.ts";
import { desktop, phone } from "../../platform/shell.ts";
import type { AddonManifest } from "../api/addonApi.ts";

/** The version that manifests are compared with. */
const interfaceVersion = "1.88.1";
/** The newest contract of `addonApi.ts`; older ones still hold. */
const newestApi = 4;

const idPattern = /^[a-z0-9-]{3,40}$/;
const versionPattern = /^\d+\.\d+\.\d+$/;
const builtInFolder = "bundled-addons";

/** Below 0 when the first one is older. */
export function compareVersions(a: string, b: string): number {
  const parts = (version: string) => version.split(".").map((part) => Number.parseInt(part, 10) || 0);
  const [one, other] = [parts(a), parts(b)];
  for (let index = 0; index < 3; index++) {
    const difference = (one[index] ?? 0) - (other[index] ?? 0);
    if (difference !== 0) return difference;
  }
  return 0;
}

export function isAddonCompatible({ engines }: AddonManifest, version = interfaceVersion): boolean {
  const api: unknown = engines?.addonApi;
  if (!Number.isInteger(api) || (api as number) < 1 || (api as number) > newestApi) return false;
  const minimum = /^>=\s*(\d+\.\d+\.\d+)$/.exec(engines.norvi ?? "")?.[1];
  return !minimum || compareVersions(version, minimum) >= 0;
}

/** A path within the add-on's own folder. */
const isInside = (path: unknown): boolean =>
  typeof path === "string" && /^[^/\\:][^\\:]*$/.test(path) && !path.split("/").includes("..");

function isManifest(entry: unknown): entry is AddonManifest {
  const manifest = entry as AddonManifest | null;
  if (typeof manifest !== "object" || manifest === null) return false;
  const { id, version, main, styles = [], icon, files = {} } = manifest;
  const paths = [main, ...styles, ...(icon === undefined ? [] : [icon]), ...Object.keys(files)];
  return idPattern.test(id) && versionPattern.test(version) && paths.every(isInside);
}

function entriesOf(catalog: unknown): AddonManifest[] {
  const { addons } = (catalog ?? {}) as { addons?: unknown };
  return Array.isArray(addons) ? addons.filter(isManifest) : [];
}

let builtIn: AddonManifest[] | undefined;

/** The add-ons that come with Ruvel. What could not be read is asked for again the next time. */
export async function fetchBundledCatalog(): Promise<AddonManifest[]> {
  if (builtIn) return builtIn;
  try {
    const answer = await fetch(new URL(`${builtInFolder}/catalog.json`, document.baseURI));
    if (answer.ok) builtIn = entriesOf(await answer.json());
  } catch (error) {
    console.warn("The add-ons that come with Ruvel could not be listed", error);
  }
  return builtIn ?? [];
}

const platform = () => (desktop()?.addons ? "desktop" : "web");

/** The add-ons that the server offers for this device. It fails with a sentence, or the platform's message. */
export async function fetchRemoteCatalog(): Promise<AddonManifest[]> {
  const answer = await fetch(`${serverBaseUrl()}/api/addons/registry`, { cache: "no-store" });
  if (!answer.ok) throw new Error(`The add-on catalog answered ${answer.status}`);
  const { body } = (await answer.json()) as { body: string };
  const entries = entriesOf(JSON.parse(body));
  const isOffered = ({ platforms }: AddonManifest) =>
    Array.isArray(platforms) && platforms.includes(platform());
  return phone() ? [] : entries.filter(isOffered);
}

const isBuiltIn = (id: string, version: string) =>
  builtIn?.some((entry) => entry.id === id && entry.version === version) === true;

/** The folder of an add-on, ending in "/". */
export function addonBaseUrl(id: string, version: string): string {
  const folder = `${id}/${version}/`;
  if (isBuiltIn(id, version)) return new URL(`${builtInFolder}/${folder}`, document.baseURI).href;
  const shell = desktop()?.addons;
  if (shell) return (shell.baseUrl ?? "app://app/addons/") + folder;
  return `${serverBaseUrl()}/addons/${folder}`;
}

/** Makes the address of a file new whenever its content is. */
export function addonCacheBuster({ files = {} }: AddonManifest, path: string): string {
  const file = Object.hasOwn(files, path) ? files[path] : undefined;
  return file ? `?v=${file.sha256.slice(0, 12)}` : "";
}
