// Draws the built-in covers into public/assets/covers/: `node scripts/covers/draw.mjs [part of an id …]`.
// Each file in paintings/ paints the cover of its name; the same file always gives the same picture.
import { coverIds, openStudio } from "./studio.mjs";

const studio = await openStudio();
for (const id of coverIds(process.argv.slice(2))) await studio.make(id, "drawCover", id);
await studio.close();
