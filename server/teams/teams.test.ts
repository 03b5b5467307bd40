import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import type { Id, TeamRecord } from "../../src/api/contract/records.ts";
import { day, minute } from "../frame/clock.ts";
import { startTestServer, type TestClient, type TestServer } from "../testing/serverFixture.ts";

let server: TestServer;
let teamId: Id;
let ids: Record<string, Id>;
beforeAll(async () => {
  server = await startTestServer();
});
beforeEach(() => startAnew());
afterAll(() => server.close());

async function startAnew(): Promise<void> {
  await server.reset();
  const owner = await server.signIn("owner@seed.test");
  teamId = owner.account.teams[0]?.id ?? "";
  const { team } = (await owner.get(`/api/teams/${teamId}`)).body as { team: TeamRecord };
  ids = Object.fromEntries(team.members?.map((member) => [member.role, member.id]) ?? []);
}

const roles = ["owner", "admin", "member", "viewer", "guest"] as const;
const as = (name: string) => server.signIn(`${name}@seed.test`);
const url = (path = "") => `/api/teams/${teamId}${path}`;

test.each<[name: string, ask: (person: TestClient) => ReturnType<TestClient["get"]>, allowed: string]>([
  ["sees the workspace", (person) => person.get(url()), "owner admin member viewer"],
  ["renames it", (person) => person.patch(url(), { name: "New name" }), "owner admin"],
  [
    "chooses required add-ons",
    (person) => person.patch(url(), { requiredAddons: ["drawing"] }),
    "owner admin",
  ],
  [
    "invites a viewer",
    (person) => person.post(url("/invites"), { email: "a@b.org", role: "viewer" }),
    "owner admin",
  ],
  [
    "invites an admin",
    (person) => person.post(url("/invites"), { email: "a@b.org", role: "admin" }),
    "owner",
  ],
  ["withdraws an invitation", (person) => person.delete(url("/invites/inv_any")), "owner admin"],
  [
    "makes a member a viewer",
    (person) => person.patch(url(`/members/${ids.member}`), { role: "viewer" }),
    "owner admin",
  ],
  [
    "makes a viewer an admin",
    (person) => person.patch(url(`/members/${ids.viewer}`), { role: "admin" }),
    "owner",
  ],
  ["unmakes an admin", (person) => person.patch(url(`/members/${ids.admin}`), { role: "member" }), "owner"],
  [
    "changes the owner's role",
    (person) => person.patch(url(`/members/${ids.owner}`), { role: "member" }),
    "",
  ],
  ["removes a viewer", (person) => person.delete(url(`/members/${ids.viewer}`)), "owner admin viewer"],
  ["removes a member", (person) => person.delete(url(`/members/${ids.member}`)), "owner admin member"],
  ["removes an admin", (person) => person.delete(url(`/members/${ids.admin}`)), "owner admin"],
  ["removes the owner", (person) => person.delete(url(`/members/${ids.owner}`)), ""],
  ["hands it over to a member", (person) => person.post(url("/transfer"), { userId: ids.member }), "owner"],
  ["hands it over to a viewer", (person) => person.post(url("/transfer"), { userId: ids.viewer }), ""],
  ["deletes it", (person) => person.delete(url(), { confirmName: "Seed team" }), "owner"],
])("who %s", async (_, ask, allowed) => {
  const statuses: Record<string, number> = {};
  for (const role of roles) {
    const person = await as(role);
    const { status, body } = await ask(person);
    statuses[role] = status;
    if (status >= 400) expect(body.error).toMatch(/^[A-Z].*\.$/);
    if (status === 200) await startAnew();
  }
  const expected = (role: string) => (allowed.split(" ").includes(role) ? 200 : role === "guest" ? 404 : 403);
  expect(statuses).toEqual(Object.fromEntries(roles.map((role) => [role, expected(role)])));
});

