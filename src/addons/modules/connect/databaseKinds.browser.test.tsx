/*
 * Checks in a real browser that switching a countdown to one record pins the first row that isn't
 * locked. The change callback is a mock, so the config is never updated; the test takes the change
 * it received and applies it by hand.
 */
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { page as screen } from "vitest/browser";
import type { ModuleConfig } from "../../../database/engine/modules/moduleConfig.ts";
import { notesWith, tasks } from "../../../database/engine/modules/moduleFixture.ts";
import { databaseKinds } from "./databaseKinds.tsx";
import type { DatabaseSettings } from "./tileSettings.ts";

/**
 * The registry may lack a kind and allows class components too, so the cast makes this a plain
 * function component that JSX can render.
 */
const CountdownFields = databaseKinds.countdown as (props: DatabaseSettings) => React.ReactNode;

test("a countdown to one record begins with one that may be seen", async () => {
  const { rows, ...rest } = tasks(["Secret 2026-06-16", "Dentist 2026-06-17"]);
  // The first row is locked, and with notesUnlocked false below it must be passed over, which
  // leaves "r1".
  const database = { ...rest, rows: rows.map((row) => ({ ...row, passwordLocked: row.id === "r0" })) };
  const config: ModuleConfig = { module: "countdown", source: { kind: "database", databaseId: "tasks" } };
  const notes = { ...notesWith(database), notesUnlocked: false, currentPageId: "" };
  const change = vi.fn();
  const root = createRoot(document.body.appendChild(document.createElement("div")));
  root.render(<CountdownFields {...{ config, notes, database, change }} record={undefined} />);
  await screen.getByRole("combobox", { name: "Show" }).selectOptions("One record");
  // What change received is a function from config to config, hence the call with the starting
  // config.
  expect(change.mock.lastCall?.[0](config).narrow).toEqual({ pinned: ["r1"] });
  root.unmount();
});
