/*
 * Checks which views are listed, and in what order, while add-ons are still to start, are off,
 * broken or registered. Both tests work on the one module state of `addonState.ts`, so the second
 * begins with what the first left there.
 */
import { expect, test, vi } from "vitest";
import {
  getAddonView,
  type InstalledAddon,
  listAddonViews,
  noteAddon,
  registerView,
  setAddonState,
} from "./addonState.ts";

// The remembered views are read once, as `addonState.ts` is imported, so the stub has to stand
// before the imports run.
vi.hoisted(() => {
  const views = ["graph:graph", "study:spaces", "cards:all"].map((key) => ({ key, title: key }));
  vi.stubGlobal("localStorage", { getItem: () => JSON.stringify(views) });
});

const addon = { enabled: true, version: "1.0.0" } as InstalledAddon;
const register = (addonId: string, name: string) =>
  registerView({ key: `${addonId}:${name}`, addon: addonId, title: name, render: () => {} } as never);
const shown = () => listAddonViews().map(({ key }) => key);

test("views keep the places that they had the last time until their add-ons run", () => {
  expect(shown()).toEqual(["graph:graph", "study:spaces", "cards:all"]);
  setAddonState({ installed: { graph: addon, study: addon, cards: { ...addon, enabled: false } } });
  const { dispose } = register("study", "spaces");
  expect(shown()).toEqual(["graph:graph", "study:spaces"]);
  // Null means that the view may still come; that of a disabled add-on gives undefined.
  expect(["graph:graph", "cards:all"].map(getAddonView)).toEqual([null, undefined]);
  noteAddon("status", "graph", "broken");
  expect(shown()).toEqual(["study:spaces"]);
  dispose();
});

test("views stand in the order of their add-ons, whichever started first", () => {
  setAddonState({ installed: { graph: addon, study: addon } });
  register("study", "spaces");
  register("graph", "graph");
  register("study", "cards");
  expect(shown()).toEqual(["graph:graph", "study:spaces", "study:cards"]);
});
