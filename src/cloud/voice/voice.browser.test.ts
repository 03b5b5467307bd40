import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ServerConfig } from "../../api/contract/records.ts";
import { markSealed } from "../sync/sealMarks.ts";
import { requestMeetingStart, takeMeetingStart } from "./meetingStart.ts";
import { confirmServerReads, serverReadsAllowed } from "./serverReads.ts";
import { hostedVoiceTeam, readVoiceSettings, saveVoiceSettings } from "./voiceSettings.ts";

beforeEach(() => localStorage.clear());
afterEach(() => vi.restoreAllMocks());

const storedText = () => JSON.stringify({ ...localStorage });

test("keys for other services come back with the settings and never lie in the clear", async () => {
  const settings = await readVoiceSettings();
  expect(settings).toMatchObject({
    speech: { kind: "openai", model: "gpt-4o-transcribe", apiKey: "", language: "" },
    polish: { model: "gpt-4o-mini" },
    ownKeys: false,
    detectMeetings: true,
  });
  await saveVoiceSettings({ ...settings, ownKeys: true, speech: { ...settings.speech, apiKey: "sk-mine" } });
  expect(await readVoiceSettings()).toMatchObject({ ownKeys: true, speech: { apiKey: "sk-mine" } });
  expect(storedText()).not.toContain("sk-mine");
  await saveVoiceSettings(settings);
  expect((await readVoiceSettings()).speech.apiKey).toBe("");
});

test("a key that was stored in the clear is moved where it is sealed", async () => {
  const old = { speech: { language: "ar", apiKey: "sk-old" }, detectMeetings: "no" };
  localStorage.setItem("norvi.voice", JSON.stringify(old));
  for (let reading = 0; reading < 2; reading++) {
    expect(await readVoiceSettings()).toMatchObject({
      speech: { language: "ar", apiKey: "sk-old", kind: "openai" },
      detectMeetings: true,
    });
    expect(storedText()).not.toContain("sk-old");
  }
});

test("a page starts its meeting once", () => {
  requestMeetingStart("p1");
  expect(["p2", "", "p1", "p1"].map(takeMeetingStart)).toEqual([false, false, true, false]);
});

test("the server reads encrypted notes only after a yes, for each workspace and each purpose", () => {
  const sealed = { id: "t1", encrypted: true };
  const confirm = vi.spyOn(window, "confirm").mockReturnValue(false);
  expect(confirmServerReads({ id: "t0", encrypted: false }, "ai")).toBe(true);
  expect(confirm).not.toHaveBeenCalled();
  markSealed("t3");
  expect(serverReadsAllowed({ id: "t3", encrypted: false }, "ai"), "a server that hides the seal").toBe(
    false,
  );
  expect(confirmServerReads(sealed, "ai")).toBe(false);
  confirm.mockReturnValue(true);
  expect(confirmServerReads(sealed, "ai")).toBe(true);
  expect(confirmServerReads(sealed, "ai")).toBe(true);
  expect(confirm).toHaveBeenCalledTimes(2);
  expect([serverReadsAllowed(sealed, "voice"), serverReadsAllowed({ ...sealed, id: "t2" }, "ai")]).toEqual([
    false,
    false,
  ]);
});

test("speech runs through a workspace that the person may write in, on a server that has a speech service", () => {
  const team = { id: "t" } as NonNullable<ReturnType<typeof hostedVoiceTeam>>;
  const [open, cloud] = [
    { ...team, canWrite: false },
    { ...team, canWrite: true },
  ];
  expect(hostedVoiceTeam({ config: null, activeTeam: null, cloudTeam: cloud })).toBe(cloud);
  expect(hostedVoiceTeam({ config: null, activeTeam: open, cloudTeam: cloud })).toBeNull();
  const config = {} as ServerConfig;
  expect(hostedVoiceTeam({ config, activeTeam: null, cloudTeam: cloud })).toBeNull();
  const withVoice = { ...config, voice: { hosted: true } } as const;
  expect(hostedVoiceTeam({ config: withVoice, activeTeam: null, cloudTeam: cloud })).toBe(cloud);
});
