/*
 * Presses keys inside a block drawn by AddonBlockHost and listens on the window for those that get
 * through. The add-on is put straight into the add-on state, so nothing is loaded, and its Tile
 * has a plain button, a field and a button that uses up its keys.
 */
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test } from "vitest";
import type { AddonBlock } from "../../model/records.ts";
import { addonState, registerBlock, setAddonState } from "../host/addonState.ts";
import { AddonBlockHost } from "./AddonBlockHost.tsx";

const Tile = () => (
  <>
    <button type="button">Menu</button>
    <input aria-label="Search" />
    <button type="button" className="busy" onKeyDown={(event) => event.preventDefault()}>
      Draw
    </button>
  </>
);

test("the workspace gets its shortcuts from an add-on's block, but for those that the block uses or writes with", async () => {
  // Enabled and "ready" together let the host draw Tile at once, without calling loadAddon.
  const installed = { tiles: { version: "1.0.0", enabled: true, manifest: { id: "tiles" } } };
  setAddonState({ installed: installed as never, status: { ...addonState().status, tiles: "ready" } });
  registerBlock("tiles", "tile", { Render: Tile });
  const place = document.body.appendChild(document.createElement("div"));
  const root = createRoot(place);
  onTestFinished(() => root.unmount());
  const block: AddonBlock = {
    id: "b",
    type: "addon",
    addon: "tiles",
    kind: "tile",
    schemaVersion: 1,
    data: null,
  };
  root.render(<AddonBlockHost block={block} onUpdate={() => {}} />);
  await expect.poll(() => place.querySelector("input")).not.toBeNull();

  let heard = 0;
  const hear = () => heard++;
  // The window comes after React's root on the way up, so a key that the host stops is not heard
  // here.
  window.addEventListener("keydown", hear);
  onTestFinished(() => window.removeEventListener("keydown", hear));
  const isHeard = (selector: string, key: string, ctrlKey: boolean) => {
    heard = 0;
    const press = { key, code: `Key${key.toUpperCase()}`, ctrlKey, bubbles: true, cancelable: true };
    place.querySelector(selector)?.dispatchEvent(new KeyboardEvent("keydown", press));
    return heard > 0;
  };
  // Both shortcuts leave the plain button; a bare letter is no shortcut and stays inside.
  expect([isHeard("button", "z", true), isHeard("button", "n", true), isHeard("button", "a", false)]).toEqual(
    [true, true, false],
  );
  // In the field Ctrl+Z belongs to the text, and the busy button has prevented it before the host
  // looks. Ctrl+K gets out even of the field, because the host checks its passedKeys before
  // anything else.
  expect([isHeard("input", "z", true), isHeard(".busy", "z", true), isHeard("input", "k", true)]).toEqual([
    false,
    false,
    true,
  ]);
});
