import { kvTransaction, openKeyValueDb } from "../../store/device/keyValueDatabase.ts";

const databaseKey = "norvi-device-key";

/**
 * The key by which this device seals secrets that it keeps for itself. The browser uses it but gives it
 * to nobody, so a copied profile of local storage opens nothing. Rejects where no database can be opened.
 */
export async function deviceKey(): Promise<CryptoKey> {
  const db = await openKeyValueDb();
  if (!db) throw new Error("This browser keeps no keys");
  const stored = await kvTransaction(db, "readonly", (store) => store.get(databaseKey));
  if (stored instanceof CryptoKey) return stored;
  const made = await crypto.subtle.generateKey({ name: "AES-GCM", length: 256 }, false, [
    "encrypt",
    "decrypt",
  ]);
  return kvTransaction(db, "readwrite", async (store) => {
    // Another tab may have made one meanwhile.
    const first: unknown = await store.get(databaseKey);
    if (first instanceof CryptoKey) return first;
    await store.put(made, databaseKey);
    return made;
  });
}
