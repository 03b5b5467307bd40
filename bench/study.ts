/*
 * Builds a course of 500 notes with ten due cards each and times work with it in a browser. Times
 * between a press and the next question are taken inside the tab, so the way between the bench and
 * the browser is not in them. The order of the steps matters: writing starts from the short page,
 * grading needs the review that was begun before it, and the traffic of a grade is counted once
 * earlier traffic has had time to leave.
 */
import type { Page as Tab } from "playwright-core";
import type { AddonBlock, Page } from "../src/model/records.ts";
import { page, paragraph } from "../src/model/workspaceFixture.ts";
import { atMost, type Measurement, quantile } from "./measurement.ts";
import { blockSelector, inWorkspace, openPage, sentence, shortPage, typingTimes } from "./openWorkspace.ts";

const noteCount = 500;
const cardsANote = 10;
const day = 86_400_000;

/** A course whose every card has been studied and is due again. */
function coursePages(): Page[] {
  // Read once, so that the times of all cards refer to the same moment.
  const now = Date.now();
  const noteIds = Array.from({ length: noteCount }, (_, note) => `note_${note}`);
  const notes = noteIds.map((id, note) => {
    const cards = Array.from({ length: cardsANote }, (_, card) =>
      paragraph(`${id}_${card}`, `Question ${note}.${card} :: ${sentence}`),
    );
    return page(id, [paragraph(`${id}_text`, sentence), ...cards], {
      title: `Note ${note}`,
      parentId: "course",
    });
  });
  // Leaves out the first block of each note, which is plain text and no card. The states carry the
  // ids of the card paragraphs, which ties the two together.
  const states = notes.flatMap(({ blocks }, note) =>
    blocks.slice(1).map(({ id }) => {
      const studied = { version: 2, s: 6.52, d: 5.16, reps: 2, lapses: 0 };
      // Cards of note 0 were last studied nine days ago and due one day ago. Each further note
      // lies 1 ms earlier, so note 499 has been due longest, and no two notes share a due time.
      return { id, ...studied, due: now - day - note, last: now - 9 * day - note };
    }),
  );
  const space: AddonBlock = {
    id: "space",
    type: "addon",
    addon: "study",
    kind: "space",
    schemaVersion: 1,
    data: { v: 1, kind: "course", retention: 0.9, newPerDay: 20, cards: states, days: {} },
    text: "Study space",
  };
  return [page("course", [space], { title: "Course" }), ...notes];
}

/** Presses something; answers the time until another question was drawn. */
function timeToQuestion(tab: Tab, press: { selector?: string; key?: string }): Promise<number> {
  return tab.evaluate(async ({ selector, key }) => {
    // Undefined while no question is shown, so the first question of a review counts as a change
    // too.
    const before = document.querySelector(".study-front")?.textContent;
    const start = performance.now();
    // Without a selector the key goes to the body as an event that bubbles, so listeners on the
    // document or window hear it.
    if (selector) document.querySelector<HTMLElement>(selector)?.click();
    else document.body.dispatchEvent(new KeyboardEvent("keydown", { key: key ?? "", bubbles: true }));
    // Compares text, which is enough because each question carries its note and card number, such
    // as 7.3.
    while (document.querySelector(".study-front")?.textContent === before)
      await new Promise((resolve) => requestAnimationFrame(resolve));
    // A frame callback runs before its frame is painted. This timer comes after it, so the drawing
    // is counted.
    await new Promise((resolve) => setTimeout(resolve));
    return performance.now() - start;
  }, press);
}

/** Grades cards as somebody does who knows them all; answers the times until the next one stood there. */
async function gradingTimes(tab: Tab, count: number): Promise<number[]> {
  const times: number[] = [];
  for (let card = 0; card < count; card++) {
    // Pressed ahead of the timer and followed by a wait, so that only the grade itself is timed.
    await tab.keyboard.press("Space");
    await tab.waitForTimeout(100);
    times.push(await timeToQuestion(tab, { key: "3" }));
    await tab.waitForTimeout(100);
  }
  return times;
}

/** What is sent after one more grade, in KB. */
async function sentByGrade(tab: Tab): Promise<number> {
  // What was graded before has gone out by then.
  await tab.waitForTimeout(8000);
  let bytes = 0;
  // Listening starts after the wait, so earlier grades are left out. Only request bodies count,
  // not headers, and a request without a body adds nothing.
  tab.on("request", (request) => {
    bytes += request.postDataBuffer()?.length ?? 0;
  });
  await gradingTimes(tab, 1);
  await tab.waitForTimeout(8000);
  return bytes / 1024;
}

/** What a letter takes in a note of a space, against a page without one. */
async function measureWriting(tab: Tab) {
  await openPage(tab, "Short", blockSelector("first"));
  await tab.waitForTimeout(3000);
  await tab.locator(`${blockSelector("first")} [contenteditable]`).click();
  const plain = await typingTimes(tab);
  // Loads the note afresh in the same workspace, as only the page in the address changes.
  await tab.goto(tab.url().replace("page=short", "page=note_7"));
  await tab.locator(`${blockSelector("note_7_text")} [contenteditable]`).click();
  // The caret already stands in the text; the wait lets the work of starting up pass before keys
  // are timed.
  await tab.waitForTimeout(8000);
  return { plain, inNote: await typingTimes(tab) };
}

/** Measures reviews of a large course, and writing in it. */
export async function benchStudy(): Promise<Measurement[]> {
  return inWorkspace([shortPage, ...coursePages()], async ({ tab }) => {
    const writing = await measureWriting(tab);
    await openPage(tab, "Course", ".study-now");
    const begin = await timeToQuestion(tab, { selector: ".study-now .button-primary" });
    const next = quantile(await gradingTimes(tab, 15), 0.5);
    const sent = await sentByGrade(tab);
    // The last limit moves with the machine: if a letter takes 3 ms on the short page, it may take
    // 5 ms in the note.
    return [
      atMost(`begin a review in ${noteCount} notes with ${noteCount * cardsANote} cards`, begin, 200, "ms"),
      atMost("the next card after a grade", next, 50, "ms"),
      atMost("what one grade sends", sent * 1024, 2048, "bytes"),
      atMost(
        "a letter in a note of them, against another page",
        writing.inNote.median,
        writing.plain.median + 2,
        "ms",
      ),
    ];
  });
}
