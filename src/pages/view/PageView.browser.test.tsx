/*
 * Runs the page view in a real browser, inside a test host that holds the workspace and knows
 * which page is open. Each test opens a workspace, acts by keys, clicks or events it sends itself,
 * and then reads the page's data from the host or looks at the screen. The host is shared by the
 * helpers and tests: a new one is made before each test and closed after it. Results that arrive
 * later are polled for.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page as screen, userEvent } from "vitest/browser";
import { blockGroupType, blockMoveType } from "../../editor/blockMoveDrag.ts";
import { setPeople } from "../../model/people.ts";
import type { Block } from "../../model/records.ts";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { TestHost } from "../pageHostFixture.tsx";
import { PageToolbar } from "./PageToolbar.tsx";

// Spied on, not replaced: the toolbar still draws, and its calls can be counted.
vi.mock(import("./PageToolbar.tsx"), { spy: true });

let host: TestHost;
/**
 * The type hides that a missing element gives null, so tests wait for an element before they reach
 * for it.
 */
const find = <Found extends HTMLElement = HTMLElement>(selector: string) =>
  document.querySelector<Found>(selector) as Found;
/**
 * Waits until the element is in the document. It need not be visible.
 */
const shown = (selector: string) => expect.poll(() => document.querySelector(selector)).not.toBeNull();

beforeEach(async () => {
  // A fixed size keeps the layout the same from test to test.
  await screen.viewport(1200, 800);
  setPeople([], { id: "me", name: "Ann" });
  host = new TestHost();
});
afterEach(() => host.close());

test("writing goes from the title into the text, and draws no toolbar", async () => {
  host.open(
    workspace([page("parent"), page("p", [paragraph("b", "")], { parentId: "parent", title: "" })]),
    "p",
  );
  await shown(".page-title-input");
  await userEvent.click(find(".page-title-input"));
  // A page of that name would have none in the lists.
  await userEvent.keyboard("  ");
  // The title field passes two blanks on as an empty title.
  expect(host.page.title).toBe("");
  await userEvent.keyboard("Plan{Enter}");
  await expect.poll(() => host.page.title).toBe("Plan");
  await expect.poll(() => document.activeElement?.getAttribute("data-editable")).toBe("true");
  // The crumb has to show the new title before the calls are cleared below, or the draw that this
  // title causes could be counted as one caused by writing.
  await expect.element(screen.getByRole("button", { name: "Plan" })).toBeVisible();

  vi.mocked(PageToolbar).mockClear();
  await userEvent.keyboard("hello");
  await expect.poll(() => host.page.blocks[0]).toMatchObject({ content: "hello" });
  // Asked only after the text has reached the page, when a draw caused by it would have had its
  // chance.
  expect(PageToolbar).not.toHaveBeenCalled();

  // The text has a single line, so the caret is in its first line and the arrow leads up to the
  // title.
  await userEvent.keyboard("{ArrowUp}");
  await expect.element(screen.getByRole("textbox", { name: "Page title" })).toHaveFocus();
  // The title has one line too, so the arrow down leads on even from its start. The caret lands at
  // the start of the text, which puts the "!" before "hello".
  await userEvent.keyboard("{Home}{ArrowDown}!");
  await expect.poll(() => host.page.blocks[0]).toMatchObject({ content: "!hello" });
});

test("the Tab key indents a text, and leaves it after Escape", async () => {
  const list = (id: string): Block => ({ id, type: "bulleted", content: id });
  host.open(
    workspace([page("p", [list("one"), list("two"), { id: "table", type: "table", rows: [["cell"]] }])]),
    "p",
  );
  // The table comes last.
  await shown("[data-block-id=table] table");
  // Names the block around the focus, whichever element inside it is focused.
  const focused = () => document.activeElement?.closest<HTMLElement>("[data-block-id]")?.dataset.blockId;
  await userEvent.click(find("[data-block-id=one] .editable-text"));
  // After Escape the Tab key moves the focus instead of indenting.
  await userEvent.keyboard("{Escape}{Tab}");
  await expect.poll(focused).toBe("two");
  // A text that was reached by Tab lets the next Tab pass without another Escape, so two presses
  // lead from "two" into the tools of the table.
  await userEvent.keyboard("{Tab}{Tab}");
  await expect.element(screen.getByRole("checkbox", { name: "Header column" })).toHaveFocus();
  // An indent on the way would have put "two" inside "one" and left two blocks at the top.
  expect(host.page.blocks).toHaveLength(3);

  // Tools for selected text come first, and are no trap.
  await userEvent.click(find("[data-block-id=one] .editable-text"));
  // Selects the words of the block, which brings up the toolbar for selected text.
  await userEvent.keyboard("{Control>}a{/Control}");
  await shown(".selection-toolbar");
  await userEvent.keyboard("{Escape}{Tab}");
  await expect.element(screen.getByRole("button", { name: "Bold" })).toHaveFocus();
  // From the toolbar the same two keys lead on to the next block, not round within the tools.
  await userEvent.keyboard("{Escape}{Tab}");
  await expect.poll(focused).toBe("two");

  await userEvent.click(find("[data-block-id=two] .editable-text"));
  // A click into the text gives the Tab key back its indenting, so "two" ends up inside "one".
  await userEvent.keyboard("{Tab}");
  await expect.poll(() => host.page.blocks[0]).toMatchObject({ id: "one", children: [{ id: "two" }] });
});

