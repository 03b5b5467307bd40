/*
 * Plays random steps on two devices that share one simulated server, then lets both connect and
 * compares the outcome with what was counted on the way. Edits of notes and settings go into each
 * device's own undo history, while grades stay out of it, so that undo must not take a grade back.
 * At the end both devices need equal pages, one review counted for each grade given, and for each
 * card the highest version that was handed out.
 */
import fc from "fast-check";
import { afterEach, expect, test, vi } from "vitest";
import { SyncWorld, TestDevice } from "../../../cloud/sync/syncFixture.ts";
import { findBlockDeep } from "../../../model/blocks/blockWalk.ts";
import { changeBlock } from "../../../model/operations/changeBlock.ts";
import type { AddonBlock, Block, Workspace } from "../../../model/records.ts";
import { page, paragraph } from "../../../model/workspaceFixture.ts";
import { merging } from "../../../store/merging.ts";
import { UndoHistory } from "../../../store/workspace/undoHistory.ts";
import type { StudySpaceData } from "../cards/spaceData.ts";
import { spaceBlock } from "../cards/studyFixture.ts";
import { withGrade } from "./gradeCard.ts";
import type { Grade } from "./scheduleCard.ts";

/*
 * Two devices study and write, with and without a connection, lose answers of the server, start anew, and undo what
 * they wrote. Every grade counts once.
 */

const cards = ["a", "b"];
/**
 * Repeated entries weigh the choice: three steps in eleven are grades, and three pauses in five
 * are zero.
 */
const step = fc.record({
  device: fc.nat(1),
  what: fc.constantFrom(
    "grade",
    "grade",
    "grade",
    "write",
    "setting",
    "undo",
    "redo",
    "offline",
    "online",
    "lose",
    "restart",
  ),
  card: fc.nat(1),
  grade: fc.constantFrom<Grade>(1, 2, 3, 4),
  pause: fc.constantFrom(0, 0, 0, 4, 12),
});
type Step = typeof step extends fc.Arbitrary<infer Item> ? Item : never;

const dataIn = ({ pages }: Workspace) =>
  (findBlockDeep(pages.Course?.blocks ?? [], "space") as AddonBlock).data as StudySpaceData;

class Student extends TestDevice {
  readonly #history = new UndoHistory();
  /**
   * The workspace up to which the undo history has been told of changes.
   */
  #seen = this.workspace;

  /**
   * A change of memory is not recorded and leaves #seen behind on purpose: the next #follow then
   * reports it to the history in the same way as a change from another device.
   */
  change(id: string, to: (block: Block) => Block, isMemory: boolean, now: number): void {
    this.#follow();
    const before = this.workspace;
    if (!isMemory) this.#history.record(before, false, now);
    this.update((workspace) => changeBlock(workspace, id, to, now)[0]);
    if (!isMemory) this.#seen = this.workspace;
  }

  /**
   * The history has to hear of outside changes before a step is taken from it, or the step would
   * bring back a workspace without them.
   */
  travel(way: "undo" | "redo"): void {
    this.#follow();
    const history = this.#history;
    const step = way === "undo" ? history.previous : history.next;
    if (!step) return;
    if (way === "undo") history.goBack(this.workspace);
    else history.goForward(this.workspace);
    this.update(() => step);
    this.#seen = this.workspace;
  }

  /** Notes what others did, and what was studied here. */
  #follow(): void {
    // Comparing by identity is enough to see whether anything has replaced the workspace since the
    // last look.
    if (this.#seen !== this.workspace) this.#history.noteRemoteChange(this.#seen, this.workspace);
    this.#seen = this.workspace;
  }
}

/**
 * Kept outside the run so that the devices of a failed one can still be disposed of.
 */
let devices: Student[] = [];
afterEach(() => {
  for (const device of devices) device.engine.dispose();
});

async function study(steps: Step[]): Promise<void> {
  await merging.fetch();
  const world = new SyncWorld();
  const course = page("Course", [spaceBlock(), ...cards.map((id) => paragraph(id, `${id} :: 1`))]);
  world.push({ connectionId: null, changes: [{ kind: "page", id: "Course", baseVersion: 0, page: course }] });
  devices = await Promise.all(
    [1, undefined].map((longestWhole) => new Student(world, { longestWhole }).open()),
  );
  // Each step adds one millisecond to noon, so all grades fall on the one day that is read at the
  // end.
  const start = new Date("2026-10-20T12:00").getTime();
  let grades = 0;
  const versions = new Map<string, number>();
  for (const [number, { device: index, what, card: at, grade, pause }] of steps.entries()) {
    const device = devices[index] as Student;
    const now = start + number;
    const card = cards[at] as string;
    if (what === "grade") {
      grades++;
      const give = (block: Block) => {
        const [data, state] = withGrade((block as AddonBlock).data as StudySpaceData, card, grade, now);
        // The version depends on what this device knows. If both take a card from version 1 to 2
        // while apart, the highest is 2, although two reviews count.
        versions.set(card, Math.max(versions.get(card) ?? 0, state.version));
        return { ...(block as AddonBlock), data };
      };
      device.change("space", give, true, now);
    } else if (what === "setting") {
      const set = (block: Block) => {
        const { data } = block as AddonBlock;
        return { ...(block as AddonBlock), data: { ...(data as StudySpaceData), newPerDay: number } };
      };
      device.change("space", set, false, now);
    } else if (what === "write") {
      device.change(card, (block) => ({ ...block, content: `${card} :: ${number}` }) as Block, false, now);
    } else if (what === "undo" || what === "redo") device.travel(what);
    else if (what === "lose") device.lostAnswers.push(at % 2 ? "before" : "after");
    else if (what === "restart") await device.restart();
    else device.isOnline = what === "online";
    if (pause > 0) await new Promise((resolve) => setTimeout(resolve, pause));
  }
  // Answers that were still to be lost are dropped, so that the devices can settle.
  for (const device of devices) {
    device.isOnline = true;
    device.lostAnswers = [];
  }
  world.cutStreams();
  const [first, second] = devices as [Student, Student];
  // The check is repeated until it holds, since syncing goes on in the background; after three
  // seconds the run fails.
  await vi.waitFor(
    () => {
      for (const { state, engine } of devices)
        expect([state, engine.hasPending()]).toEqual(["synced", false]);
      expect(second.workspace.pages).toEqual(first.workspace.pages);
    },
    { timeout: 3000, interval: 3 },
  );
  const data = dataIn(first.workspace);
  // A run without grades has no entry for the day, which counts as zero.
  expect(data.days["2026-10-20"]?.n ?? 0).toBe(grades);
  expect(new Map(data.cards.map(({ id, version }) => [id, version]))).toEqual(versions);
  // One test holds many runs, and afterEach would reach only the devices of the last.
  for (const device of devices) device.engine.dispose();
}

test("every grade counts once, however bad the connection", { timeout: 600_000 }, async () => {
  // The limit of 500 seconds lies below the test's own 600, so a slow machine stops between runs
  // and does not time out.
  await fc.assert(fc.asyncProperty(fc.array(step, { maxLength: 30 }), study), {
    numRuns: Number(process.env.SYNC_RUNS ?? 60),
    interruptAfterTimeLimit: 500_000,
  });
});
