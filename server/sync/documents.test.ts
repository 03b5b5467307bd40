import fc from "fast-check";
import { beforeEach, describe, expect, test } from "vitest";
import { openDatabase } from "../frame/database.ts";
import { atOnce } from "../frame/turns.ts";
import { pullDocuments } from "./documents.ts";
import { isCopyHidden, readPageHead, readPageText } from "./pageHeads.ts";
import { insertTestTeam, testPage, testPull, testPush, testTeamId } from "./teamFixture.ts";

let db = openDatabase();
beforeEach(() => {
  db = openDatabase();
  insertTestTeam(db);
});

const push = (...changes: unknown[]) => testPush(db, changes);
const pull = (since = 0) => testPull(db, since);
const write = (id: string, baseVersion: number, text = "") => ({
  kind: "page",
  id,
  baseVersion,
  page: testPage(id, text),
});
const remove = (id: string, baseVersion: number) => ({ kind: "page", id, baseVersion, page: null });

test("a change based on an old version gets the stored document and leaves the others alone", () => {
  expect(push(write("a", 0, "one"), write("b", 0))).toEqual({
    results: [
      { status: "ok", version: 1 },
      { status: "ok", version: 1 },
    ],
    previousSeq: 0,
    seq: 2,
  });
  const second = push(write("a", 0, "two"), write("b", 1));
  expect(second).toEqual({
    results: [
      {
        status: "conflict",
        kind: "page",
        id: "a",
        version: 1,
        seq: 1,
        deleted: false,
        data: testPage("a", "one"),
      },
      { status: "ok", version: 2 },
    ],
    previousSeq: 2,
    seq: 3,
  });
});

test("a page is as long as its letters, whatever bytes they take", () => {
  const long = write("a", 0, "ب".repeat(11 * 1024 * 1024));
  expect(push(long).results).toEqual([{ status: "ok", version: 1 }]);
});

test("deleted pages stay as tombstones, and a page over one brings it back", () => {
  push(write("a", 0));
  expect(push(remove("a", 1), remove("a", 0), remove("never", 7)).results).toEqual([
    { status: "ok", version: 2 },
    { status: "ok", version: 2 },
    { status: "ok", version: 0 },
  ]);
  expect(pull().docs).toEqual([{ kind: "page", id: "a", version: 2, seq: 2, deleted: true, data: null }]);
  expect(push(write("a", 1)).results).toMatchObject([{ status: "conflict", deleted: true, data: null }]);
  expect(push(write("a", 9)).results).toEqual([{ status: "ok", version: 10 }]);
});

test("a page in the trash keeps its text, also when it goes there by a patch, until it is emptied", () => {
  push(write("a", 0, "words"));
  const trashed = { at: 5, rootIndex: 1 };
  const patch = { fields: { trashed: { to: trashed } } };
  expect(push({ kind: "page", id: "a", baseVersion: 1, patch, deleted: true }).results).toMatchObject([
    { version: 2 },
  ]);
  const page = { ...testPage("a", "words"), trashed };
  expect(pull().docs).toMatchObject([{ deleted: true, data: page }]);
  expect([readPageText(db, testTeamId, "a"), testPull(db, 1, true).docs[0]?.deleted]).toEqual([null, true]);
  const back = { kind: "page", id: "a", baseVersion: 2, patch: { fields: { trashed: null } } };
  push(back);
  expect(pull().docs).toMatchObject([{ deleted: false, data: testPage("a", "words") }]);
  push({ kind: "page", id: "a", baseVersion: 3, page, deleted: true }, remove("a", 4));
  expect(pull().docs).toMatchObject([{ version: 5, deleted: true, data: null }]);
});