test("an empty page offers beginnings until something is written", async () => {
  host.open(workspace([page("p", [paragraph("b", "")])]), "p", { onOpenTemplates: () => {} });
  const bar = screen.getByRole("toolbar", { name: "Get started with" });
  await expect.element(bar).toBeVisible();
  await bar.getByRole("button", { name: "Table" }).click();
  // The first row is checked for its three empty cells. The other two rows only have to be there.
  await expect
    .poll(() => host.page.blocks)
    .toMatchObject([{ type: "table", headerRow: true, rows: [["", "", ""], {}, {}] }]);
  await expect.element(bar).not.toBeInTheDocument();
  // The pressed button is gone with the bar, whose cleanup hands the focus to the first field of
  // the new table.
  await expect.element(screen.getByRole("textbox", { name: "Row 1, column 1" })).toHaveFocus();
});

test("a locked page can be read and left, but not changed", async () => {
  const blocks: Block[] = [
    paragraph("b", "text"),
    { id: "table", type: "table", rows: [["cell"]] },
    { id: "link", type: "page", pageId: "other" },
    { id: "toggle", type: "toggle", content: "More", open: false, children: [paragraph("inner")] },
  ];
  host.open(workspace([page("p", blocks, { locked: true }), page("other")]), "p");
  await shown('[data-block-id="b"] [data-editable]');
  // Kept as a reference: the check below asks for the very same object, not just for equal
  // content.
  const before = host.page;
  const surface = find('[data-block-id="b"] [data-editable]');
  surface.focus();
  // A letter, a new line, a deletion and a shortcut each take a different way into the text, and
  // none may change the page.
  for (const key of ["x", "{Enter}", "{Backspace}", "{Control>}{Shift>}1{/Shift}{/Control}"]) {
    await userEvent.keyboard(key);
  }
  // Browsers can also edit without a key press, as spelling corrections do, so the input event is
  // sent on its own as well.
  surface.dispatchEvent(new InputEvent("beforeinput", { bubbles: true, cancelable: true }));
  // Page links are left out here, because a click on one would leave the page. That is tried
  // further down.
  for (const control of document.querySelectorAll<HTMLElement>(".block-editor button:not(.page-link)"))
    control.click();
  expect(host.page).toBe(before);

  // The clicks above unfolded the toggle: on this screen only.
  await shown('[data-block-id="inner"] [data-editable]');
  find(".page-link").click();
  await expect.poll(() => host.pageId).toBe("other");
  host.show("p");
  await screen.getByRole("button", { name: "Locked" }).click();
  await expect.poll(() => host.page.locked).toBe(false);
  // The badge goes away once the page is unlocked, so the focus has to move on to a button that
  // stays.
  await expect.element(screen.getByRole("button", { name: "Page", exact: true })).toHaveFocus();
});

