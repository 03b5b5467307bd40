/*
 * Runs the import inside a browser page and answers how long it took, how long the page was
 * blocked, and what was found. It is called from outside by its name on the window, once a file
 * was picked in the page's input.
 */
import { listPickedFiles } from "../src/exchange/notion/archive/pickedFiles.ts";
import { runNotionImport } from "../src/exchange/notion/run/runNotionImport.ts";
import { fileRef } from "../src/model/media/mediaRefs.ts";
import { blobSha256 } from "../src/store/files/teamFileStore.ts";

/** The longest time for which the page could not answer, in milliseconds. */
function watchPauses() {
  let [last, longest] = [performance.now(), 0];
  const { port1, port2 } = new MessageChannel();
  // Each message sets a timer that sends the next, so messages arrive every few milliseconds while
  // the page is free. A task of 200 ms holds one up and shows as a gap of about that length.
  port1.onmessage = () => {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
    setTimeout(() => port2.postMessage(null), 4);
  };
  port2.postMessage(null);
  return () => {
    const found = longest;
    // Reading starts a new period, which keeps the pauses of the phases apart.
    longest = 0;
    return found;
  };
}

/** Imports the picked file. Pictures and files are read and hashed, as a store does, and kept nowhere. */
async function importPicked() {
  const input = document.querySelector("input") as HTMLInputElement;
  const longestPause = watchPauses();
  let whileReading = 0;
  const start = performance.now();
  const { result, report } = await runNotionImport({
    sources: listPickedFiles(input.files ?? []),
    storeImage: async (picture) => fileRef(await blobSha256(picture)),
    storeFile: async (file) => ({ ref: fileRef(await blobSha256(file)), size: file.size }),
    signal: new AbortController().signal,
    onProgress: ({ phase }) => {
      if (phase === "building") whileReading = longestPause();
    },
  });
  // Lets one more message arrive, so that a pause at the very end is still counted.
  await new Promise((resolve) => setTimeout(resolve, 50));
  return {
    seconds: (performance.now() - start) / 1000,
    whileReading,
    whileBuilding: longestPause(),
    pages: Object.keys(result.pages).length + result.records,
    databases: result.databases,
    files: result.images + result.files,
    isWhole: !report.incomplete && report.skipped.length === 0,
  };
}

export type ImportFindings = Awaited<ReturnType<typeof importPicked>>;

// The outer program calls the function by a text, which finds only what is global.
Object.assign(window, { importPicked });
