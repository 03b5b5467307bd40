/*
 * Follows one integration from the settings, where it is created, to its use over HTTP and its
 * webhook. The order carries the test: the program writes first and must cause no delivery, then a
 * person writes and must cause exactly one. At the end the signature of that delivery is computed
 * again with the secret from the settings.
 */
import { createHmac } from "node:crypto";
import { afterEach, expect, inject, test } from "vitest";
import { startReceiver } from "../server/integrations/integrationFixture.ts";
import { closeDevices, eventually, makeTeam, openTeam } from "./people.ts";

afterEach(closeDevices);

test("a program gets a key for one page, writes there while it is open, and hears of what people write, once", async () => {
  // Has to run before the form is filled in, because its address goes into the webhook field; the
  // `finally` closes it even when a check fails.
  const receiver = await startReceiver();
  try {
    await makeTeam("Workshop");
    const owner = await openTeam("Owner", "Workshop");
    await owner.newPage("Payroll", "Nobody's business");
    await owner.newPage("Orders", "A chair");
    await eventually(() => owner.blocks()).toEqual(["paragraph: A chair"]);

    await owner.clicks("Settings");
    await owner.clicks("Integrations");
    await owner.clicks("New integration");
    await owner.fills("Name", "Shop");
    await owner.tab.getByRole("checkbox", { name: "Can add and change pages and rows" }).check();
    await owner.tab.getByRole("checkbox", { name: "Orders" }).check();
    await owner.fills("Webhook address (optional)", receiver.url);
    await owner.clicks("Create and show key");
    const key = await owner.tab.getByRole("textbox", { name: "Key", exact: true }).inputValue();
    await owner.clicks("Edit");
    const secret = await owner.tab.getByRole("textbox", { name: "Signing secret" }).inputValue();
    await owner.press("Escape");

    // Without a body the spread adds nothing and `fetch` sends a GET; with one, the request
    // becomes a POST of JSON.
    const ask = async (path: string, body?: object) => {
      const answer = await fetch(`${inject("serverUrl")}/api/v1${path}`, {
        headers: { Authorization: `Bearer ${key}`, "Content-Type": "application/json" },
        ...(body && { method: "POST", body: JSON.stringify(body) }),
      });
      return answer.json();
    };
    const { results } = await ask("/search?query=");
    // The empty query names no page, so only the key's permission can keep "Payroll" out of the
    // results.
    expect(results).toMatchObject([{ title: "Orders" }]);
    await ask(`/pages/${results[0].id}/append`, { markdown: "- [ ] A table" });
    await eventually(() => owner.blocks()).toEqual(["paragraph: A chair", "todo: A table"]);
    expect(receiver.deliveries).toEqual([]);

    await owner.writeAfter("A chair");
    await owner.write(" of oak");
    await eventually(() => receiver.deliveries.map(({ event }) => event.type)).toEqual(["page.updated"]);
    const [{ headers, body, event }] = receiver.deliveries as [(typeof receiver.deliveries)[0]];
    expect(event.page?.title).toBe("Orders");
    const [, time] = /^t=(\d+),/.exec(headers["ruvel-signature"] ?? "") ?? [];
    // What is signed is the time from the header, a dot and the body as it was received.
    // Serialising the parsed event again could give other bytes and so another signature.
    const expected = createHmac("sha256", secret).update(`${time}.${body}`).digest("hex");
    expect(headers["ruvel-signature"]).toBe(`t=${time},v1=${expected}`);
  } finally {
    receiver.close();
  }
});
