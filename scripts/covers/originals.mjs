// Replaces the drawn covers with the museum's own pictures, which are free for everyone, and notes their
// artists: `node scripts/covers/originals.mjs [part of an id …]`. Needs a network.
import { readFileSync, writeFileSync } from "node:fs";
import { resolve } from "node:path";
import { coverIds, openStudio } from "./studio.mjs";

const museum =
  process.env.COVERS_MUSEUM ?? "https://collectionapi.metmuseum.org/public/collection/v1/objects";
const creditsFile = resolve(import.meta.dirname, "../../src/model/media/coverOriginals.json");

async function ask(address) {
  const answer = await fetch(address, { signal: AbortSignal.timeout(60_000) });
  if (!answer.ok) throw new Error(`${address} answered ${answer.status}`);
  return answer;
}

/** The picture of a work as a data URL, with its artist. */
async function fetchWork(id) {
  const work = await (await ask(`${museum}/${id.split("-")[1]}`)).json();
  if (!work.isPublicDomain || !work.primaryImage) throw new Error("no free picture");
  const picture = await ask(work.primaryImage);
  const bytes = Buffer.from(await picture.arrayBuffer());
  const type = picture.headers.get("content-type") ?? "image/jpeg";
  return { artist: work.artistDisplayName ?? "", dataUrl: `data:${type};base64,${bytes.toString("base64")}` };
}

const credits = JSON.parse(readFileSync(creditsFile, "utf8"));
const studio = await openStudio();
const missing = [];
for (const id of coverIds(process.argv.slice(2))) {
  try {
    const { artist, dataUrl } = await fetchWork(id);
    await studio.make(id, "cutCover", dataUrl);
    credits[id] = { artist };
  } catch (error) {
    missing.push(`${id}: ${error.message}`);
  }
}
await studio.close();
writeFileSync(creditsFile, `${JSON.stringify(credits, null, 2)}\n`);

if (missing.length > 0) {
  console.error(`These keep the pictures they have:\n${missing.join("\n")}`);
  process.exit(1);
}
