/*
 * Sets up a button that adds two template lines, presses it, and then gives the same button a
 * second action that makes a page. The second walk finds the button and its page by the names
 * given in the first, so those texts must stay alike in both. Each change ends with "Done
 * configuring" before the button is pressed.
 */
import type { Walk } from "../../scripts/guide/Reader.ts";
import { beginPage, choosesBlock } from "./newPage.ts";

export const walk: Walk = {
  "Make a button": async (reader) => {
    await beginPage(reader, reader.own("Watering", "الري"));
    await choosesBlock(reader, "Button");
    await reader.clicks("Configure button");
    const name = reader.own("New week", "أسبوع جديد");
    await reader.control("Button name").fill(name);
    const template = reader.tab.locator(".button-template");
    await template.locator("[contenteditable]").first().click();
    await reader.writes(reader.own("Tomatoes", "الطماطم"), reader.own("Herbs", "الأعشاب"));
    await reader.picture("settings", {
      of: [reader.tab.locator(".template-button-line"), reader.control("New action")],
      margin: 10,
      marks: [
        ["within", reader.control("Button name")],
        ["within", template],
        ["within", reader.control("New action")],
      ],
    });
    await reader.clicks("Done configuring");
    await reader.tab.getByRole("button", { name }).click();
    // The template holds two lines, so a second checkbox shows that both were added.
    await reader.sees(reader.tab.getByRole("checkbox").nth(1));
  },

  "Let it do more": async (reader) => {
    await reader.clicks("Configure button");
    await reader.clicks("New action");
    await reader.clicks("Add page to…");
    await reader.control("Title").fill(reader.own("Notes of the week", "ملاحظات الأسبوع"));
    await reader.clicks("Done configuring");
    await reader.tab.getByRole("button", { name: reader.own("New week", "أسبوع جديد") }).click();
    // The new page is looked for under this entry, which the arrow key opens. In Arabic the tree
    // runs the other way, so the key is mirrored too.
    await reader.entry(reader.own("Watering", "الري")).press(reader.own("ArrowRight", "ArrowLeft"));
    await reader.sees(reader.entry(reader.own("Notes of the week", "ملاحظات الأسبوع")));
  },
};