test("a document names the latest push of each sender that is part of it", () => {
  const send = (sender: string, number: number, ...changes: unknown[]) =>
    testPush(db, changes, [sender, number]);
  send("ann", 1, write("a", 0), write("b", 0));
  send("bob", 1, write("a", 1));
  send("ann", 2, write("a", 2));
  push(write("a", 3));
  const pushes = [
    ["bob", 1, 2],
    ["ann", 2, 3],
  ];
  expect(pull().docs.map((doc) => doc.pushes)).toEqual([[["ann", 1, 1]], pushes]);
  // A refused push is no part of what comes back instead.
  expect(send("ann", 3, write("a", 3)).results).toMatchObject([{ status: "conflict", pushes }]);
});

test("every field comes back as it came", () => {
  const page = { ...testPage("a"), later: { "10": 1, "2": [null, "\u0000\ud800"] }, __proto__x: " x " };
  push({ kind: "page", id: "a", baseVersion: 0, page });
  expect(pull().docs[0]?.data).toEqual(page);
});

describe("what changed in a page", () => {
  const retitle = (baseVersion: number, title: string) => ({
    kind: "page",
    id: "a",
    baseVersion,
    patch: { fields: { title: { to: title } } },
  });
  const news = (since: number) => testPull(db, since, true).docs[0];

  test("is joined with it, and goes to devices that know the page as it was", () => {
    push(write("a", 0, "x".repeat(1000)));
    expect(push(retitle(1, "One"), retitle(1, "Late")).results).toMatchObject([
      { status: "ok", version: 2 },
      { status: "conflict", version: 2, data: null, patches: [[2, retitle(1, "One").patch]] },
    ]);
    push(retitle(2, "Two"));
    const whole = { ...testPage("a", "x".repeat(1000)), title: "Two" };
    // Older code does not ask for patches.
    expect([pull(1).docs[0]?.data, news(0)?.data]).toEqual([whole, whole]);
    expect(news(1)).toMatchObject({
      version: 3,
      data: null,
      patches: [
        [2, {}],
        [3, {}],
      ],
    });
    expect(news(2)?.patches).toEqual([[3, retitle(2, "Two").patch]]);
  });

  test("is not asked for longer than it is worth, nor across what was stored whole", () => {
    push(write("a", 0, "x".repeat(1000)));
    push(retitle(1, "One"));
    push(write("a", 2, "other"));
    push(retitle(3, "y".repeat(500)));
    expect([news(1)?.data, news(3)?.patches?.length]).toMatchObject([{ blocks: [{ content: "other" }] }, 1]);
    push(retitle(4, "Short"));
    expect([news(3)?.data, news(4)?.patches?.length]).toMatchObject([{ title: "Short" }, 1]);
    db.prepare("UPDATE docs SET seq = seq + 10").run();
    expect(news(4)?.data).toMatchObject({ title: "Short" });
  });

  test.each<[string, number, unknown]>([
    ["another version", 9, { fields: { title: { to: "x" } } }],
    ["other content", 1, { fields: { blocks: { of: 7, items: [] } } }],
    ["nothing", 1, { fields: 5 }],
  ])("must be sent whole when it was made for %s", (_, baseVersion, patch) => {
    push(write("a", 0));
    const change = { kind: "page", id: "a", baseVersion, patch };
    expect(push(change).results).toEqual([{ status: "refused", reason: "patch" }]);
  });

  test.each([
    ["the id", { id: { to: "b" } }],
    ["the form", { blocks: { to: "none" } }],
    ["the seal", { enc: { to: "x" } }],
  ])("is refused when it breaks %s of the page", (_, fields) => {
    push(write("a", 0));
    const change = { kind: "page", id: "a", baseVersion: 1, patch: { fields } };
    expect(push(change).results).toEqual([{ status: "refused", reason: "invalid" }]);
    expect(pull().docs[0]?.data).toEqual(testPage("a"));
  });
});

let nested: unknown = [];
for (let depth = 0; depth < 2000; depth++) nested = [nested];

