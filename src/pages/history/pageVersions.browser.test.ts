import { expect, test } from "vitest";
import type { Page } from "../../model/records.ts";
import { listPageVersions, savePageVersion } from "./pageVersions.ts";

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
