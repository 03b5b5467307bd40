/*
 * Drives a browser through making a workspace and through inviting someone by email, with a
 * picture of the invitation form taken before the invitation is sent. The inviting reader stays
 * signed in while a second one, got from meanwhile, follows the mailed link, makes an account and
 * joins. The mail can be looked up only after the click on Invite.
 */
import type { Walk } from "../../scripts/guide/Reader.ts";
import { mailedLink } from "./mailedLink.ts";

export const walk: Walk = {
  "Make one": async (reader) => {
    const name = reader.own("Garden", "الحديقة");
    const switcher = reader.tab.locator(".workspace-switcher");
    await switcher.click();
    await reader.clicks("New workspace");
    await reader.clicks("Connected", reader.tab.getByRole("dialog"));
    await reader.control("Workspace name").fill(name);
    await reader.clicks("Create workspace");
    await reader.clicks("Skip for now");
    await reader.sees(switcher.getByText(name));
  },

  "Invite people": async (reader) => {
    await reader.shareWorkspace("Workshop", "الورشة");
    await reader.clicks("Settings");
    await reader.clicks("People");
    const address = reader.control("Invite by email");
    await address.fill("nora@example.com");
    await reader.picture("people", {
      of: [address, reader.tab.locator(".people-list")],
      margin: 29,
      marks: [
        ["before", address],
        ["within", reader.tab.getByText(reader.says("Role"), { exact: true })],
      ],
    });
    await reader.clicks("Invite");
    await reader.sees(reader.control("Invitation link"));

    const nora = await reader.meanwhile(null);
    await nora.tab.goto(await mailedLink(reader, "nora@example.com"));
    await nora.clicks("Create an account to join");
    const form = nora.tab.getByRole("dialog");
    await nora.control("Your name", form).fill(nora.own("Nora", "نورة"));
    await nora.control("Password", form).fill("a-long-password");
    await nora.clicks("Create account", form);
    await nora.sees("Send the link again");
    // The link is asked for again because the first visit ended in a new account that was not yet
    // a member; this second visit is the one that offers to join.
    await nora.tab.goto(await mailedLink(reader, "nora@example.com"));
    await nora.clicks("Join workspace");
    await nora.sees(nora.tab.locator(".workspace-switcher").getByText(nora.own("Workshop", "الورشة")));
    // Closing the context, not just the tab, ends the second person's whole session.
    await nora.tab.context().close();
  },
};
