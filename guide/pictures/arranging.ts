/*
 * Takes one page of five lines through four gestures: moving a line, selecting two, setting two
 * side by side and sending one to another page. The first walk makes the page and the later ones
 * use what it leaves, so they must run in the order written. Lines are named by their text, so an
 * index still means the same line after a move. A drag stops with the button held down, which
 * leaves the walk time to check a hint or take a picture before it lets go.
 */
import type { Reader, Walk } from "../../scripts/guide/Reader.ts";
import { beginPage, block } from "./newPage.ts";

const lines = {
  en: [
    "Clean the windows",
    "Water the flowers",
    "Buy bread and olives",
    "Call the carpenter",
    "Write to Omar",
  ],
  ar: ["تنظيف النوافذ", "ري الأزهار", "شراء الخبز والزيتون", "الاتصال بالنجار", "مراسلة عمر"],
};
const line = (reader: Reader, index: number) => block(reader, lines[reader.language][index] ?? "");
const handle = (reader: Reader, index: number) => line(reader, index).locator(".drag-handle");
const texts = (reader: Reader) => reader.tab.locator(".page-document .block-shell").allInnerTexts();

/** A place in a line of the page: how far along it, from where lines begin, and how far down. */
async function placeIn(reader: Reader, index: number, along: number, down: number) {
  // `boundingBox` gives null for an element that isn't visible. The zeros then turn the place into
  // [0, 0], and nothing fails at this point.
  const { x, y, width, height } = (await line(reader, index).boundingBox()) ?? {
    x: 0,
    y: 0,
    width: 0,
    height: 0,
  };
  // Arabic lines begin at the right, so the share is mirrored. With x 100, width 400 and along
  // 0.3, English gives 220 and Arabic 100 + 400 × 0.7 = 380. A share above 1 lies just past the
  // end of the line: 1.01 gives 504 or 96.
  return [x + width * (reader.language === "ar" ? 1 - along : along), y + height * down] as const;
}

/** Presses at one place and goes to another, without letting go. */
async function drags(
  reader: Reader,
  from: readonly [number, number],
  to: readonly [number, number],
): Promise<void> {
  const { mouse } = reader.tab;
  await mouse.move(...from);
  await mouse.down();
  // Twelve steps send a run of move events on the way. Without them the pointer would arrive in
  // one jump.
  await mouse.move(...to, { steps: 12 });
}

async function middleOf(reader: Reader, index: number): Promise<readonly [number, number]> {
  // The line is hovered before its handle is measured, since a handle that isn't showing has no
  // box.
  await line(reader, index).hover();
  const { x, y, width, height } = (await handle(reader, index).boundingBox()) ?? {
    x: 0,
    y: 0,
    width: 0,
    height: 0,
  };
  return [x + width / 2, y + height / 2];
}

export const walk: Walk = {
  "Move a block": async (reader) => {
    await beginPage(reader, reader.own("Saturday", "السبت"));
    await reader.writes(...lines[reader.language]);
    await drags(reader, await middleOf(reader, 4), await placeIn(reader, 1, 0.3, 0.1));
    await reader.sees(reader.tab.locator(".block-insert-hint"));
    await reader.tab.mouse.up();
    // The check runs in the browser and repeats until it holds. It can't reach variables out here,
    // so both texts are handed over as an argument.
    await reader.tab.waitForFunction(
      ([moved, below]) => {
        const text = document.querySelector<HTMLElement>(".page-document")?.textContent ?? "";
        return text.indexOf(moved) < text.indexOf(below);
      },
      [lines[reader.language][4] ?? "", lines[reader.language][1] ?? ""] as const,
    );
  },

  "Select several blocks": async (reader) => {
    await drags(reader, await placeIn(reader, 1, 1.01, 0.2), await placeIn(reader, 2, 0.5, 0.6));
    // The button is still down here, so the picture shows the selection while it is being made.
    await reader.picture("selection", { of: [line(reader, 0), line(reader, 3)], margin: 14 });
    await reader.tab.mouse.up();
    const count = (await texts(reader)).length;
    await reader.presses("Control+d");
    // Places count from zero. With five blocks, `nth(6)` is the seventh, so both copies have come;
    // below, `nth(5)` going away means that five are left again.
    await reader.sees(reader.tab.locator(".page-document .block-shell").nth(count + 1));
    await reader.presses("Delete");
    await reader.tab.locator(".page-document .block-shell").nth(count).waitFor({ state: "detached" });
  },

  "Put blocks side by side": async (reader) => {
    await drags(reader, await middleOf(reader, 3), await placeIn(reader, 2, 0.99, 0.5));
    await reader.sees(reader.tab.locator(".column-drop-hint"));
    await reader.picture("columns", { of: [line(reader, 0), line(reader, 3)], margin: 14 });
    await reader.tab.mouse.up();
    // The double-click waits for the resizer to exist, so the walk stops here if the drop made no
    // columns.
    await reader.tab.locator(".column-resizer").dblclick();
  },

  "Move a block to another page": async (reader) => {
    const moved = lines[reader.language][1] ?? "";
    await line(reader, 1).hover();
    await handle(reader, 1).dragTo(reader.entry(reader.says("Projects")));
    await reader.sees("Block moved");
    await reader.entry(reader.says("Projects")).click();
    await reader.sees(reader.tab.locator(".page-document").getByText(moved));
  },
};
