/*
 * Offers the add-ons of the data folder over HTTP. Setting up the routes starts one reading, which
 * puts each version folder through `checkAddon` and keeps the manifests that pass in a map. Both
 * routes wait for that same reading, then answer from the map: one with a single version per
 * add-on, the other with files that a kept manifest lists.
 */
import { readdir } from "node:fs/promises";
import { join } from "node:path";
import type { Room, ServerContext } from "../frame/context.ts";
import { fileAnswer } from "../frame/fileAnswer.ts";
import { notFoundPage } from "../website/smallPages.ts";
import { checkAddon, type Manifest } from "./checkAddon.ts";

/**
 * A folder that is missing, or a stray file where a folder should be, counts as empty.
 */
const namesIn = (folder: string) => readdir(folder).catch((): string[] => []);

const byVersion = new Intl.Collator("en", { numeric: true });

/** Every sound add-on in the data folder by its id and version, older versions first. */
async function readAddons({ settings, log }: ServerContext): Promise<Map<string, Manifest>> {
  const folder = join(settings.dataFolder, "addons");
  const found = new Map<string, Manifest>();
  for (const id of await namesIn(folder)) {
    for (const version of (await namesIn(join(folder, id))).toSorted(byVersion.compare)) {
      try {
        // The check holds id and version against the folder names, so this key also fits what the
        // manifest says.
        found.set(`${id}/${version}`, await checkAddon(join(folder, id, version), id, version));
      } catch (error) {
        // One bad add-on costs a line in the log; the others are still offered.
        log.write(`add-on ${id} ${version} is left out: ${error instanceof Error ? error.message : error}`);
      }
    }
  }
  return found;
}

/** Offers the add-ons that whoever runs the server has put into the data folder. */
export const addonsRoom: Room = {
  addRoutes(app, server) {
    // Read once: a change is offered after the next start.
    const reading = readAddons(server);

    app.get("/api/addons/registry", async (request) => {
      // A later entry replaces an earlier one with the same id, so this leans on older versions
      // coming first: counter 1.9.0 is set, then 1.10.0 takes its place.
      const latest = new Map(Array.from((await reading).values(), (manifest) => [manifest.id, manifest]));
      const issuedAt = new Date(server.clock.now()).toISOString();
      return request.json({ body: JSON.stringify({ issuedAt, addons: Array.from(latest.values()) }) });
    });

    app.get("/addons/:id/:version/:path{.+}", async (request) => {
      const { id, version, path } = request.req.param();
      const manifest = (await reading).get(`${id}/${version}`);
      // `hasOwn` keeps inherited names such as `constructor` from passing as files. Listed names
      // have matched the path pattern, so the join below stays within the version's folder.
      if (!manifest || !Object.hasOwn(manifest.files, path)) return notFoundPage();
      const isNamed = request.req.query("v") !== undefined;
      const headers = { "Cache-Control": isNamed ? "public, max-age=31536000, immutable" : "no-cache" };
      const file = join(server.settings.dataFolder, "addons", id, version, path);
      return (await fileAnswer(request, file, headers)) ?? notFoundPage();
    });
  },
};