test.each([
  ["a crafted id", { kind: "page", id: "../a", baseVersion: 0, page: testPage("../a") }, "invalid"],
  ["an id of another kind", { kind: "page", id: 5, baseVersion: 0, page: testPage("a") }, "invalid"],
  ["another page's id", { kind: "page", id: "b", baseVersion: 0, page: testPage("a") }, "invalid"],
  ["no page", { kind: "page", id: "a", baseVersion: 0 }, "invalid"],
  ["no page's shape", { kind: "page", id: "a", baseVersion: 0, page: { id: "a", title: "" } }, "invalid"],
  ["no meta's shape", { kind: "meta", baseVersion: 0, meta: { rootPageIds: [1], trash: [] } }, "invalid"],
  [
    "a sealed page",
    { kind: "page", id: "a", baseVersion: 0, page: { ...testPage("a"), enc: "x" } },
    "invalid",
  ],
  [
    "endless nesting",
    { kind: "page", id: "a", baseVersion: 0, page: { ...testPage("a"), nested } },
    "invalid",
  ],
  ["too much", write("a", 0, "x".repeat(12 * 1024 * 1024)), "too_large"],
  ["too many pictures in a text", write("a", 0, "👋".repeat(6 * 1024 * 1024)), "too_large"],
])("refuses %s and takes the rest", (_, change, reason) => {
  const { results } = push(change, write("good", 0));
  expect(results).toEqual([
    { status: "refused", reason },
    { status: "ok", version: 1 },
  ]);
  expect(pull().docs.map(({ id }) => id)).toEqual(["good"]);
});

test.each([[null], [{}], [{ ...write("a", 0), baseVersion: "1" }], [{ ...write("a", 0), kind: "file" }]])(
  "cannot read %j, and takes nothing of the request",
  (change) => {
    expect(() => push(write("good", 0), change)).toThrow("bad_request");
    expect(pull().docs).toEqual([]);
  },
);

describe("in an encrypted workspace", () => {
  beforeEach(() => {
    db.prepare("UPDATE teams SET encrypted = 1").run();
  });

  test("one readable document refuses the whole push", () => {
    const sealed = { kind: "page", id: "a", baseVersion: 0, page: { id: "a", enc: "sealed" } };
    expect(() => push(sealed, write("b", 0))).toThrow("encrypted");
    expect(pull().docs).toEqual([]);
  });

  test("patches are sealed, too, and follow the seal of the whole while they are few", () => {
    const enc = "s".repeat(100);
    const change = (baseVersion: number, patch: unknown) => ({ kind: "page", id: "a", baseVersion, patch });
    push({ kind: "page", id: "a", baseVersion: 0, page: { id: "a", enc } });
    expect(push(change(1, "p".repeat(30)), change(2, "q")).results).toMatchObject([{ version: 2 }, {}]);
    expect(push(change(2, "q".repeat(9))).results).toMatchObject([{ version: 3 }]);
    expect(pull().docs[0]?.data).toMatchObject({ enc: `${enc}.${"p".repeat(30)}.${"q".repeat(9)}` });
    expect(testPull(db, 2, true).docs[0]?.patches).toEqual([[3, "q".repeat(9)]]);
    for (const patch of ["r".repeat(60), 'r","title":"x'])
      expect(push(change(3, patch)).results).toEqual([{ status: "refused", reason: "patch" }]);
    expect(() => push(change(3, { fields: { title: { to: "secret" } } }))).toThrow("encrypted");
  });

  test("nothing readable is kept beside a seal", () => {
    push(
      { kind: "page", id: "a", baseVersion: 0, page: { ...testPage("a", "secret"), enc: "sealed" } },
      { kind: "meta", baseVersion: 0, meta: { rootPageIds: ["secret"], trash: [], enc: "sealed" } },
    );
    expect(pull().docs.map(({ data }) => data)).toEqual([
      { id: "a", parentId: null, title: "", blocks: [], enc: "sealed" },
      { rootPageIds: [], trash: [], enc: "sealed" },
    ]);
  });
});

