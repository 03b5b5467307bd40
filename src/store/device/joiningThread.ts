/*
 * Waits in a worker for a key, joins the changes stored under it in a single read-write
 * transaction, and posts back null or the failure as text.
 */
import { kvTransaction, openKeyValueDb } from "./keyValueDatabase.ts";
import { joinChanges } from "./patchedRecords.ts";

async function join(key: string): Promise<void> {
  const db = await openKeyValueDb();
  if (!db) throw new Error("The browser's database could not be opened");
  await kvTransaction(db, "readwrite", (store) => joinChanges(store, key));
}

/** Answers why it failed, if it did. */
self.onmessage = ({ data }: MessageEvent<string>) =>
  join(data).then(
    () => self.postMessage(null),
    (error) => self.postMessage(String(error)),
  );
