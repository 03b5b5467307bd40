/*
 * Checks in a real browser how settings and keys are kept on the device, and which provider a run
 * gets from them. Settings are read, changed in memory by withProvider or withAddress, and kept
 * only once they are written. The tests share localStorage, which is cleared before each.
 */
import { beforeEach, expect, test } from "vitest";
import type { AccountContextValue } from "../../../cloud/account/accountContext.ts";
import { agentProviderPresets } from "../models/providers.ts";
import {
  fastModelOf,
  readAgentSettings,
  withAddress,
  withProvider,
  writeAgentSettings,
} from "./agentSettings.ts";
import { resolveAgentProvider } from "./hostedAi.ts";

beforeEach(() => localStorage.clear());

const [claude, chatGpt] = agentProviderPresets;
/**
 * This has to be a preset without an address, since a key typed before its address is tested with
 * it.
 */
const other = agentProviderPresets[7];
const storedText = () => JSON.stringify({ ...localStorage });

// Keys are stored by person and host. Ben therefore finds none, the second provider starts without
// one, and going back to the first brings its key up again.
test("a key is kept sealed for the host and the person that it was entered for", async () => {
  const first = await readAgentSettings("ada");
  expect(first).toMatchObject({ source: "ruvel", provider: claude.name, apiKey: "", webSearch: true });
  await writeAgentSettings("ada", { ...first, source: "own", apiKey: "sk-claude" });
  expect(storedText()).not.toContain("sk-claude");
  expect((await readAgentSettings("ben")).apiKey).toBe("");

  const mine = await readAgentSettings("ada");
  expect(mine).toMatchObject({ source: "own", apiKey: "sk-claude" });
  const moved = await withProvider("ada", mine, chatGpt);
  expect(moved).toMatchObject({ apiKey: "", model: "gpt-6.1-terra", editModel: "gpt-6-luna" });
  await writeAgentSettings("ada", { ...moved, apiKey: "sk-gpt" });
  expect((await withProvider("ada", moved, claude)).apiKey).toBe("sk-claude");
});

// Both localhost addresses have the same origin, so they share one key, and an address can be
// typed on without losing it. Taking the key along also empties the entry without an address, so
// choosing the preset again finds nothing.
test("a key that is typed before the address goes along, and not to a second one", async () => {
  const empty = await withProvider("ada", await readAgentSettings("ada"), other);
  const typed = { ...empty, apiKey: "sk-own" };
  await writeAgentSettings("ada", typed);
  const addressed = await withAddress("ada", typed, "http://localhost:8090/v");
  await writeAgentSettings("ada", addressed);
  expect(addressed.apiKey).toBe("sk-own");
  expect((await withAddress("ada", addressed, "http://localhost:8090/v1")).apiKey).toBe("sk-own");
  expect((await withAddress("ada", addressed, "https://elsewhere.test/v1")).apiKey).toBe("");
  expect((await withProvider("ada", addressed, other)).apiKey).toBe("");
});

// The four writes start together and queue up in the order of their calls; the read waits for the
// last.
test("of keys typed letter by letter the last one stays", async () => {
  const settings = await readAgentSettings("ada");
  await Promise.all(
    ["s", "sk", "sk-", "sk-1"].map((apiKey) => writeAgentSettings("ada", { ...settings, apiKey })),
  );
  expect((await readAgentSettings("ada")).apiKey).toBe("sk-1");
});

// The first reading moves the key out of the record, the second has to find it sealed. An effort
// of 5 has the wrong type and falls back to the default.
test("an older record with nothing but its key is one's own, and is sealed", async () => {
  localStorage.setItem("norvi.agent", JSON.stringify({ apiKey: "sk-old", effort: 5 }));
  for (let reading = 0; reading < 2; reading++) {
    expect(await readAgentSettings("")).toMatchObject({ source: "own", apiKey: "sk-old", effort: "" });
    expect(storedText()).not.toContain("sk-old");
  }
});

test("the agent runs on the server's AI where there is one, else on the person's key", async () => {
  const settings = { ...(await readAgentSettings("")), effort: "low" as const };
  const team = { id: "t1", canWrite: true };
  const account = (more: object) =>
    ({
      config: { agent: { hosted: true } },
      activeTeam: null,
      cloudTeam: team,
      api: { token: "T" },
      ...more,
    }) as unknown as AccountContextValue;
  const hosted = resolveAgentProvider(settings, account({}));
  expect(hosted).toMatchObject({
    provider: "Ruvel AI",
    baseUrl: `${window.location.origin}/api/teams/t1/agent`,
    apiKey: "T",
    effort: "",
  });
  expect(hosted && fastModelOf(hosted)).toBe("ruvel-edit");
  const withoutSearch = account({ config: { agent: { hosted: true, search: false } } });
  expect([hosted, resolveAgentProvider(settings, withoutSearch)]).toMatchObject([
    { webSearch: true },
    { webSearch: false },
  ]);
  // The active team goes before the cloud team: t1 could be written to, but t2 decides.
  expect(resolveAgentProvider(settings, account({ activeTeam: { id: "t2", canWrite: false } }))).toBeNull();
  expect(resolveAgentProvider(settings, account({ api: { token: null } }))).toBeNull();
  expect(resolveAgentProvider(settings, account({ config: {} }))).toBeNull();
  const own = { ...settings, apiKey: "sk" };
  expect(resolveAgentProvider(own, account({ config: {} }))).toBe(own);
  // No fast model is set here, so the address decides which one is used.
  expect(fastModelOf(own)).toBe("claude-haiku-5-5");
});
