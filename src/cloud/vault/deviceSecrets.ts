import { openBytes, sealBytes } from "../../api/sealing.ts";
import { base64ToBytes, bytesToBase64 } from "../../model/bytes.ts";
import { readLocalEntry, removeLocalEntry } from "../../store/device/localEntries.ts";
import { deviceKey } from "./deviceKey.ts";

/*
 * Short secrets that belong to this device, such as a person's keys for other services. They are sealed
 * by the device's own key, which no script can read out.
 */

const storagePrefix = "norvi-secret:";
const labelOf = (name: string) => `ruvel/device/secret/${name}`;

/** Secrets that this browser could not keep: they last as long as the page. */
const unkept = new Map<string, string>();

/** Keeps a secret under a name, or forgets it when empty. False when it lasts only as long as the page. */
export async function keepDeviceSecret(name: string, secret: string): Promise<boolean> {
  unkept.delete(name);
  if (!secret) {
    removeLocalEntry(storagePrefix + name);
    return true;
  }
  try {
    const sealed = await sealBytes(await deviceKey(), new TextEncoder().encode(secret), labelOf(name));
    localStorage.setItem(storagePrefix + name, bytesToBase64(sealed));
    return true;
  } catch {
    removeLocalEntry(storagePrefix + name);
    unkept.set(name, secret);
    return false;
  }
}

/** The secret under a name; empty when there is none, or none that this device can open. */
export async function readDeviceSecret(name: string): Promise<string> {
  const sealed = readLocalEntry(storagePrefix + name);
  if (!sealed) return unkept.get(name) ?? "";
  try {
    return new TextDecoder().decode(await openBytes(await deviceKey(), base64ToBytes(sealed), labelOf(name)));
  } catch {
    return "";
  }
}