test("an invitation takes one person in, once, also when the first answer was lost", async () => {
  const owner = await as("owner");
  const sent = await owner.post(url("/invites"), { email: "Friend@example.org", role: "viewer" });
  expect(sent.body).toMatchObject({
    emailed: true,
    team: { invites: [{ email: "friend@example.org", role: "viewer" }] },
  });
  const resent = await owner.post(url("/invites"), { email: "friend@example.org", role: "member" });
  expect(resent.body.team.invites).toHaveLength(1);
  expect((await server.mailsTo("friend@example.org")).at(-1)?.links).toEqual([resent.body.link]);

  const [old, token] = [sent, resent].map(({ body }) => new URL(body.link).searchParams.get("invite"));
  expect((await server.nobody.get(`/api/invites/${old}`)).body.code).toBe("invite_gone");
  expect((await server.nobody.get(`/api/invites/${token}`)).body.invite).toEqual({
    teamName: "Seed team",
    invitedBy: "Owner",
    role: "member",
    email: "friend@example.org",
    hasAccount: false,
  });

  const guest = await as("guest");
  const accept = () => guest.post(`/api/invites/${token}/accept`);
  expect((await accept()).body.team).toMatchObject({ id: teamId, role: "member", invites: [] });
  expect((await accept()).status).toBe(200);
  expect((await (await as("new")).post(`/api/invites/${token}/accept`)).body.code).toBe("invite_gone");
  expect((await owner.get(url())).body.team.members.map((member: { name: string }) => member.name)).toEqual([
    "Owner",
    "Admin",
    "Member",
    "Viewer",
    "Guest",
  ]);

  // Somebody who was removed does not come back by the old link.
  await owner.delete(url(`/members/${guest.account.user.id}`));
  expect((await accept()).body.code).toBe("invite_gone");
  expect((await owner.post(url("/invites"), { email: "member@seed.test", role: "viewer" })).body.code).toBe(
    "already_member",
  );
});

test("nobody appears to others under an address that is not confirmed to be theirs", async () => {
  const [owner, member] = [await as("owner"), await as("member")];
  // Earlier versions gave accounts their new address before it was confirmed.
  server.context.db
    .prepare("UPDATE users SET email = 'boss@example.org', email_verified = 0 WHERE id = ?")
    .run(ids.member);
  await member.post("/api/auth/verify/resend");
  const shown = async (person: TestClient) =>
    (await person.get(url())).body.team.members.find(({ id }: { id: Id }) => id === ids.member).email;
  expect([await shown(owner), await shown(member)]).toEqual(["", "boss@example.org"]);
  const link = new URL((await server.mailsTo("boss@example.org"))[0]?.links[0] ?? "");
  await member.post("/api/auth/verify", { token: link.searchParams.get("verify") });
  expect(await shown(owner)).toBe("boss@example.org");
});

test("a workspace that was handed over has one owner, also when the request comes twice", async () => {
  const owner = await as("owner");
  for (const _ of ["first", "again"]) {
    const { body } = await owner.post(url("/transfer"), { userId: ids.member });
    expect(body.team.role).toBe("admin");
    const owners = body.team.members.filter((member: { role: string }) => member.role === "owner");
    expect(owners).toEqual([expect.objectContaining({ id: ids.member })]);
  }
});

const removeAdmin = (person: TestClient) => person.delete(url(`/members/${ids.admin}`));

test.each<[how: string, lose: (owner: TestClient, admin: TestClient) => Promise<unknown>, left: string[]]>([
  ["is removed", (owner) => removeAdmin(owner), ["by-owner"]],
  ["leaves", (_, admin) => removeAdmin(admin), ["by-owner"]],
  [
    "becomes a member",
    (owner) => owner.patch(url(`/members/${ids.admin}`), { role: "member" }),
    ["by-owner", "to-admin"],
  ],
  [
    "becomes the owner",
    (owner) => owner.post(url("/transfer"), { userId: ids.admin }),
    ["by-admin", "to-admin"],
  ],
])("when an admin %s, invitations go that would give back what somebody lost", async (_, lose, left) => {
  const [owner, admin] = [await as("owner"), await as("admin")];
  const invite = (person: TestClient, name: string, role: string) =>
    person.post(url("/invites"), { email: `${name}@b.org`, role });
  const { link } = (await invite(admin, "by-admin", "viewer")).body;
  await invite(owner, "by-owner", "admin");
  await invite(owner, "to-admin", "member");
  server.context.db.prepare("UPDATE users SET email = 'to-admin@b.org' WHERE id = ?").run(ids.admin);

  await lose(owner, admin);
  const { team } = (await owner.get(url())).body;
  const names = team.invites.map((invitation: { email: string }) => invitation.email.split("@")[0]);
  expect(names).toEqual(left);
  const accept = `/api/invites/${new URL(link).searchParams.get("invite")}/accept`;
  expect((await (await as("guest")).post(accept)).status).toBe(left.includes("by-admin") ? 200 : 404);
});

