/*
 * Speaks into the app with a fake speech service behind it and checks what becomes of the words.
 * One fake serves the whole file, and a test tells it with `script` what to answer before doing
 * whatever makes the app ask. The first test gives the app a person's own key in the settings; the
 * second runs a server of its own that has the key in its environment. In both, the recorder's
 * clock shows that a recording is running before it is ended.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from "vitest";
import { startFakeUpstream } from "../server/fakeUpstream.ts";
import { startServerProgram } from "../server/testing/serverProgram.ts";
import {
  closeDevices,
  type Device,
  eventually,
  newPerson,
  openDevice,
  seededPerson,
  signIn,
  signUp,
} from "./people.ts";

let speech: Awaited<ReturnType<typeof startFakeUpstream>>;
beforeAll(async () => {
  speech = await startFakeUpstream();
});
afterAll(() => speech.close());
// Answers that a test left unused would otherwise be given to the next one.
beforeEach(async () => {
  await fetch(`${speech.url}/script`, { method: "DELETE" });
});
afterEach(closeDevices);

const script = (...replies: object[]) =>
  fetch(`${speech.url}/script`, { method: "POST", body: JSON.stringify(replies) });
const passes = (device: Device, time: string) => device.sees(time);

test("with a key of their own, somebody speaks instead of typing", async () => {
  const device = await openDevice();
  const { tab } = device;
  await signUp(device, newPerson("Nora"));
  await tab.locator(".agent-launcher").waitFor();
  await device.newPage("List", "To buy:");

  await device.press("Control+Space");
  await device.sees("Add a speech-to-text API key in Settings → Voice notes.");
  await tab.locator(".recorder-bar").getByRole("button", { name: "Settings" }).click();
  await tab.getByLabel("Provider").last().waitFor();
  // `all` takes what is there without waiting, hence the wait before it. The same index picks the
  // provider, address and key that belong together.
  for (const [index, provider] of (await tab.getByLabel("Provider").all()).entries()) {
    await provider.selectOption("Other (OpenAI-compatible)");
    await tab.getByLabel("API address").nth(index).fill(`${speech.url}/v1`);
    await tab.getByLabel("API key").nth(index).fill("mine");
  }
  await tab.getByLabel("Model").last().fill("small");
  await device.press("Escape");

  await device.writeAfter("To buy:");
  await script({ from: "speech", text: "milk" });
  await device.press("Control+Space");
  await passes(device, "0:01");
  await device.press("Enter");
  // The spoken "milk" has no blank before it; the app puts one between it and the text already
  // there.
  await eventually(() => device.blocks()).toEqual(["paragraph: To buy: milk"]);
  await device.write(" and eggs");

  // On an empty line, a blank is enough.
  await device.press("Enter", "Space");
  await passes(device, "0:01");
  // Escape throws the recording away: the blocks expected at the end hold nothing from it.
  await device.press("Escape");
  await script({ from: "speech", text: "uh bread and then butter" }, { text: "- [ ] Bread\n- [ ] Butter" });
  await device.write("/polished", "");
  await device.sees("Dictating, polished");
  await passes(device, "0:01");
  await device.clicks("Done");
  await eventually(() => device.blocks()).toEqual([
    "paragraph: To buy: milk and eggs",
    "todo: Bread",
    "todo: Butter",
  ]);
});

test("a meeting outlives its page, its workspace and a failed upload", async () => {
  // The server started here keeps its data in a folder of its own, which is removed at the end.
  const folder = mkdtempSync(join(tmpdir(), "ruvel-voice-"));
  const { url, program } = await startServerProgram(folder, {
    RUVEL_WEB: resolve(process.env.E2E_WEB ?? "web"),
    RUVEL_TEST: "on",
    RUVEL_SPEECH_URL: `${speech.url}/v1`,
    RUVEL_SPEECH_KEY: "any",
    RUVEL_SPEECH_MODEL: "any",
  });
  try {
    const device = await openDevice({}, url);
    const { tab } = device;
    await signIn(device, seededPerson("Owner"));
    await device.chooseWorkspace("Seed team");
    await tab.locator(".agent-launcher").waitFor();
    await device.newPage("Weekly", "Notes", "/record meeting", "");
    const recorder = tab.locator(".meeting-recorder");
    await recorder.getByText("Recording meeting (microphone only)").waitFor();

    // Leaves the page while the meeting is being recorded; the clock must go on to 0:02 all the
    // same.
    await device.openPage("Welcome");
    await recorder.getByText("0:02").waitFor();
    let asked = 0;
    // The listener has to be there before the tab is asked to close. Dismissing the question keeps
    // the tab open, and the recording with it.
    tab.once("dialog", (dialog) => {
      asked += 1;
      void dialog.dismiss();
    });
    await tab.close({ runBeforeUnload: true });
    // Closing with `runBeforeUnload` does not wait for the question to appear, so the count is
    // awaited.
    await eventually(() => asked).toBe(1);

    await device.chooseWorkspace("My space");
    // The first upload is to fail. The good answer is queued only after "Try again" has appeared,
    // so that the failed attempt cannot use it up.
    await script({ from: "speech", status: 400, text: "Not now" });
    await recorder.getByRole("button", { name: "Done" }).click();
    const turns = [
      { speaker: "Anna", text: "Shall we begin?" },
      { speaker: "Ben", text: "We shall." },
    ];
    await recorder.getByRole("button", { name: "Try again" }).waitFor();
    await script({ from: "speech", text: "Shall we begin? We shall.", turns });
    await recorder.getByRole("button", { name: "Try again" }).click();
    await recorder.getByText("Your meeting notes are waiting in").waitFor();
    // My space is open by now, so "Open" has to lead back to the workspace in which the recording
    // began.
    await recorder.getByRole("button", { name: "Open" }).click();

    await tab.getByRole("treeitem", { name: "Weekly" }).waitFor();
    await device.openPage("Weekly");
    // The turns become a paragraph each, with the speaker in bold, in the place where the
    // recording was started.
    await eventually(() => device.blocks()).toEqual([
      "paragraph: Notes",
      "paragraph: **Anna:** Shall we begin?",
      "paragraph: **Ben:** We shall.",
    ]);
    expect(await recorder.count()).toBe(0);
  } finally {
    // Runs after a failed test too. The server is stopped before the folder it works in is
    // deleted.
    program.kill();
    rmSync(folder, { recursive: true, force: true });
  }
});
