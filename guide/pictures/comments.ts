/*
 * Lets two people talk about a page: the reader shares a workspace and writes the page, Omar
 * comments from a session of his own, and the reader answers, resolves the question and reopens
 * it. The second walk needs the comment from the first. Both people write through the same helper,
 * which takes whichever session is speaking.
 */
import type { Reader, Walk } from "../../scripts/guide/Reader.ts";

/**
 * Returns once the comment stands in the list, so the next step can count on it being there.
 */
const writes = async (reader: Reader, english: string, arabic: string) => {
  const comment = reader.own(english, arabic);
  await reader.control("Add a comment").fill(comment);
  await reader.presses("Enter");
  await reader.sees(reader.tab.locator(".comment-text").getByText(comment));
};

export const walk: Walk = {
  "Say something": async (reader) => {
    const hours = reader.own("Opening hours", "أوقات العمل");
    await reader.shareWorkspace("Workshop", "الورشة");
    await reader.presses("Control+n");
    await reader.writes(hours);
    await reader.sees(reader.entry(hours));

    const omar = await reader.meanwhile("omar");
    await omar.tab.locator(".workspace-switcher").click();
    await omar.tab.getByRole("menuitemradio", { name: reader.own("Workshop", "الورشة") }).click();
    await omar.entry(hours).click();
    await omar.sees(omar.tab.locator(".breadcrumbs").getByText(hours));
    await omar.presses("Control+Shift+m");
    await writes(omar, "Are we open on Fridays?", "هل نفتح يوم الجمعة؟");
    // The count is awaited in the reader's own tab, which shows that the comment has come across
    // before Omar's session is closed.
    await reader.sees(reader.tab.locator(".comments-count"));
    await omar.tab.context().close();
  },

  "Answer and settle": async (reader) => {
    const { tab } = reader;
    const count = tab.locator(".comments-button");
    await count.click();
    await writes(reader, "From nine to noon.", "من التاسعة إلى الظهر.");
    const question = tab.locator(".comment").first();
    await question.hover();
    // Looked for inside the question, so that the answer below it can't be the one resolved.
    const resolve = reader.control("Resolve", question);
    await reader.picture("comments", {
      of: [count, tab.locator(".comments-panel")],
      margin: 10,
      marks: [
        ["before", count],
        ["before", resolve],
      ],
    });
    await resolve.click();
    await reader.clicks("Show resolved");
    // The pointer went to other buttons in between, so the question is hovered again before its
    // own controls are used.
    await question.hover();
    await reader.clicks("Reopen", question);
  },
};
