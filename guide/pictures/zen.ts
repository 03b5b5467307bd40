/*
 * Enters and leaves the Zen mode of a page by keys and by menu, then shows its bar with the goal,
 * timer, theme and focus settings. The first step writes two of the three lines and adds the last
 * after coming back, and the second step looks for that last line, so it needs the page and mode
 * left by the first.
 */
import type { Reader, Walk } from "../../scripts/guide/Reader.ts";
import { beginPage, block } from "./newPage.ts";

const lines = {
  en: [
    "The ferry was late, and nobody minded.",
    "On the quay a boy was selling figs out of a basket that was bigger than he was.",
    "I bought six and ate them all before the bell rang.",
  ],
  ar: [
    "تأخرت العبّارة ولم يضِق أحد بذلك.",
    "وعلى الرصيف صبي يبيع التين من سلة أكبر منه.",
    "اشتريت ست حبات وأكلتها كلها قبل أن يدق الجرس.",
  ],
};

/** Without a real screen, what fills it is smaller than the window was. */
async function fillsScreen(reader: Reader): Promise<void> {
  const session = await reader.tab.context().newCDPSession(reader.tab);
  // A scale factor of 0 leaves the browser's own scale in force, so only the size changes. The
  // session speaks the Chromium protocol and does not work in other browsers.
  await session.send("Emulation.setDeviceMetricsOverride", {
    width: 1024,
    height: 720,
    deviceScaleFactor: 0,
    mobile: false,
  });
}

export const walk: Walk = {
  "Go in and out": async (reader) => {
    await beginPage(reader, reader.own("The island", "الجزيرة"));
    await reader.writes(...lines[reader.language].slice(0, 2));
    await reader.presses("Control+Shift+Enter");
    await reader.sees(reader.tab.locator(".zen-bar"));
    // One Escape brings up the hint, and only the second leaves.
    await reader.presses("Escape");
    await reader.sees("Esc again to leave Zen");
    await reader.presses("Escape");
    // Without this wait, the later check for the bar could find the old one on its way out.
    await reader.tab.locator(".zen-bar").waitFor({ state: "detached" });
    await reader.clicks("Page");
    await reader.clicks("Enter Zen");
    await reader.sees(reader.tab.locator(".zen-bar"));
    await block(reader, lines[reader.language][1] ?? "").click();
    await reader.presses("End", "Enter");
    await reader.writes(lines[reader.language][2] ?? "");
  },

  "Make it yours": async (reader) => {
    await fillsScreen(reader);
    await reader.tab.mouse.move(500, 2);
    await reader.sees("Theme: Paper");
    await reader.control("Goal").fill("300");
    await block(reader, lines[reader.language][2] ?? "").click();
    // The click into the text took the pointer off the top edge, so it goes back there to have the
    // bar in the picture.
    await reader.tab.mouse.move(500, 2);
    await reader.tab.locator(".zen-hint").waitFor({ state: "hidden" });
    await reader.sees("Theme: Paper");
    await reader.picture("page", { size: [1024, 430] });
    await reader.clicks("Timer");
    await reader.sees(reader.tab.locator(".zen-bar").getByText(/^25 /));
    await reader.clicks("Theme: Paper");
    await reader.sees("Theme: Night");
    await reader.clicks("Focus: Paragraph");
    await reader.sees("Focus: Section");
  },
};
