/*
 * Runs the study space block and the focus watcher in a browser against a fake context. Each test
 * shows a workspace first, then draws the block or ends a focus session, and checks what is
 * visible, what was stored and what was asked of the context. The helpers read the shared
 * `context`, so they work only after `context.show`. Many checks poll, because drawing and the
 * lazily loaded recall take a moment.
 */
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test } from "vitest";
import { page as screen, userEvent } from "vitest/browser";
import type { AddonBlock, Workspace } from "../../../model/records.ts";
import { page, workspace } from "../../../model/workspaceFixture.ts";
import type { AddonBlockProps, WorkspaceSnapshot } from "../../api/addonApi.ts";
import { type FakeContext, fakeContext } from "../../api/contextFixture.ts";
import { useSnapshot } from "../../api/useSnapshot.ts";
import { changeSpace } from "../cards/spaceChanges.ts";
import type { StudySpaceData } from "../cards/spaceData.ts";
import { spaceBlock, studyPages } from "../cards/studyFixture.ts";
import { type StudySpaceRef, studySpaces } from "../cards/studySpaces.ts";
import { dayKey } from "../schedule/studyDays.ts";
import { StudySpaceBlock } from "./StudySpaceBlock.tsx";
import { watchFocusSessions } from "./watchFocusSessions.ts";

let root: Root;
let context: FakeContext;
let stop: () => void;
// The watcher can start before there is a workspace, as it reads one only when a session ends.
beforeEach(() => {
  root = createRoot(document.body.appendChild(document.createElement("div")));
  context = fakeContext();
  stop = watchFocusSessions(context);
});
// The recall has a React root of its own on the body, so `stop` closes it before the body is
// emptied. One test has stopped already by then, so a second call must do no harm.
afterEach(() => {
  stop();
  root.unmount();
  document.body.replaceChildren();
});

/**
 * Reads the data from the workspace and not from the screen; it is that of the first space found.
 */
const stored = () => {
  const { workspace } = context.workspace.get() as WorkspaceSnapshot;
  return studySpaces(workspace)[0]?.data as StudySpaceData;
};
/**
 * A text may stand in several places, and a locator that matches more than one element is refused,
 * hence `first`.
 */
const sees = (text: string | RegExp) => expect.element(screen.getByText(text).first()).toBeVisible();
const clicks = (name: string) => screen.getByRole("button", { name, exact: true }).first().click();

/** The first block of the page "Course", as the page would draw it. */
function SpaceOnPage(props: Partial<AddonBlockProps>) {
  // Reading through the snapshot hook draws the block again after a patch, as well as after a
  // change that did not come from it.
  const course = useSnapshot(context, 0)?.workspace.pages.Course;
  const block = course?.blocks[0] as AddonBlock;
  return (
    <StudySpaceBlock
      {...({ block, pageId: "Course", readOnly: false, ...props } as AddonBlockProps)}
      onChange={(patch) => context.workspace.patchBlock("Course", block.id, patch)}
      context={context}
    />
  );
}

test("a page becomes a space, with settings within their bounds and a palace", async () => {
  // With null as its data the block is not set up yet, so it offers the kinds.
  context.show({ workspace: workspace([page("Course", [{ ...spaceBlock(), data: null }])]) });
  root.render(<SpaceOnPage />);
  await screen.getByText("Book").click();
  await sees("No cards yet");
  expect(stored()).toMatchObject({ kind: "book", retention: 0.9, newPerDay: 20 });
  await clicks("Focus");
  // The space has no notes yet, so Focus falls back to its own page.
  expect(context.requests.at(-1)).toEqual(["enterZen", "Course", { timer: 25 }]);

  await screen.getByText("Settings").click();
  // Over the limit on purpose: 500 has to be stored as 200.
  await screen.getByLabelText("New cards a day").fill("500");
  await screen.getByLabelText("Exam date").fill("2999-01-02");
  await expect.poll(stored).toMatchObject({ newPerDay: 200, exam: "2999-01-02" });
  await screen.getByLabelText("Exam date").fill("");
  // Looks for the key itself, since an emptied date must leave no `exam` behind.
  await expect.poll(() => "exam" in stored()).toBe(false);

  await clicks("+ New palace");
  await expect.element(screen.getByRole("button", { name: "Save palace" })).toBeDisabled();
  // The empty line and the spaces around "Shoe rack" have to go, which leaves two spots. No name
  // is typed, so the palace gets "My palace".
  await screen.getByLabelText("Spots").fill("Front door\n\n Shoe rack ");
  await clicks("Save palace");
  await sees("My palace");
  expect(stored().palaces).toMatchObject([{ name: "My palace", spots: ["Front door", "Shoe rack"] }]);
  // No hook points at the new palace, so there is nothing to walk.
  await expect.element(screen.getByRole("button", { name: "Walk" })).toBeDisabled();

  await clicks("Edit");
  await expect.element(screen.getByRole("button", { name: "+ New palace" })).not.toBeInTheDocument();
  // On another device.
  changeSpace(
    context,
    studySpaces(context.workspace.get()?.workspace as Workspace)[0] as StudySpaceRef,
    (data) => ({ ...data, palaces: [] }),
  );
  // The palace being edited is gone, so its form closes and the button returns without a press on
  // Cancel.
  await expect.element(screen.getByRole("button", { name: "+ New palace" })).toBeVisible();
});

