import { keepLocalEntry, readLocalRecord } from "../../store/device/localEntries.ts";
import type { AddonContext } from "../api/addonApi.ts";

/** What an add-on keeps on this device: the members of one JSON object. */
export function addonStorage(id: string): AddonContext["storage"] {
  const key = `norvi-addon:${id}`;
  return {
    get: <Value>(name: string) => {
      const kept = readLocalRecord(key);
      return (Object.hasOwn(kept, name) ? kept[name] : undefined) as Value | undefined;
    },
    set(name, value) {
      try {
        // Not by assignment: one name has a meaning of its own there.
        const kept = Object.entries(readLocalRecord(key)).filter(([other]) => other !== name);
        keepLocalEntry(key, JSON.stringify(Object.fromEntries([...kept, [name, value]])));
      } catch {
        // What cannot be written as JSON leaves everything as it was.
      }
    },
  };
}