test("whoever writes on while the page is locked is told, and can copy the words", async () => {
  host.open(workspace([page("p", [paragraph("b", "")])]), "p");
  await shown('[data-block-id="b"] [data-editable]');
  await userEvent.click(find('[data-block-id="b"] [data-editable]'));
  await userEvent.keyboard("kept");
  await expect.poll(() => host.page.blocks[0]).toMatchObject({ content: "kept" });
  // The lock comes through the host while the caret is still in the text, so the writer has no
  // warning.
  host.change({ ...host.page, locked: true });
  const notice = screen.getByRole("status").filter({ hasText: "This page is read-only now" });
  await expect.element(notice).toBeVisible();
  // "losx" without its last letter and with a "t" makes "lost": the notice must follow
  // corrections, not just collect the keys.
  await userEvent.keyboard("losx{Backspace}t");
  await expect.element(notice).toHaveTextContent("What you typed since was not saved.");
  // The clipboard is replaced, so the test can read what was handed over and does not depend on
  // the browser's permission.
  const write = vi.spyOn(navigator.clipboard, "writeText").mockResolvedValue();
  await notice.getByRole("button", { name: "Copy" }).click();
  expect(write).toHaveBeenCalledWith("lost");
  await expect.element(notice).not.toBeInTheDocument();
  // The words typed since the lock were only copied; the page still has what was written before.
  expect(host.page.blocks[0]).toMatchObject({ content: "kept" });
});

test("a read-only view offers a star in place of the page menu", async () => {
  // The page is locked as well, to show that a read-only view does not offer to unlock it.
  host.open(workspace([page("p", [paragraph("b")], { locked: true })]), "p", { readOnly: true });
  await expect.element(screen.getByRole("button", { name: "Favorite" })).toBeVisible();
  await expect.element(screen.getByRole("button", { name: "Comments" })).toBeVisible();
  // The names must match exactly, or "Page" would also find buttons that only contain the word.
  for (const name of ["Page", "Locked", "Add icon"]) {
    expect(screen.getByRole("button", { name, exact: true }).query()).toBeNull();
  }
});

test("the page menu changes the look at once and counts words", async () => {
  host.open(workspace([page("Two words", [paragraph("b", "and three more")])]), "Two words");
  await screen.getByRole("button", { name: "Page", exact: true }).click();
  // The words of the title count, too: two there and three in the text.
  await expect.element(screen.getByText("Word count: 5")).toBeVisible();
  const outline = screen.getByRole("menuitemcheckbox", { name: "Table of contents" });
  // The entry is checked at first, so the click turns the outline off and the page stores false.
  await expect.element(outline).toBeChecked();
  await outline.click();
  await expect.poll(() => host.page.outline).toBe(false);
  await screen.getByRole("menuitemcheckbox", { name: "Small text" }).click();
  await expect.poll(() => find(".page-document").classList.contains("small-text")).toBe(true);
});

test("a block can be dropped on the pages above, not on its own", async () => {
  const move = vi.fn();
  const pages = [page("top"), page("p", [paragraph("b")], { parentId: "top" })];
  host.open(workspace(pages), "p", { onMoveBlockToPage: move });
  await shown(".crumb");
  // Sends a lone drop event with data of its own, so that broken data can be tried as well.
  const drop = (crumb: Element | undefined, text: string, group = "") => {
    const dataTransfer = new DataTransfer();
    dataTransfer.setData(blockMoveType, text);
    dataTransfer.setData(blockGroupType, group);
    crumb?.dispatchEvent(new DragEvent("drop", { bubbles: true, cancelable: true, dataTransfer }));
  };
  // Crumbs stand in the order of the way: the parent first, then the page itself.
  const [top, own] = document.querySelectorAll(".crumb");
  // The block claims to come from "q", so the check for a block's own page would let it through.
  // It is the lack of drop handlers on the current crumb that stops it.
  drop(own, '{"blockId":"b","pageId":"q"}');
  // Neither text that is not JSON nor a block without its page counts as a move.
  drop(top, "no json");
  drop(top, '{"blockId":"b"}');
  expect(move).not.toHaveBeenCalled();
  drop(top, '{"blockId":"b","pageId":"p"}');
  expect(move).toHaveBeenCalledExactlyOnceWith("b", "p", "top");
  move.mockClear();
  // With a group, the callback runs once for each block in it, in order, and all are taken from
  // the page named in the first data.
  drop(top, '{"blockId":"b","pageId":"p"}', '["a","b"]');
  expect(move.mock.calls).toEqual([
    ["a", "p", "top"],
    ["b", "p", "top"],
  ]);
});

