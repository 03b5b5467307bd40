/*
 * Runs several `TabTurn` objects in one page as if each were a tab, over the browser's real locks
 * and broadcast channel. Tests open tabs, show or hide them, and compare what each handler was
 * told, in order, in `heard`. Tabs of one test compete because they share `name`; the hooks give
 * each test a new name and close its tabs.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { TabTurn } from "./tabTurn.ts";

let name = "";
let count = 0;
let tabs: { turn: TabTurn<string> }[] = [];
beforeEach(() => {
  name = `test${count++}`;
});
afterEach(() => {
  for (const { turn } of tabs) turn.close();
  tabs = [];
});

/** A tab that can be hidden, and what it was told. */
function openTab() {
  let isHidden = false;
  const screen = new EventTarget();
  // Read anew at each access, so `show` has to change `isHidden` before it dispatches the event.
  Object.defineProperty(screen, "visibilityState", { get: () => (isHidden ? "hidden" : "visible") });
  const heard: string[] = [];
  const turn = new TabTurn<string>(
    name,
    { begin: () => heard.push("begin"), end: () => heard.push("end"), hear: (news) => heard.push(news) },
    screen as unknown as Document,
  );
  const tab = {
    heard,
    turn,
    show(isShown: boolean) {
      isHidden = !isShown;
      screen.dispatchEvent(new Event("visibilitychange"));
    },
  };
  tabs.push(tab);
  return tab;
}

test("one tab has the turn, the others hear how things stand and follow when it closes", async () => {
  const first = openTab();
  await vi.waitFor(() => expect(first.heard).toEqual(["begin"]));
  // Told before the second tab exists. A channel replays nothing, so "synced" arrives only as the
  // answer to the second tab's `wants`.
  first.turn.tell("synced");
  const second = openTab();
  await vi.waitFor(() => expect(second.heard).toEqual(["synced"]));
  first.turn.tell("offline");
  await vi.waitFor(() => expect(second.heard).toEqual(["synced", "offline"]));
  first.turn.close();
  await vi.waitFor(() => expect(second.heard.at(-1)).toBe("begin"));
});

test("a hidden tab gives the turn to one that is looked at, and to no other", async () => {
  const [first, second] = [openTab(), openTab()];
  await vi.waitFor(() => expect(first.heard).toEqual(["begin"]));
  // Hidden first, which withdraws its request: when the first tab hides, no lock request is
  // pending and it keeps the turn.
  second.show(false);
  first.show(false);
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect([first.heard, second.heard]).toEqual([["begin"], []]);
  second.show(true);
  await vi.waitFor(() => expect([first.heard, second.heard]).toEqual([["begin", "end"], ["begin"]]));
  first.show(true);
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(first.heard).toEqual(["begin", "end"]);
});

test("a tab that the system put to sleep loses the turn", async () => {
  const first = openTab();
  await vi.waitFor(() => expect(first.heard).toEqual(["begin"]));
  // Asleep, it hears nobody.
  vi.spyOn(BroadcastChannel.prototype, "postMessage").mockImplementationOnce(() => {});
  // Its `wants` is the one message swallowed, so no answer stops the 3000 ms timer and it steals
  // the lock; hence the 5000 ms timeout.
  const second = openTab();
  await vi.waitFor(() => expect(second.heard).toEqual(["begin"]), { timeout: 5000 });
  expect(first.heard).toEqual(["begin", "end"]);
});
