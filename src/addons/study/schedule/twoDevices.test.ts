/*
 * Plays random steps on two copies of a page and merges them through a server that is just a
 * variable. Beside the pages it keeps a plain record of what should come out: the highest state of
 * each card, and the reviews and minutes of each day. After the last step both devices sync until
 * they agree, and the page must match that record, however often the block with the data was moved
 * or the notes were rewritten.
 */
import fc from "fast-check";
import { expect, test } from "vitest";
import { findBlockDeep } from "../../../model/blocks/blockWalk.ts";
import { type DropPlace, moveBlocks } from "../../../model/blocks/moveBlocks.ts";
import { mergePage } from "../../../model/merge/mergePages.ts";
import { changeBlock } from "../../../model/operations/changeBlock.ts";
import type { AddonBlock, Block, Page } from "../../../model/records.ts";
import { page, paragraph, workspace } from "../../../model/workspaceFixture.ts";
import { withDay } from "../cards/spaceChanges.ts";
import type { CardState, StudySpaceData } from "../cards/spaceData.ts";
import { spaceBlock } from "../cards/studyFixture.ts";
import { withGrade } from "./gradeCard.ts";
import type { Grade } from "./scheduleCard.ts";
import { dayKey } from "./studyDays.ts";

/*
 * Two devices study the same cards and write in the same notes, each for a while on its own. Whoever comes second to
 * the server merges, and then sends.
 */

const cards = ["a", "b", "c"];
/**
 * A place to move the space next to, beside the cards; its own line "d" is not among the graded
 * cards.
 */
const toggle: Block = {
  id: "t",
  type: "toggle",
  content: "More",
  open: true,
  children: [paragraph("d", "d :: 4")],
};
const start: Page = page("Course", [spaceBlock(), ...cards.map((id) => paragraph(id, `${id} :: 1`)), toggle]);

const step = fc.record({
  device: fc.nat(1),
  what: fc.constantFrom("grade", "grade", "grade", "focus", "write", "line", "move", "setting", "sync"),
  card: fc.nat(2),
  grade: fc.constantFrom<Grade>(1, 2, 3, 4),
  hours: fc.nat(30),
});

/**
 * A move may ask for a place inside a card's paragraph, so the search has to go below the top
 * level.
 */
const spaceOn = ({ blocks }: Page) => (findBlockDeep(blocks, "space") as AddonBlock).data as StudySpaceData;
/**
 * The operation works on a workspace, so the page is wrapped in one and taken out again.
 */
const change = (on: Page, id: string, to: (block: Block) => Block): Page =>
  changeBlock(workspace([on]), id, to, 1)[0].pages.Course as Page;
const changeData = (on: Page, to: (data: StudySpaceData) => StudySpaceData) =>
  change(on, "space", (block) => ({
    ...(block as AddonBlock),
    data: to((block as AddonBlock).data as StudySpaceData),
  }));

test("every card keeps its highest state and every day its sum, whatever else is written", () => {
  // With size "max" long series are common, where short ones would rarely bring both devices into
  // conflict. The fixed seed repeats the same 500 cases; MERGE_RUNS asks for other ones.
  fc.assert(
    fc.property(fc.array(step, { maxLength: 40, size: "max" }), (steps) => {
      let server = start;
      // The known page is what the device and the server last had in common, the base from which a
      // merge tells the changes of each side.
      const devices = [0, 1].map(() => ({ known: start, page: start }));
      const sync = (device: { known: Page; page: Page }) => {
        // The merge needs the old base, so known is replaced only afterwards. The result then
        // becomes page, base and server state at once.
        device.page = mergePage(device.known, device.page, server);
        device.known = device.page;
        server = device.page;
      };
      let now = new Date("2026-10-20T12:00").getTime();
      const highest = new Map<string, CardState>();
      const days: Record<string, { n: number; min: number }> = {};
      for (const [number, { device: at, what, card: index, grade, hours }] of steps.entries()) {
        const device = devices[at] as (typeof devices)[0];
        const card = cards[index] as string;
        // The extra millisecond keeps the times of two steps apart even when no hour passes.
        now += hours * 3_600_000 + 1;
        const today = days[dayKey(now)] ?? { n: 0, min: 0 };
        if (what === "grade") {
          device.page = changeData(device.page, (data) => {
            const [next, state] = withGrade(data, card, grade, now);
            // With equal versions the later grade counts: if both devices give a card its first
            // grade while apart, both states have version 1 and the second must win.
            if (state.version >= (highest.get(card)?.version ?? 0)) highest.set(card, state);
            return next;
          });
          days[dayKey(now)] = { ...today, n: today.n + 1 };
        } else if (what === "focus") {
          // No two sessions are equally long: those could not be told from one that both know.
          const min = 2 ** (number % 30);
          device.page = changeData(device.page, (data) => withDay(data, dayKey(now), { min }));
          days[dayKey(now)] = { ...today, min: today.min + min };
        } else if (what === "setting") {
          device.page = changeData(device.page, (data) => ({ ...data, newPerDay: number }));
        } else if (what === "write") {
          device.page = change(
            device.page,
            card,
            (block) => ({ ...block, content: `${card} :: ${number}` }) as Block,
          );
        } else if (what === "line") {
          device.page = { ...device.page, blocks: [paragraph(`new${number}`), ...device.page.blocks] };
        } else if (what === "move") {
          // Grade 1 moves the space after a card and 2 inside it; 3 puts it before the toggle and
          // 4 after it. A move that yields nothing leaves the blocks as they are.
          const side = (["before", "after", "inside"] as DropPlace[])[grade % 3] as DropPlace;
          const { blocks } = device.page;
          device.page = {
            ...device.page,
            blocks: moveBlocks(blocks, ["space"], grade > 2 ? "t" : card, side) ?? blocks,
          };
        } else sync(device);
      }
      // Two rounds are needed: after the first, the second device has everything, but the first
      // one still lacks what the second sent.
      for (const device of [...devices, ...devices]) sync(device);
      const [one, other] = devices.map((device) => device.page);
      expect(one).toEqual(other);
      const data = spaceOn(one as Page);
      expect(new Map(data.cards.map((state) => [state.id, state]))).toEqual(highest);
      // The map above would hide a card that is stored twice; the length shows it.
      expect(data.cards).toHaveLength(highest.size);
      for (const [date, { n, min }] of Object.entries(days)) {
        // The date stands in both lists so that a failure names its day. Missing minutes count as
        // zero, but a missing review count fails.
        expect([date, data.days[date]?.n, data.days[date]?.min ?? 0]).toEqual([date, n, min]);
      }
    }),
    process.env.MERGE_RUNS ? { numRuns: Number(process.env.MERGE_RUNS) } : { numRuns: 500, seed: 1 },
  );
});
