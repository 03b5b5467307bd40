import { expect, test } from "vitest";
import { type InstalledAddon, listAddonViews, registerView, setAddonState } from "./addonState.ts";

test("views stand in the order of their add-ons, whichever started first", () => {
  const addon = { enabled: true, version: "1.0.0" } as InstalledAddon;
  setAddonState({ installed: { graph: addon, study: addon } });
  const register = (addonId: string, name: string) =>
    registerView({ key: `${addonId}:${name}`, addon: addonId, title: name, render: () => {} } as never);
  register("study", "spaces");
  register("graph", "graph");
  register("study", "cards");
  expect(listAddonViews().map(({ key }) => key)).toEqual(["graph:graph", "study:spaces", "study:cards"]);
});
