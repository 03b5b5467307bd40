/*
 * Gives a program access to one page of a shared workspace, then sends a test event to a receiver
 * started here. The second walk edits the integration that the first one creates, so it can't run
 * alone. What the program may do and which pages it reaches are both chosen before its key is
 * made.
 */
import type { Reader, Walk } from "../../scripts/guide/Reader.ts";
import { startReceiver } from "../../server/integrations/integrationFixture.ts";

const shop = (reader: Reader) => reader.own("Web shop", "متجر الويب");

export const walk: Walk = {
  "Connect a program": async (reader) => {
    await reader.shareWorkspace("Workshop", "الورشة");
    const orders = reader.own("Orders", "الطلبات");
    // Two pages are made and one is ticked later, so the picture shows a choice. Each title must
    // appear in the sidebar before the next page is begun.
    for (const title of [reader.own("Wages", "الأجور"), orders]) {
      await reader.presses("Control+n");
      await reader.writes(title);
      await reader.sees(reader.entry(title));
    }
    await reader.clicks("Settings");
    await reader.clicks("Integrations");
    await reader.clicks("New integration");
    await reader.control("Name").fill(shop(reader));
    await reader.clicks("Can add and change pages and rows");
    const pages = reader.tab.locator(".connected-pages");
    // `check` leaves a ticked box ticked, where a click would turn it off.
    await pages.getByRole("checkbox", { name: orders }).check();
    await reader.picture("new-integration", {
      of: [reader.tab.locator(".integration-editor h3"), pages],
      margin: 7,
      marks: [
        ["after", reader.tab.getByText(reader.says("Can add and change pages and rows"), { exact: true })],
        ["after", pages.getByText(orders, { exact: true })],
      ],
    });
    await reader.clicks("Create and show key");
    await reader.sees("Copy");
  },

  "Hear of changes": async (reader) => {
    // Started first, because its address is what goes into the form.
    const receiver = await startReceiver();
    await reader.clicks("Edit");
    await reader.control("Webhook address (optional)").fill(receiver.url);
    await reader.clicks("Save");
    await reader.clicks("Send test event");
    await reader.sees("Last event delivered");
    // Closed once the delivery has been reported; any earlier and the event would find nobody
    // listening. The picture needs the page alone.
    receiver.close();
    const integration = reader.tab.locator(".integration");
    await reader.picture("webhook", {
      of: [integration],
      margin: 12,
      marks: [["after", reader.tab.getByText(reader.says("Last event delivered"), { exact: true })]],
    });
  },
};
