/*
 * Creates an account, confirms it through a mailed link, and then signs in to it from a second,
 * fresh session. The second walk needs the account made in the first, so both use the same address
 * and password. Each closes its session at the end.
 */
import type { Reader, Walk } from "../../scripts/guide/Reader.ts";
import { mailedLink } from "./mailedLink.ts";

const address = "nora@example.com";
const password = "a-long-password";

/**
 * Signing up and signing in label these two fields alike, so both walks can use this.
 */
const writesAccount = async (reader: Reader) => {
  await reader.control("Email").fill(address);
  await reader.control("Password").fill(password);
};

export const walk: Walk = {
  "Create an account": async (reader) => {
    // With null in place of a person's name, the session starts at the form for a new account.
    const nora = await reader.meanwhile(null);
    await nora.tab.setViewportSize({ width: 1024, height: 800 });
    await nora.control("Your name").fill(nora.own("Nora", "نورة"));
    await writesAccount(nora);
    await nora.picture("sign-up", {
      of: [nora.control("Your name"), nora.control("Already have an account? Sign in")],
      margin: 34,
      marks: [
        ["after", nora.control("Private")],
        ["after", nora.control("Cloud synced")],
      ],
    });
    await nora.clicks("Create account");
    await nora.sees("Send the link again");
    // The page has offered to send the link again by now, so the first mail has been asked for
    // before it is looked up.
    await nora.tab.goto(await mailedLink(nora, address));
    await nora.sees("Welcome to Ruvel");
    await nora.tab.context().close();
  },

  "Sign in on another device": async (reader) => {
    const nora = await reader.meanwhile(null);
    await nora.clicks("Already have an account? Sign in");
    await nora.sees("Forgot password?");
    await writesAccount(nora);
    await nora.clicks("Sign in");
    await nora.sees(nora.tab.locator(".workspace-switcher"));
    await nora.tab.context().close();
  },
};
