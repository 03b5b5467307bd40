/*
 * Draws a small kitchen plan on a whiteboard block, then enlarges it, resizes it and finds its
 * page by a word written in the drawing. Points are given relative to the canvas and turned into
 * window positions by placeOf, which draws and writesInto call just before they move the mouse.
 * The second step goes on with the drawing that the first one leaves on the page.
 */
import type { Locator } from "playwright-core";
import type { Reader, Walk } from "../../scripts/guide/Reader.ts";
import { beginPage, choosesBlock } from "./newPage.ts";

type Point = readonly [x: number, y: number];

const drawing = (reader: Reader) => reader.tab.locator(".nrv-drawing");
const canvas = (reader: Reader) => drawing(reader).locator("canvas.interactive");
const cover = (reader: Reader) => drawing(reader).locator(".nrv-drawing-cover");
const tool = (reader: Reader, name: string): Locator =>
  drawing(reader).locator("label", { has: reader.tab.getByTestId(`toolbar-${name}`) });

/** Where a point of the drawing lies in the window. Arabic drawings go from right to left. */
async function placeOf(reader: Reader, [x, y]: Point): Promise<Point> {
  // With a canvas at x 100 and 600 wide, a point at x 60 lies at 160 in English and at 100 + 600 -
  // 60 = 640 in Arabic. The box is measured at each call because full screen and resizing move the
  // canvas.
  const box = await canvas(reader).boundingBox();
  if (!box) throw new Error("The canvas is not on the screen");
  return [reader.language === "en" ? box.x + x : box.x + box.width - x, box.y + y];
}

async function draws(reader: Reader, name: string, from: Point, to: Point): Promise<void> {
  await tool(reader, name).click();
  await reader.tab.mouse.move(...(await placeOf(reader, from)));
  await reader.tab.mouse.down();
  // Several steps send moves in between, so the canvas gets a drag and not a single jump.
  await reader.tab.mouse.move(...(await placeOf(reader, to)), { steps: 8 });
  await reader.tab.mouse.up();
}

/** Writes into a shape by a double click on its middle. */
async function writesInto(reader: Reader, middle: Point, text: string): Promise<void> {
  await reader.tab.mouse.dblclick(...(await placeOf(reader, middle)));
  // The text field has to be there before typing starts, or the letters would go to the canvas as
  // shortcuts.
  await reader.sees(reader.tab.locator("textarea.excalidraw-wysiwyg"));
  await reader.writes(text);
  await reader.presses("Escape");
}

/** A picture is taken at a scale of its own, and the open drawing would follow it by half. */
const keepsScale = (reader: Reader) =>
  reader.tab.evaluate(() => Object.defineProperty(window, "devicePixelRatio", { value: devicePixelRatio }));

export const walk: Walk = {
  "Draw on a page": async (reader) => {
    // Runs before the drawing opens, so that it starts with the fixed ratio. The value belongs to
    // the loaded document, and a full reload would drop it.
    await keepsScale(reader);
    await beginPage(reader, reader.own("The kitchen", "المطبخ"));
    await choosesBlock(reader, "Whiteboard drawing");
    await reader.clicks("Click to start drawing");
    await canvas(reader).waitFor();
    await draws(reader, "rectangle", [60, 170], [190, 250]);
    // This is the middle of the rectangle: (60 + 190) / 2 = 125 and (170 + 250) / 2 = 210. Whoever
    // moves a shape has to move its text point too.
    await writesInto(reader, [125, 210], reader.own("Door", "الباب"));
    await draws(reader, "ellipse", [330, 160], [470, 260]);
    await writesInto(reader, [400, 210], reader.own("Table", "الطاولة"));
    // The arrow keeps 8 units away from both shapes, whose facing edges are at 190 and 330.
    await draws(reader, "arrow", [198, 210], [322, 210]);
    await reader.picture("drawing", { of: [drawing(reader)], margin: 12 });
    await reader.control("Page title").click();
    await reader.sees(cover(reader).locator("img"));
  },

  "Get more room": async (reader) => {
    await drawing(reader).hover();
    await reader.clicks("Open full screen");
    await canvas(reader).waitFor();
    await draws(reader, "diamond", [440, 330], [580, 450]);
    await writesInto(reader, [510, 390], reader.own("Oven", "الفرن"));
    // Dragging with Space held moves the view instead of drawing. The pointer still rests at the
    // last double click, so going from y 390 to 330 shifts the view up by 60.
    await reader.tab.keyboard.down("Space");
    await reader.tab.mouse.down();
    await reader.tab.mouse.move(...(await placeOf(reader, [510, 330])), { steps: 4 });
    await reader.tab.mouse.up();
    await reader.tab.keyboard.up("Space");
    await reader.presses("Escape", "Escape");
    const edge = reader.tab.getByTitle(reader.says("Drag to resize"), { exact: true });
    const before = await edge.boundingBox();
    if (!before) throw new Error("The drawing cannot be made higher");
    await edge.hover();
    await reader.tab.mouse.down();
    // The target is 100 above the top of the edge, while the drag starts at its middle, so the way
    // is 100 plus half the edge's height.
    await reader.tab.mouse.move(before.x + before.width / 2, before.y - 100, { steps: 4 });
    await reader.tab.mouse.up();
    // The match is on the start of the inline height, so a value such as 320px passes and 420px
    // does not.
    await reader.sees(drawing(reader).and(reader.tab.locator("[style*='height: 3']")));
    await cover(reader).dblclick();
    await reader.sees(reader.control("Back to the page (Esc)"));
    await reader.presses("Escape");
    await reader.sees(reader.control("Open full screen"));
    await reader.control("Page title").click();
    await reader.presses("Control+k");
    await reader.writes(reader.own("Oven", "الفرن"));
    await reader.sees(reader.tab.getByRole("option", { name: reader.own("The kitchen", "المطبخ") }));
  },
};
