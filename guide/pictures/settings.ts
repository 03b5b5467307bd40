/*
 * Goes through a person's own settings: the theme, their name and photo, what they are notified
 * of, and logging out. The steps share one signed-in session, so logging out has to stay last.
 * Each of the others leaves its dialog or panel in the way it needs for the next click.
 */
import type { Walk } from "../../scripts/guide/Reader.ts";

export const walk: Walk = {
  "Change how it looks": async (reader) => {
    const { tab } = reader;
    await reader.clicks("Settings");
    await reader.sees("Text font");
    await reader.picture("preferences", { of: [tab.getByRole("dialog")], margin: 10 });
    await tab.getByText(reader.says("Dark"), { exact: true }).click();
    // Waits until the dark theme is really on the page before choosing System again.
    await tab.locator("html[data-theme='dark']").waitFor();
    await tab.getByText(reader.says("System"), { exact: true }).click();
    await reader.presses("Escape");
  },

  "Change your name, picture or password": async (reader) => {
    const { tab } = reader;
    const [before, after] = [reader.own("Sara", "سارة"), reader.own("Sara Haddad", "سارة حداد")];
    await reader.clicks("Settings");
    const dialog = tab.getByRole("dialog");
    await dialog.getByRole("button", { name: before }).click();
    await reader.sees("Upload photo");
    await reader.control("Shown to people you work with").fill(after);
    await reader.clicks("Save");
    // Names are matched by part, so the old name would still be found within the new one. Only the
    // longer name shows that saving worked.
    await reader.sees(dialog.getByRole("button", { name: after }));
    // A screenshot of the tab is a PNG already, so no image file has to be kept for this.
    const photo = { name: "photo.png", mimeType: "image/png", buffer: await tab.screenshot() };
    await dialog.locator("input[type=file]").setInputFiles(photo);
    await reader.sees("Change photo");
  },

  "Choose what may interrupt you": async (reader) => {
    await reader.clicks("Notifications");
    await reader.clicks("Mentions");
    await reader.presses("Escape");
  },

  "Log out": async (reader) => {
    await reader.tab.locator(".workspace-switcher").click();
    await reader.clicks("Log out");
    // The first click only asks, and this one confirms it in the dialog.
    await reader.clicks("Log out");
    await reader.sees("Already have an account? Sign in");
  },
};