test("a long pull comes in parts that leave nothing out", () => {
  push(...Array.from({ length: 450 }, (_, index) => write(`small${index}`, 0)));
  push(...[1, 2, 3].map((index) => write(`large${index}`, 0, "x".repeat(1_500_000))));
  const seen: string[] = [];
  const sizes: number[] = [];
  let cursor = 0;
  for (let more = true; more; ) {
    const answer = pull(cursor);
    seen.push(...answer.docs.map(({ id }) => id));
    sizes.push(answer.docs.length);
    ({ cursor, more } = answer);
  }
  expect(new Set(seen).size).toBe(453);
  expect(sizes).toEqual([200, 200, 51, 1, 1]);
  expect(cursor).toBe(453);
});

test("a pull stops reading when there is no room for more", () => {
  push(write("a", 0, "x".repeat(1000)), write("b", 0), write("c", 0));
  const read: number[] = [];
  const hold = (bytes: number) => {
    read.push(bytes);
    if (read.length === 2) throw new Error("full");
  };
  expect(() => atOnce(pullDocuments(db, testTeamId, 0, { hold }))).toThrow("full");
  expect(read[0]).toBeGreaterThan(1000);
});

test("devices that push at random and pull now and then all end with what the server holds", () => {
  const step = fc.record({
    device: fc.nat(2),
    page: fc.constantFrom("a", "b", "c"),
    action: fc.constantFrom("write", "delete", "pull"),
  });
  fc.assert(
    fc.property(fc.array(step, { maxLength: 60 }), (steps) => {
      db = openDatabase();
      insertTestTeam(db);
      const devices = [0, 1, 2].map(() => ({ cursor: 0, pages: new Map<string, [number, string | null]>() }));
      const fetchAll = (device: (typeof devices)[number]) => {
        const answer = pull(device.cursor);
        device.cursor = answer.cursor;
        for (const { id, version, data } of answer.docs) {
          device.pages.set(id, [version, data && JSON.stringify(data)]);
        }
      };
      let lastSeq = 0;
      for (const [number, { device: index, page: id, action }] of steps.entries()) {
        const device = devices[index];
        if (!device) continue;
        if (action === "pull") {
          fetchAll(device);
          continue;
        }
        const base = device.pages.get(id)?.[0] ?? 0;
        const change = action === "write" ? write(id, base, String(number)) : remove(id, base);
        const { results, previousSeq, seq } = push(change);
        expect(previousSeq).toBe(lastSeq);
        lastSeq = seq;
        const [result] = results;
        if (result?.status === "ok" && result.version > 0) {
          expect(result.version).toBeGreaterThanOrEqual(base);
          device.pages.set(id, [result.version, change.page && JSON.stringify(change.page)]);
        }
        if (previousSeq === device.cursor) device.cursor = seq;
      }
      for (const device of devices) fetchAll(device);
      expect(devices[1]?.pages).toEqual(devices[0]?.pages);
      expect(devices[2]?.pages).toEqual(devices[0]?.pages);
    }),
  );
});

test("a page that many ask for at once is read once", async () => {
  push(write("a", 0, "x".repeat(1000)));
  const heads = await Promise.all([1, 2, 3].map(() => readPageHead(db, testTeamId, "a")));
  expect(heads[0]).toMatchObject({ title: "a", version: 1 });
  expect(new Set(heads).size).toBe(1);
});

test("a copy of a page is hidden as soon as it cannot be told whether a page above is locked", async () => {
  const pages = Array.from({ length: 1001 }, (_, depth) => ({
    ...testPage(`deep_${depth}`),
    parentId: depth > 0 ? `deep_${depth - 1}` : null,
  }));
  push(...pages.map((page) => ({ kind: "page", id: page.id, baseVersion: 0, page })));
  const isHidden = (depth: number) => isCopyHidden(db, testTeamId, `deep_${depth}`);
  expect([await isHidden(0), await isHidden(999), await isHidden(1000)]).toEqual([false, false, true]);
});