test("comments are written, resolved and counted", async () => {
  host.open(workspace([page("p", [paragraph("b")])]), "p");
  await screen.getByRole("button", { name: "Page", exact: true }).click();
  await screen.getByRole("menuitem", { name: /Comments/ }).click();
  await expect.element(screen.getByText("No open comments on this page.")).toBeVisible();
  // Blanks alone send nothing, and Shift with Enter breaks the line. So three presses of plain
  // Enter leave only two comments, the first of them with two lines.
  await userEvent.keyboard("  {Enter}First{Shift>}{Enter}{/Shift}line{Enter}Second{Enter}");
  await expect.poll(() => host.page.comments?.map(({ text }) => text)).toEqual(["First\nline", "Second"]);
  await screen.getByRole("button", { name: "Resolve" }).first().click();
  await expect.poll(() => host.page.comments?.[0]?.resolved).toBe(true);
  // One of the two is resolved, and only the open one is counted.
  await expect.poll(() => find(".comments-count")?.textContent).toBe("1");
  await screen.getByRole("button", { name: "Show resolved" }).click();
  await expect.element(screen.getByRole("button", { name: "Reopen" })).toBeInTheDocument();
});

test("a comment that was not sent waits, also while another page is open", async () => {
  host.open(workspace([page("p", [paragraph("b")]), page("q", [paragraph("c")])]), "p");
  // The wait for the focus matters: keys sent before it would not go into the comment field.
  const openComments = async () => {
    await userEvent.keyboard("{Control>}{Shift>}m{/Shift}{/Control}");
    await expect.element(screen.getByRole("textbox", { name: "Add a comment" })).toHaveFocus();
  };
  const field = () => find<HTMLTextAreaElement>(".comment-field textarea").value;
  await shown(".page-title-input");
  await openComments();
  // Escape closes the comments with the text unsent, and opening them again brings it back.
  await userEvent.keyboard("Half a thou{Escape}");
  await openComments();
  expect(field()).toBe("Half a thou");
  host.show("q");
  await shown('[data-block-id="c"]');
  await openComments();
  // Unsent text belongs to its page, so the other page starts with an empty field.
  expect(field()).toBe("");
  host.show("p");
  await shown('[data-block-id="b"]');
  await openComments();
  // The rest is typed without moving the caret. "Half a thou" and "ght" only join to the right
  // word if the caret stands at the end of the restored text.
  await userEvent.keyboard("ght{Enter}");
  await expect.poll(() => host.page.comments?.map(({ text }) => text)).toEqual(["Half a thought"]);
  // Once the comment is sent, nothing of it waits in the field.
  expect(field()).toBe("");
});

test.each([true, false])("select all means the page where no text is written, locked %s", async (locked) => {
  host.open(workspace([page("p", [paragraph("one"), paragraph("two")], { locked })]), "p");
  await shown('[data-block-id="two"]');
  // Only a locked page is clicked first. On one that can be edited, the click would put the caret
  // into a text, and the shortcut would mean that text alone.
  if (locked) await userEvent.click(find('[data-block-id="two"] .editable-text'));
  await userEvent.keyboard("{Control>}a{/Control}");
  await expect.poll(() => document.querySelectorAll(".marquee-highlighted").length).toBe(2);
  // The blocks are marked as blocks, so the browser has no text selected.
  expect(document.getSelection()?.toString()).toBe("");
  // Both blocks are marked now, yet neither deleting nor typing over them may change a locked
  // page.
  if (locked) await userEvent.keyboard("{Backspace}x");
  expect(host.page.blocks).toHaveLength(2);
});

test("the icon moves along the page and grows, and a click opens its picker", async () => {
  host.open(workspace([page("p", [paragraph("b")], { icon: "🌊" })]), "p");
  await shown(".icon-box");
  find(".icon-box").focus();
  await userEvent.keyboard("{Shift>}{ArrowUp}{/Shift}");
  await expect.poll(() => host.page.iconSize).toBe(124);
  const before = host.page.iconX ?? 0;
  await userEvent.keyboard("{Shift>}{ArrowRight}{/Shift}");
  // Compared loosely, as sums of such fractions are not exact in floating point.
  await expect.poll(() => host.page.iconX).toBeCloseTo(before + 0.05);
  // Moving and resizing by keys must not count as the click that opens the picker.
  expect(document.querySelector(".icon-picker")).toBeNull();
  await userEvent.click(find(".icon-box"));
  await screen.getByRole("button", { name: "Remove" }).click();
  await expect.poll(() => host.page.icon).toBe("");
});

