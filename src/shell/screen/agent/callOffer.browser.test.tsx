/*
 * Plays one call through the screen, with an in-memory desktop shell standing in for the real one.
 * The test emits events on that shell and reads what the screen asked of it from the recorded
 * calls. The path leads from the call event to a notification, from its click to a recording on a
 * new page, and from the end of the call to the choice between going on and cancelling.
 */
import { afterEach, expect, test, vi } from "vitest";
import { page as browserPage } from "vitest/browser";
import type { ServerConfig } from "../../../api/contract/records.ts";
import { page, paragraph } from "../../../model/workspaceFixture.ts";
import { memoryDesktop } from "../../../platform/memoryDesktop.ts";
import { endFirstScreen } from "../../../ui/lazyPart.tsx";
import { testTeam } from "../../shellFixture.tsx";
import { openScreen } from "../screenFixture.tsx";

/**
 * Does nothing until a screen is open, so that the clean-up also works when the test fails before
 * that.
 */
let close = () => {};
afterEach(() => {
  close();
  delete window.norvi;
  vi.restoreAllMocks();
});

/** A microphone that hears a steady tone. */
function fakeMicrophone(): void {
  const context = new AudioContext();
  const destination = context.createMediaStreamDestination();
  const tone = context.createOscillator();
  tone.connect(destination);
  tone.start();
  vi.spyOn(navigator.mediaDevices, "getUserMedia").mockResolvedValue(destination.stream);
  // A browser without the desktop program's leave would ask which screen to share, and hold the tab up until told.
  vi.spyOn(navigator.mediaDevices, "getDisplayMedia").mockRejectedValue(
    new DOMException("", "NotAllowedError"),
  );
}

test("a call brings the offer to take notes, on a page of their own, until it has ended", async () => {
  const shell = memoryDesktop();
  window.norvi = shell.window();
  fakeMicrophone();
  const config = { voice: { hosted: true } } as ServerConfig;
  const account = { cloudTeam: testTeam("owner"), config };
  const [screen, closeScreen] = await openScreen([page("home", [paragraph("a")])], account);
  close = closeScreen;
  endFirstScreen();
  // The arguments of the recorded calls of one operation, in the order they were made, so that the
  // last entry is the latest state the shell was told.
  const told = (op: string) => shell.calls.filter((call) => call.op === op).map(({ args }) => args);
  await expect.poll(() => told("meetings.watch").at(-1)).toEqual([true]);

  // Nobody is asked twice about one call, not even by a second try of this test.
  const since = Date.now();
  const call = { active: true, since, app: "Zoom" };
  shell.emit("call", call);
  const offer = [{ id: `meeting:${since}`, title: "Zoom call started" }];
  await expect.poll(() => told("notify")).toMatchObject([offer]);
  // This id belongs to no offer. The page count below shows that such a click opens no page of its
  // own.
  shell.emit("notificationClick", "meeting:6");
  shell.emit("notificationClick", `meeting:${since}`);
  const recording = browserPage.getByText(/^Recording meeting/);
  await expect.element(recording).toBeVisible();
  expect(screen.pages()[screen.selectedId()]?.title).toMatch(/^Zoom meeting, .+/);
  expect(Object.keys(screen.pages())).toHaveLength(2);

  // Nobody is asked to record a second one meanwhile.
  shell.emit("call", { ...call, since: since + 1 });
  // The spread keeps the first start time, so this ends the call being recorded and not the one
  // that began a millisecond later.
  shell.emit("call", { ...call, active: false });
  await expect.element(browserPage.getByText("The call ended")).toBeVisible();
  // Counted after the end of the call is on the screen, when the event of the second call has long
  // been sent.
  expect(told("notify")).toHaveLength(1);
  await browserPage.getByRole("button", { name: "Keep recording" }).click();
  await expect.element(recording).toBeVisible();
  await browserPage.getByRole("button", { name: "Cancel" }).click();
  await expect.element(recording).not.toBeInTheDocument();
});
