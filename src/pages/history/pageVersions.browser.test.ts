import { expect, test } from "vitest";
import { database, property, row } from "../../database/engine/databaseFixture.ts";
import type { Page } from "../../model/records.ts";
import { listPageVersions, savePageVersion } from "./pageVersions.ts";
import { openHistoryDatabase } from "./storeVersion.ts";

const page = (id: string, title: string): Page => ({
  id,
  parentId: null,
  title,
  icon: "",
  blocks: [],
  createdAt: 1,
  updatedAt: 1,
});

test("keeps the 50 latest versions of a page and leaves other pages and scopes alone", async () => {
  const scope = crypto.randomUUID();
  const other = crypto.randomUUID();
  await savePageVersion(scope, page("b", "Neighbour"), 1);
  await savePageVersion(other, page("a", "Elsewhere"), 1);
  for (let at = 1; at <= 51; at++) await savePageVersion(scope, page("a", `State ${at}`), at);

  const kept = await listPageVersions(scope, "a");
  expect(kept.map((version) => version.at)).toEqual(Array.from({ length: 50 }, (_, index) => 51 - index));
  expect(kept[0]?.page).toEqual(page("a", "State 51"));
  expect(await listPageVersions(scope, "b")).toHaveLength(1);
  expect(await listPageVersions(other, "a")).toHaveLength(1);
});

test("a new version stays, whatever the clock said when the others were kept", async () => {
  const scope = crypto.randomUUID();
  for (let at = 1; at <= 50; at++) await savePageVersion(scope, page("a", `State ${at}`), 1e12 + at);
  await savePageVersion(scope, page("a", "Now"), 1e11);
  const titles = (await listPageVersions(scope, "a")).map((version) => version.page.title);
  expect([titles.length, titles.includes("Now"), titles.includes("State 1")]).toEqual([50, true, false]);
});

test("versions share their pictures, which go with the last version that shows them", async () => {
  const scope = crypto.randomUUID();
  const picture = (name: string) => `data:image/png;base64,${btoa(name)}`;
  const withPicture = (name: string): Page => ({
    ...page("a", name),
    cover: picture(name),
    icon: picture("icon"),
  });
  const keptPictures = async () => {
    const database = await openHistoryDatabase();
    const request = database
      .transaction("snapshots")
      .objectStore("snapshots")
      .getAll(IDBKeyRange.lowerBound(scope));
    await new Promise((resolve) => {
      request.onsuccess = resolve;
    });
    database.close();
    return request.result.filter(({ id }) => id.startsWith(scope)).map(({ dataUrl }) => dataUrl);
  };

  await Promise.all([1, 2].map((at) => savePageVersion(scope, withPicture("sea"), at)));
  expect((await keptPictures()).sort()).toEqual([picture("icon"), picture("sea")].sort());
  for (let at = 3; at <= 51; at++) await savePageVersion(scope, withPicture("hill"), at);
  expect(await keptPictures()).toHaveLength(3);
  const versions = await listPageVersions(scope, "a");
  expect([versions[0]?.page, versions.at(-1)?.page]).toEqual([withPicture("hill"), withPicture("sea")]);
  await savePageVersion(scope, withPicture("hill"), 52);
  expect((await keptPictures()).sort()).toEqual([picture("icon"), picture("hill")].sort());
});

test("keeps thousands of rows in their places, and no version twice", async () => {
  const scope = crypto.randomUUID();
  const tasks = (count: number) =>
    database(
      `tasks_${count}`,
      [property("Name", "text")],
      Array.from({ length: count }, (_, at) => row(`row_${at}`, { name: `Task ${at}` })),
    );
  const large: Page = { ...page("a", "Tasks"), blocks: [tasks(1201), tasks(3), tasks(700)] };
  const renamed = { ...large, title: "Renamed" };
  await savePageVersion(scope, large, 1);
  await Promise.all([
    savePageVersion(scope, { ...large }, 2, true),
    savePageVersion(scope, renamed, 3, true),
  ]);
  const kept = await listPageVersions(scope, "a");
  expect(kept.map((version) => version.page)).toEqual([renamed, large]);
});
