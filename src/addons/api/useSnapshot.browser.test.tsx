/*
 * Counts the draws and subscriptions of a Tile whose useSnapshot reads a fake workspace every 50
 * milliseconds at most. The test goes through a burst of changes, a pause by isLive and the
 * unmount; its steps share one root and build on each other.
 */
import { createRoot } from "react-dom/client";
import { afterEach, expect, test } from "vitest";
import { page, workspace } from "../../model/workspaceFixture.ts";
import { fakeContext } from "./contextFixture.ts";
import { useSnapshot } from "./useSnapshot.ts";

const context = fakeContext();
let listeners = 0;
const { subscribe } = context.workspace;
context.workspace.subscribe = (listener) => {
  listeners++;
  const end = subscribe(listener);
  return () => {
    listeners--;
    end();
  };
};
const draws: (string | undefined)[] = [];

function Tile({ isLive }: { isLive?: boolean }) {
  const snapshot = useSnapshot(context, 50, isLive);
  draws.push(snapshot?.workspace.rootPageIds[0]);
  return null;
}

const showPage = (id: string) => context.show({ workspace: workspace([page(id)]) });

let close = () => {};
afterEach(() => close());

test("a tile follows the workspace at its own pace, and not at all while nobody needs it", async () => {
  showPage("first");
  const root = createRoot(document.createElement("div"));
  close = () => root.unmount();
  root.render(<Tile />);
  await expect.poll(() => draws.at(-1)).toBe("first");

  draws.length = 0;
  // The first of these changes sets the timer and the other 49 find it set. The snapshot is read
  // when the timer's work runs, so the one draw has the last page.
  for (let letter = 0; letter < 50; letter++) showPage(`page ${letter}`);
  await expect.poll(() => draws).toEqual(["page 49"]);

  root.render(<Tile isLive={false} />);
  await expect.poll(() => draws.at(-1)).toBeUndefined();
  showPage("unseen");
  root.render(<Tile />);
  await expect.poll(() => draws.at(-1)).toBe("unseen");

  // Two would mean that the pause had left its subscription behind.
  expect(listeners).toBe(1);
  root.unmount();
  await expect.poll(() => listeners).toBe(0);
});