test("a chosen cover replaces the position of the last one", async () => {
  const cover = "data:image/gif;base64,R0lGODlhAQABAAAAACw=";
  host.open(workspace([page("p", [paragraph("b")], { cover, coverPosition: { x: 1, y: 2 } })]), "p");
  await shown(".page-cover");
  await screen.getByRole("button", { name: "Reposition" }).click();
  const moved = screen.getByRole("group", { name: /^Reposition cover/ });
  // The arrow keys go to whatever has the focus, so the test waits until the group for moving has
  // it.
  await expect.element(moved).toHaveFocus();
  await userEvent.keyboard("{ArrowRight}{Escape}");
  await expect.element(moved).not.toBeInTheDocument();
  await screen.getByRole("button", { name: "Reposition" }).click();
  await expect.element(moved).toHaveFocus();
  // Shift makes a larger step: one press takes y from 2 to 12.
  await userEvent.keyboard("{Shift>}{ArrowDown}{/Shift}{ArrowRight}");
  await screen.getByRole("button", { name: "Save position" }).click();
  await expect.poll(() => host.page.coverPosition).toEqual({ x: 3, y: 12 });
  await screen.getByRole("button", { name: "Change cover" }).click();
  await screen.getByRole("button", { name: "Use gradient cover" }).first().click();
  await expect.poll(() => host.page.cover).toMatch(/^linear-gradient/);
  // The position belonged to the old picture, so it is removed along with it. A gradient has
  // nothing to move, which is why the button goes away, too.
  expect(host.page).not.toHaveProperty("coverPosition");
  expect(screen.getByRole("button", { name: "Reposition" }).query()).toBeNull();

  // Name and content are the same in each call, so only the type can decide whether the file is
  // taken.
  const choose = (type: string) =>
    userEvent.upload(find('input[accept*=".webp"]'), new File(["GIF89a"], "picture", { type }));
  await screen.getByRole("button", { name: "Change cover" }).click();
  await screen.getByRole("tab", { name: "Upload" }).click();
  await choose("text/plain");
  await expect.element(screen.getByRole("alert")).toHaveTextContent("Choose a PNG");
  await choose("image/gif");
  await expect.poll(() => host.page.cover).toMatch(/^data:image\/gif/);
  // A new picture starts in the middle, not where the first cover had been moved to.
  expect(host.page.coverPosition).toEqual({ x: 50, y: 50 });
  expect(document.querySelector(".cover-picker")).toBeNull();
});

test("tables of contents and the outline read like the headings, and open the toggles around them", async () => {
  // The date is a mention inside the text, which lets the test tell the shown words from their
  // stored form.
  const heading: Block = { id: "inner", type: "heading2", content: "On @[date:2026-12-24]" };
  const inner: Block = { id: "deep", type: "toggle", content: "", open: false, children: [heading] };
  const outer: Block = { id: "outer", type: "toggle", content: "More", open: false, children: [inner] };
  const top: Block = { id: "top", type: "heading1", content: "Top" };
  // The list within the text and the outline beside it have to pass the same steps.
  for (const list of ["Table of contents", "On this page"]) {
    host.open(workspace([page("p", [{ id: "toc", type: "toc" }, top, outer])]), "p");
    const entry = screen.getByRole("navigation", { name: list }).getByRole("button").last();
    // "On " must not be followed by "@": the entry shows the date as it reads in the heading, not
    // its source.
    await expect.element(entry).toHaveTextContent(/^On (?!@)/);
    (entry.element() as HTMLElement).click();
    // The heading lies inside two folded toggles, so both have to open before it can be marked.
    await shown("[data-block-id=inner].search-target");
    // A new host for each list, so that toggles opened in the first round can't help the second.
    // The last host is closed after the test.
    host.close();
    host = new TestHost();
  }
});

test("the outline follows the page and leads to its headings", async () => {
  const heading = (id: string): Block => ({ id, type: "heading1", content: id });
  // Forty paragraphs under each heading make the page far longer than the window, so the two
  // headings can't be in view together.
  const lines = (name: string) =>
    Array.from({ length: 40 }, (_unused, index) => paragraph(`${name}${index}`));
  host.open(workspace([page("p", [heading("One"), ...lines("a"), heading("Two"), ...lines("b")])]), "p");
  await shown(".page-outline");
  const current = () => find('[aria-current="location"]')?.textContent;
  expect(current()).toBe("One");
  // The last entry is "Two". The click has to scroll there, and the mark of the current heading
  // has to follow.
  find<HTMLButtonElement>(".page-outline nav button:last-child").click();
  await expect.poll(current).toBe("Two");
});
