/*
 * Loads a tiny add-on twice at once, with an unload in between, and checks that it ends up ready
 * with its block kind registered. The code comes from a blob in place of a server, and the rest of
 * the catalog module stays real.
 */
import { expect, test, vi } from "vitest";
import { sha256 } from "../../model/bytes.ts";
import type { AddonManifest } from "../api/addonApi.ts";
import { addonState, getAddonBlockKind, setAddonState } from "./addonState.ts";
import { loadAddon, unloadAddon } from "./loadAddon.ts";

const code = new Blob(
  [`export default (ruvel) => void ruvel.registerBlock("counter", { Render: () => null })`],
  { type: "text/javascript" },
);
vi.mock(import("./catalog.ts"), async (original) => ({
  ...(await original()),
  addonBaseUrl: () => URL.createObjectURL(code),
  addonCacheBuster: () => "",
}));

test("of two loads at once the later one counts, whichever comes first", async () => {
  // The hash is taken from the blob itself, so it matches the code that gets loaded.
  const files = { "": { sha256: await sha256(await code.arrayBuffer()), size: code.size } };
  const manifest: AddonManifest = {
    ...{ id: "counter", name: "Counter", version: "1.0.0", description: "", author: "", main: "", files },
    engines: { norvi: ">=1.0.0", addonApi: 1 },
    platforms: ["web", "desktop"],
    contributes: {},
    size: { install: 1, onDemand: 0 },
  };
  setAddonState({ installed: { counter: { version: "1.0.0", enabled: true, manifest } } });
  // Which load finishes first can differ between rounds, so a single one could pass by luck.
  for (let round = 0; round < 10; round++) {
    const loads = [loadAddon("counter")];
    unloadAddon("counter");
    loads.push(loadAddon("counter"));
    await Promise.all(loads);
    expect([addonState().status.counter, getAddonBlockKind("counter", "counter")]).toEqual([
      "ready",
      expect.anything(),
    ]);
    unloadAddon("counter");
  }
});
