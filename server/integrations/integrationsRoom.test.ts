/*
 * Tests over HTTP who may make, change, renew and delete integrations, and what the list shows to
 * whom. One server with one set of pages serves all tests here, and integrations made by one test
 * stay for the next. So a test finds its own by id, not by position or count.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { startTeamServer, type TeamServer, type TestPerson, testRoles } from "../sync/teamFixture.ts";
import { addIntegration, page, storePages } from "./integrationFixture.ts";

let server: TeamServer;
beforeAll(async () => {
  server = await startTeamServer();
  // The last three must be missing from the list of connectable pages: one is locked, one lies
  // below the locked one, and one is a template.
  storePages(server, [
    page("b", { createdAt: 2 }),
    page("a", { createdAt: 1 }),
    page("under_b", { parentId: "b" }),
    page("secret", { passwordLocked: true }),
    page("under_secret", { parentId: "secret" }),
    page("model", { template: true }),
  ]);
});
afterAll(() => server.stop());

const body = { name: "n8n", canWrite: true, pageIds: ["a"] };

/** What each of the people is answered, by the status. */
async function answersTo(method: string, path: () => Promise<string>, sent?: object) {
  // The path is asked for anew for each person, because an answer can change what the next one
  // meets. Deleting what is gone gives 200, so with a shared integration the member's 403 would be
  // lost once the owner had deleted it.
  const answers: Partial<Record<TestPerson, number>> = {};
  for (const person of testRoles)
    answers[person] = (await server.ask(person, method, await path(), sent)).status;
  return answers;
}

test("everybody who writes makes integrations, and manages them as the rights say", async () => {
  // A viewer is in the workspace but lacks the right; a stranger is answered as if there were no
  // such workspace.
  const nobodyElse = { viewer: 403, stranger: 404 };
  const all = { owner: 200, admin: 200, member: 200 };
  const make = answersTo("POST", async () => "integrations", body);
  expect(await make).toEqual({ ...all, ...nobodyElse });

  // Gives a function that makes a fresh integration at each call. Its maker holds the key, which
  // decides whether a member may manage it.
  const madeBy = (by: TestPerson) => async () => {
    const { id } = await addIntegration(server, { by, pageIds: ["a"] });
    return `integrations/${id}`;
  };
  expect(await answersTo("PATCH", madeBy("member"), { name: "x" })).toEqual({ ...all, ...nobodyElse });
  expect(await answersTo("DELETE", madeBy("owner"))).toEqual({ ...all, member: 403, ...nobodyElse });
  // A new key makes the one who asks its holder, so here too each person needs an integration of
  // their own.
  const newKey = async () => `${await madeBy("admin")()}/key`;
  expect(await answersTo("POST", newKey)).toEqual({ ...all, member: 403, ...nobodyElse });
});

test("the list offers what can be connected, in the order of the tree, and tells secrets to managers alone", async () => {
  const { id } = await addIntegration(server, { by: "owner", pageIds: ["a"] });
  // The path and the query are there so that the viewer's answer below can show that both are cut
  // off.
  await server.ask("owner", "PATCH", `integrations/${id}`, { webhookUrl: "http://127.0.0.1:9/hook?key=1" });
  const seenBy = async (person: TestPerson) => {
    const { body: list } = await server.ask(person, "GET", "integrations");
    return { ...list, own: list.integrations.find((one: { id: string }) => one.id === id) };
  };
  const owner = await seenBy("owner");
  expect(owner.pages.map((one: { id: string }) => one.id)).toEqual(["b", "under_b", "a"]);
  expect(owner.own).toMatchObject({ canManage: true, webhookUrl: "http://127.0.0.1:9/hook?key=1" });
  expect(owner.own.webhookSecret).toHaveLength(43);
  // Looks through all columns of all rows, so the plain secret may not turn up anywhere in the
  // table.
  const kept = JSON.stringify(server.context.db.prepare("SELECT * FROM integrations").all());
  expect(kept).not.toContain(owner.own.webhookSecret);

  const viewer = await seenBy("viewer");
  expect(viewer.canCreate).toBe(false);
  expect(viewer.own).toMatchObject({ canManage: false, webhookUrl: "http://127.0.0.1:9" });
  expect(viewer.own).not.toHaveProperty("webhookSecret");
  // Removing the address takes the secret with it, so that even a manager gets none afterwards.
  await server.ask("owner", "PATCH", `integrations/${id}`, { webhookUrl: null });
  expect((await seenBy("owner")).own).not.toHaveProperty("webhookSecret");
});
