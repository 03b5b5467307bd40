import { afterEach, expect, test } from "vitest";
import type { ServerConfig } from "../../../api/contract/records.ts";
import { page, paragraph } from "../../../model/testWorkspaces.ts";
import { memoryDesktop } from "../../../platform/memoryDesktop.ts";
import { endFirstScreen } from "../../../ui/lazyPart.tsx";
import { testTeam } from "../../shellFixture.tsx";
import { openScreen } from "../screenFixture.tsx";

let close = () => {};
afterEach(() => {
  close();
  delete window.norvi;
});

test("a call brings the offer to take notes, on a page of their own, when it is pressed", async () => {
  const shell = memoryDesktop();
  window.norvi = shell.window();
  const config = { voice: { hosted: true } } as ServerConfig;
  const account = { cloudTeam: testTeam("owner"), config };
  const [screen, closeScreen] = await openScreen([page("home", [paragraph("a")])], account);
  close = closeScreen;
  endFirstScreen();
  const told = (op: string) => shell.calls.filter((call) => call.op === op).map(({ args }) => args);
  await expect.poll(() => told("meetings.watch").at(-1)).toEqual([true]);

  // Nobody is asked twice about one call, not even by a second try of this test.
  const since = Date.now();
  const call = { active: true, since, app: "Zoom" };
  shell.emit("call", call);
  const offer = [{ id: `meeting:${since}`, title: "Zoom call started" }];
  await expect.poll(() => told("notify")).toMatchObject([offer]);
  shell.emit("notificationClick", "meeting:6");
  shell.emit("notificationClick", `meeting:${since}`);
  await expect.poll(() => screen.pages()[screen.selectedId()]?.title).toMatch(/^Zoom meeting, .+/);
  expect(Object.keys(screen.pages())).toHaveLength(2);
});
