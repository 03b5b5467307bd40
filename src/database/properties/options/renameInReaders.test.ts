/*
 * Checks that the new name of an option reaches a module tile that reads its database, both in the
 * tile's filter and in the values it counts as done. Two tiles with the same settings but
 * different databases go through updateDatabases, so that one has to change and the other has to
 * stay.
 */
import { expect, test } from "vitest";
import { findRefusal } from "../../../model/changeGate.ts";
import { updateDatabases } from "../../../model/operations/databases.ts";
import type { AddonBlock } from "../../../model/records.ts";
import { deepFreeze, page, workspace } from "../../../model/workspaceFixture.ts";
import type { ModuleConfig } from "../../engine/modules/moduleConfig.ts";
import { renameInReader } from "./renameInReaders.ts";

const tile = (id: string, databaseId: string): AddonBlock => {
  const data: ModuleConfig = {
    module: "progress",
    source: { kind: "database", databaseId },
    roles: { done: "stage" },
    narrow: { filters: [{ id: "f", columnId: "stage", operator: "is_not", value: "Shipped" }] },
    options: { doneValues: ["Paid", "Shipped"], style: "tree" },
  };
  return { id, type: "addon", addon: "modules", kind: "module", schemaVersion: 1, data, text: "" };
};

test("a tile counts an option under its new name, also on a locked page", () => {
  const notes = deepFreeze(
    workspace([page("board", [tile("own", "orders"), tile("other", "trips")], { locked: true })]),
  );
  const rename = { databaseId: "orders", propertyId: "stage", from: "Shipped", to: "Sent" };
  const [renamed] = updateDatabases(notes, ({ updateReaders }) =>
    updateReaders?.((block) => renameInReader(block, rename)),
  );
  const [own, other] = renamed.pages.board?.blocks ?? [];
  expect(own).toMatchObject({
    data: {
      narrow: { filters: [{ value: "Sent" }] },
      options: { doneValues: ["Paid", "Sent"], style: "tree" },
    },
  });
  // Identity is compared here, not content: a tile that reads another database must come back as
  // the same object, not as an equal copy.
  expect(other).toBe(notes.pages.board?.blocks[1]);
  // The page is locked, yet the rename must pass as the edit of a person.
  expect(findRefusal(notes, renamed, { by: "person" })).toBeNull();
});
