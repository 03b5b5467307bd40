/*
 * Plays one order of events that real tabs seldom hit, with a storage in memory whose reads end
 * when the test says so. Another tab's state arrives only after this page has stored a newer one,
 * and the next save must still get through with the pages of both.
 */
import { expect, test, vi } from "vitest";
import type { Workspace } from "../../model/records.ts";
import { page, workspace } from "../../model/workspaceFixture.ts";
import { merging } from "../merging.ts";
import { type DeviceStorage, StoredElsewhere, type StoredState } from "./deviceStorage.ts";
import { StoredWorkspace } from "./storedWorkspace.ts";

await merging.fetch();

test("a save goes on although another tab's was heard of only after this page had stored a newer state", async () => {
  const start = workspace([page("a")]);
  let stored: StoredState = { value: start, trail: ["first"] };
  let tell: Parameters<DeviceStorage["onChanged"]>[0] = () => {};
  const store: DeviceStorage["writeNow"] = async (_key, value, trail) => {
    stored = { value, trail };
  };
  const storage: DeviceStorage = {
    savesBlock: false,
    read: async () => stored,
    readTrail: async () => stored.trail,
    async write(key, value, trail = []) {
      await new Promise((done) => setTimeout(done));
      // Refuses a write that does not follow directly on the stored save; writeNow stores without
      // asking.
      if (trail[1] !== stored.trail[0]) throw new StoredElsewhere();
      await store(key, value, trail);
    },
    writeNow: store,
    onChanged: (callback) => {
      tell = callback;
      return () => {};
    },
  };
  let open = start;
  const here = new StoredWorkspace("ann", storage, (incoming) => {
    open = { ...open, pages: { ...open.pages, ...incoming.pages } };
    return open;
  });
  await here.load();

  const theirs: StoredState = { value: workspace([page("theirs")]), trail: ["second", "first"] };
  stored = theirs;
  let finishReading = () => {};
  const reading = vi.fn(() => new Promise<StoredState>((done) => (finishReading = () => done(theirs))));
  tell("ann", reading);
  await vi.waitFor(() => expect(reading).toHaveBeenCalled());
  open = workspace([page("a"), page("mine")]);
  await here.saveNow(open);
  finishReading();
  await vi.waitFor(() => expect(Object.keys(open.pages)).toContain("theirs"));

  // The late state became the last known one, so the first try names "second" as its predecessor
  // and is refused. The page then recognises the stored save as its own, goes on from there, and
  // the second try fits.
  await here.save(open);
  expect(Object.keys((stored.value as Workspace).pages)).toEqual(["a", "mine", "theirs"]);
  here.close();
});
