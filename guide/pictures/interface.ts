/*
 * Works the frame of the app in a browser tab: it hides and shows the list of pages, drags that
 * list wider, and makes a second workspace before going back to the first. The reader clicks,
 * types and takes the pictures, while the tab behind it serves for mouse moves and measurements. A
 * step fails by throwing when the screen does not end up as expected.
 */
import type { Walk } from "../../scripts/guide/Reader.ts";

export const walk: Walk = {
  "Give the page more room": async (reader) => {
    const { tab } = reader;
    const list = tab.locator(".sidebar");
    await reader.clicks("Close pages");
    // The list must be gone before the keys are pressed, or the next check could pass on a list
    // that never closed.
    await list.waitFor({ state: "hidden" });
    await reader.presses("Control+\\");
    await reader.sees(list);
    await reader.picture("window", {
      marks: [
        ["within", tab.locator(".rail")],
        ["within", list],
        ["before", reader.control("Page")],
        ["within", tab.locator(".page-scroll")],
      ],
    });
    const edge = await tab.locator(".sidebar .panel-resizer").boundingBox();
    const before = await list.boundingBox();
    if (!edge || !before) throw new Error("The list of pages has no edge");
    await tab.mouse.move(edge.x + edge.width / 2, 300);
    await tab.mouse.down();
    // The list grows to the left in Arabic, so the drag changes sign. The move is split into 4 so
    // that the page gets several mouse events.
    await tab.mouse.move(edge.x + (reader.language === "ar" ? -60 : 60), 300, { steps: 4 });
    await tab.mouse.up();
    const after = await list.boundingBox();
    // Asks for 40 of the 60 pixels dragged: a list 240 wide must reach at least 280.
    if (!after || after.width < before.width + 40) throw new Error("The list of pages did not get wider");
  },

  "Keep work and life apart": async (reader) => {
    const { tab } = reader;
    const studies = reader.own("Studies", "الدراسة");
    const switcher = tab.locator(".workspace-switcher");
    await switcher.click();
    await reader.clicks("New workspace");
    // Looks only inside the dialog, because the list of pages has a control named Private too.
    await reader.clicks("Private", tab.getByRole("dialog"));
    await reader.control("Workspace name").fill(studies);
    await reader.clicks("Create workspace");
    await reader.sees(switcher.getByText(studies));
    await switcher.click();
    const menu = tab.getByRole("menu");
    await reader.picture("workspaces", { of: [switcher, menu], margin: 8 });
    await menu.getByRole("menuitemradio").first().click();
    await reader.sees(switcher.getByText(reader.says("My space")));
  },
};
