/*
 * Runs whole test servers to follow mails from the queue to a mail server or the folder, through
 * failures and a clock set back. `startMailServer` speaks just enough SMTP over a local socket to
 * be sent a mail, and records what it hears. Mails are queued first and then delivered by an
 * explicit round or by the server's own jobs.
 */
import { once } from "node:events";
import { type AddressInfo, createServer } from "node:net";
import { expect, test, vi } from "vitest";
import { startTestServer } from "../testing/serverFixture.ts";
import { day, minute } from "./clock.ts";

/** A mail server that takes everything; answers what it was told. */
async function startMailServer() {
  const received: string[] = [];
  const server = createServer((socket) => {
    let isMessage = false;
    socket.write("220 ready\r\n");
    socket.setEncoding("utf8").on("data", (text: string) => {
      received.push(text);
      // The text of a mail may arrive in several pieces. It gets its one answer only after the
      // line with a single dot, because an earlier one would be taken for the answer to the whole.
      if (isMessage && !text.endsWith("\r\n.\r\n")) return;
      // After the dot line this turns false again, since that piece doesn't begin with DATA, and
      // the mail is answered with 250.
      isMessage = text.startsWith("DATA");
      socket.write(isMessage ? "354 go on\r\n" : "250 fine\r\n");
    });
  });
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  return { url: `smtp://127.0.0.1:${port}`, received, close: () => server.close() };
}

const waitingMails = "SELECT count(*) FROM mails";

test("mails go out through a mail server, and wait sealed until then", async () => {
  const mailServer = await startMailServer();
  const server = await startTestServer({ mail: mailServer.url, mailFrom: "Ruvel <ruvel@notes.test>" });
  const { db, mails } = server.context;
  mails.queue({ to: "you@notes.test", subject: "Bonjour", text: "The secret link\n" });
  // Neither the text nor the address may be readable in the stored row.
  expect(JSON.stringify(db.prepare("SELECT * FROM mails").all())).not.toMatch(/secret|notes\.test/);
  await mails.deliverWaiting();
  const told = mailServer.received.join("");
  for (const part of [
    "FROM:<ruvel@notes.test>",
    "TO:<you@notes.test>",
    "Subject: Bonjour",
    "The secret link",
  ]) {
    expect(told).toContain(part);
  }
  expect(db.prepare(waitingMails).pluck().get()).toBe(0);
  await server.close();
  mailServer.close();
});

test("a mail is tried three times, and an invitation tells that none went out", async () => {
  // Nothing is expected to listen on port 1, so each try fails at once instead of running into the
  // time limit.
  const server = await startTestServer({ mail: "smtp://127.0.0.1:1" });
  const { db, mails } = server.context;
  const waiting = () => db.prepare(waitingMails).pluck().get();
  mails.queue({ to: "you@notes.test", subject: "Hello", text: "Hello" });
  await mails.deliverWaiting();
  expect(waiting()).toBe(1);
  // The first try failed above and set a pause of one minute. The second, after that minute, sets
  // ten and leaves the mail stored; the third finds no further pause, so the row is deleted.
  for (const [pause, left] of [
    [minute, 1],
    [10 * minute, 0],
  ] as const) {
    await server.advance(pause);
    await mails.deliverWaiting();
    expect(waiting()).toBe(left);
  }
  const owner = await server.signIn("owner@seed.test");
  const teamId = owner.account.teams[0]?.id;
  const answer = await owner.post(`/api/teams/${teamId}/invites`, {
    email: "you@notes.test",
    role: "member",
  });
  expect(answer.body).toMatchObject({ emailed: false, link: expect.stringContaining("/?invite=") });
  await server.close();
});

test("a clock that was set back keeps no mail waiting, and nobody shut out", async () => {
  const server = await startTestServer();
  const { clock, mails, throttles } = server.context;
  for (let time = 0; time < 60; time++) throttles.take("workspacesByPerson", "usr_a");
  // Gives the jobs that run a next time counted from today. Once the clock is a day back, those
  // times lie further off than one interval, which `runDue` must take as due; otherwise the mail
  // would wait for a day.
  await server.context.jobs.runDue();
  mails.queue({ to: "you@notes.test", subject: "Hello", text: "Hello" });
  clock.set(clock.now() - day);
  await vi.waitFor(() => expect(mails.sentToFolder()).toMatchObject([{ to: "you@notes.test" }]), 30_000);
  // Passes when this doesn't throw, although sixty were taken before the clock went back.
  throttles.take("workspacesByPerson", "usr_a");
  await server.close();
});