test("the agent is asked for cards where there is one", async () => {
  context.show({ workspace: studyPages({}, ["Peru :: Lima"]).notes });
  root.render(<SpaceOnPage />);
  await clicks("Make cards");
  // The order matters: the note is opened before the agent is asked.
  expect(context.requests).toEqual([
    ["navigate", "Note"],
    ["askAgent", expect.stringMatching(/^Read my note "Note" \(page id Note\) and write/)],
  ]);
});

test("on the page of a row there is no space", async () => {
  context.show({ workspace: studyPages({}, []).notes });
  root.render(<SpaceOnPage record={{ databaseId: "d", rowId: "r" }} />);
  await sees("A study space works on its own page.");
});

test("a focus time counts once for a space, and asks for the cards that were worked on", async () => {
  context.show({ workspace: studyPages({}, ["Peru :: Lima", "Chile :: Santiago"]).notes });
  // Course and Note belong to the same space and `gone` to none. Block "b1" holds the second card,
  // so the recall asks for Chile and not for Peru.
  const pages = { Course: ["space"], Note: ["b1"], gone: [] };
  context.endFocus({ minutes: 10, completed: false, pages });
  await expect.poll(() => stored().days[dayKey(Date.now())]?.min).toBe(10);
  // The session was broken off: its 10 minutes are stored, but no recall opens.
  await expect.element(screen.getByRole("dialog")).not.toBeInTheDocument();

  context.endFocus({ minutes: 25, completed: true, pages });
  await sees("Chile");
  // 10 and 25 minutes make 35, not 70, although two pages of the space were worked on. No card was
  // answered, so both card counts stay at 0.
  expect(stored().days[dayKey(Date.now())]).toEqual({ n: 0, fresh: 0, min: 35 });

  // A later one takes its place; without cards, people write what they remember.
  context.endFocus({ minutes: 25, completed: true, pages: { Note: [] } });
  await sees("Without looking: what were the key ideas?");
  await expect.element(screen.getByPlaceholder("Write what you remember…")).toHaveFocus();
  await clicks("Compare with my notes");
  await sees("Peru :: Lima");
  await userEvent.keyboard("{Escape}");
  await expect.element(screen.getByRole("dialog")).not.toBeInTheDocument();

  context.endFocus({ minutes: 25, completed: true, pages });
  await sees("Chile");
  // Ending the watch also closes a recall that is still open.
  stop();
  await expect.element(screen.getByRole("dialog")).not.toBeInTheDocument();
});

test("nothing of a recall is left when the person comes back to a tab without their notes", async () => {
  context.show({ workspace: studyPages({}, ["Peru :: Lima"]).notes });
  context.endFocus({ minutes: 25, completed: true, pages: { Note: ["b0"] } });
  await sees("Peru");
  // Stands for a tab whose person has signed out. The layer looks at the workspace again on
  // visibilitychange and closes when there is none.
  context.workspace.get = () => null;
  document.dispatchEvent(new Event("visibilitychange"));
  await expect.element(screen.getByRole("dialog")).not.toBeInTheDocument();
});
