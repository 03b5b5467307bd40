/*
 * Makes a study space, writes notes that turn into cards, reviews them, sets an exam date and
 * gathers highlights on another page. Small helpers hold the wording and the places on the screen,
 * so that a later step looks for just what an earlier one wrote. The order matters: the notes of
 * the second step supply the cards for the review and the marked word for the last step.
 */
import type { Reader, Walk } from "../../scripts/guide/Reader.ts";
import { beginPage, choosesBlock } from "./newPage.ts";

const space = (reader: Reader) => reader.own("Life in the sea", "حياة البحار");
const question = (reader: Reader) => reader.own("What do otters eat?", "ماذا يأكل ثعلب الماء؟");
const answer = (reader: Reader) => reader.own("Sea urchins", "قنافذ البحر");
const overview = (reader: Reader) => reader.tab.locator(".study-space");
/** Buttons of a review name their key as well. */
const button = (reader: Reader, name: string) =>
  reader.tab.locator(".study-review").getByRole("button", { name: reader.says(name) });

export const walk: Walk = {
  "Make a study space": async (reader) => {
    await reader.clicks("Study");
    await reader.clicks("New space");
    await reader.writes(space(reader));
    await reader.clicks("Course");
    await reader.clicks("Create space");
    await reader.sees(reader.entry(space(reader)));
    await reader.sees("No cards yet");
  },

  "Write cards into your notes": async (reader) => {
    await overview(reader).getByText(reader.says("Lesson 1")).click();
    await reader.tab.locator(".page-document .editable-text").first().click();
    // These lines give four cards: one for the question, two for plankton, which is asked in both
    // directions, and one for the word between the equals signs, which is also shown as a
    // highlight.
    await reader.writes(
      `${question(reader)} :: ${answer(reader)}`,
      reader.own("plankton ::: what drifts in the water", "العوالق ::: ما يطفو مع الماء"),
      reader.own("The tides follow the ==moon==.", "يتبع المد والجزر ==القمر==."),
    );
    await reader.sees(reader.tab.locator(".page-document mark"));
  },

  "Review them": async (reader) => {
    await reader.clicks("Study");
    await reader.clicks("Review all");
    await reader.sees("New · learn it first");
    await reader.writes(reader.own("An otter with a hedgehog", "ثعلب ماء يحمل قنفذاً"));
    await button(reader, "Got it").click();
    // The list only counts the three cards left after the question, and its words are not used.
    for (const _card of ["plankton", "what drifts in the water", "moon"])
      await reader.presses("Control+Enter");
    await button(reader, "Show answer").click();
    // Lowers the window for the picture alone. The usual height of 720 comes back right after it.
    await reader.tab.setViewportSize({ width: 1024, height: 540 });
    await reader.picture("review", {
      of: [reader.tab.locator(".study-review")],
      size: [720, 426],
      marks: [
        ["before", reader.tab.getByText(answer(reader))],
        ["before", button(reader, "Again")],
      ],
    });
    await reader.tab.setViewportSize({ width: 1024, height: 720 });
    await button(reader, "Good").click();
    // The first Space shows the answer and the second grades it, as the two buttons did for the
    // question.
    for (const _card of ["plankton", "what drifts in the water", "moon"])
      await reader.presses("Space", "Space");
    await reader.sees("Session done");
    await reader.clicks("Back");
    await reader.sees("All caught up for today");
  },

  "Learn for an exam": async (reader) => {
    await reader.entry(space(reader)).click();
    // Widened from 1024 to 1160 for this picture, then set back.
    await reader.tab.setViewportSize({ width: 1160, height: 720 });
    await reader.picture("space", { of: [overview(reader)], size: [674, 262], margin: 16 });
    await reader.tab.setViewportSize({ width: 1024, height: 720 });
    await reader.clicks("Settings", overview(reader));
    // Takes a moment 20 days ahead, at 86,400,000 milliseconds a day. The Swedish form puts the
    // year first, then month and day with hyphens, which is what a date field accepts.
    const day = new Date(Date.now() + 20 * 86_400_000).toLocaleDateString("sv");
    await reader.control("Exam date").fill(day);
    await reader.sees(overview(reader).getByText(/20/).first());
    await reader.control("Page title").click();
  },

  "See your highlights again": async (reader) => {
    await beginPage(reader, reader.own("Every morning", "كل صباح"));
    await choosesBlock(reader, "Daily highlights");
    // The new page has no highlight of its own, so a mark on it must come from the notes written
    // earlier.
    await reader.sees(reader.tab.locator(".page-document mark"));
  },
};