test("invitations end after a week, and need a confirmed address", async () => {
  const owner = await as("owner");
  const { link } = (await owner.post(url("/invites"), { email: "a@b.org", role: "member" })).body;
  await server.advance(7 * day);
  const token = new URL(link).searchParams.get("invite");
  expect((await (await as("guest")).post(`/api/invites/${token}/accept`)).body.code).toBe("invite_gone");
  expect((await owner.get(url())).body.team.invites).toEqual([]);

  const newcomer = await as("new");
  const { team } = (await newcomer.post("/api/teams", { name: "Mine", kind: "team" })).body;
  const refused = await newcomer.post(`/api/teams/${team.id}/invites`, { email: "a@b.org", role: "member" });
  expect(refused.body.code).toBe("email_unconfirmed");
});

test("a personal workspace is sealed, exists once and belongs to one person", async () => {
  const guest = await as("guest");
  const create = async (name: string, kind = "personal") =>
    (await guest.post("/api/teams", { name, kind })).body.team;
  const personal = await create("Notes");
  expect(personal).toMatchObject({
    kind: "personal",
    encrypted: true,
    role: "owner",
    canWrite: true,
    requiredAddons: [],
  });
  expect((await create("Notes again")).id).toBe(personal.id);
  const invite = await guest.post(`/api/teams/${personal.id}/invites`, { email: "a@b.org", role: "viewer" });
  expect([invite.status, invite.body.code]).toEqual([409, "only_yours"]);

  // The same team twice within a minute is a lost answer; later it is a second team.
  const team = await create("Club", "team");
  expect((await create("Club", "team")).id).toBe(team.id);
  await server.advance(minute);
  expect((await create("Club", "team")).id).not.toBe(team.id);
});

test("encrypting an old personal copy sends every document out once more", async () => {
  const seedTeam = { owner: "guest@seed.test", kind: "personal" };
  const { team } = (await server.nobody.post("/api/test/team", seedTeam)).body;
  const guest = await as("guest");
  const page = { id: "p", parentId: null, title: "Old", icon: "", blocks: [], createdAt: 1, updatedAt: 1 };
  const changes = [{ kind: "page", id: "p", baseVersion: 0, page }];
  const pushed = (await guest.post(`/api/teams/${team.id}/sync`, { connectionId: null, changes })).body;
  for (const _ of [1, 2]) {
    expect((await guest.post(`/api/teams/${team.id}/encrypt`)).body.team.encrypted).toBe(true);
  }
  const pulled = (await guest.get(`/api/teams/${team.id}/sync?since=${pushed.seq}`)).body;
  expect(pulled).toMatchObject({ cursor: 2, docs: [{ id: "p", version: 1, seq: 2 }] });
  expect((await (await as("owner")).post(url("/encrypt"))).status).toBe(403);
});

test("a deleted workspace is gone for everybody, and for good after a week", async () => {
  const owner = await as("owner");
  expect((await owner.delete(url(), { confirmName: "seed team" })).body.code).toBe("wrong_name");
  await owner.delete(url(), { confirmName: "Seed team" });
  expect((await (await as("member")).get(url())).body.code).toBe("no_team");
  expect((await as("member")).account.teams).toEqual([]);
  const count = () => server.context.db.prepare("SELECT count(*) FROM docs").pluck().get();
  expect(count()).toBe(4);
  await server.advance(7 * day);
  expect(count()).toBe(0);
});

test("removed people and deleted workspaces lose their streams", async () => {
  const member = await as("member");
  const answer = await fetch(server.url + url("/stream"), {
    headers: { Authorization: `Bearer ${member.token}` },
  });
  await (await as("admin")).delete(url(`/members/${ids.member}`));
  expect(await answer.text()).toMatch(/event: removed\ndata: {}\n\n$/);
});
