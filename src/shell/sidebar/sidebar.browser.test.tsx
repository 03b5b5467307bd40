/*
 * Drives the sidebar in a real browser with clicks, keys and drag events, and checks the drawn
 * tree, the panels and the workspace data behind them. A small host component keeps the workspace
 * in React state and applies the real model operations, so an edit travels from the sidebar
 * through the model and back into the tree. After each render the host publishes its state to two
 * module variables, through which tests read and change the workspace. Tests poll where a render
 * has to finish first.
 */
import { useEffect, useState } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { page as screen, userEvent } from "vitest/browser";
import { movePage } from "../../model/operations/movePage.ts";
import { renamePage } from "../../model/operations/pages.ts";
import { deleteForever, moveToTrash, restoreFromTrash } from "../../model/operations/trash.ts";
import type { Workspace } from "../../model/records.ts";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { CloudLockedContext } from "../gate/cloudLock.ts";
import { hideShell, showInShell, testTeam } from "../shellFixture.tsx";
import { Sidebar, type SidebarProps } from "./Sidebar.tsx";
import { WorkspaceHome } from "./SidebarFooter.tsx";
import { WorkspaceSwitcher } from "./WorkspaceSwitcher.tsx";

// The switcher stores the personal name in localStorage, so without clearing it a name from one
// test would turn up in the next.
afterEach(() => {
  hideShell();
  localStorage.clear();
});

/**
 * Beta has two children for the folding and moving tests. Gamma holds a link to Beta two, which is
 * not its child, and a plain paragraph; the drag tests address these blocks by the ids "link" and
 * "text".
 */
const start = workspace([
  page("Alpha"),
  page("Beta"),
  page("Beta one", [], { parentId: "Beta", createdAt: 1 }),
  page("Beta two", [], { parentId: "Beta", createdAt: 2 }),
  page("Gamma", [{ id: "link", type: "page", pageId: "Beta two" }, paragraph("text")]),
]);

/**
 * The workspace as last rendered, set by the effect in Screen. It lags behind an action until
 * React has committed, hence the polling.
 */
let current: Workspace;
/**
 * The state setter of the mounted Screen, for edits that do not come from the sidebar.
 */
let change: (edit: (workspace: Workspace) => Workspace) => void;

/**
 * Mounts the sidebar with mocks for the actions that the host does not carry out. Values in given
 * win over the mocks, so a handler replaced that way leaves its returned mock uncalled.
 */
function show(first: Workspace = start, given: Partial<SidebarProps> = {}) {
  const actions = {
    onCreatePage: vi.fn(),
    onOpenAddNew: vi.fn(),
    onOpenPageIn: vi.fn(),
    onDuplicatePage: vi.fn(),
    onSaveAsTemplate: vi.fn(),
    onMoveTo: vi.fn(),
    onMoveBlockToPage: vi.fn(),
    onEmptyTrash: vi.fn(),
    onCreateTemplate: vi.fn(),
    onCopyTemplateTo: vi.fn(),
    onUseForRows: vi.fn(),
  };
  showInShell(<Screen first={first} actions={{ ...actions, ...given }} />);
  return actions;
}

type GivenProps = Partial<SidebarProps> & Pick<SidebarProps, "onOpenPageIn" | "onDuplicatePage" | "onMoveTo">;

function Screen({ first, actions }: { first: Workspace; actions: GivenProps }) {
  const [open, setOpen] = useState(first);
  // A test can start with a page already open by giving selectedPageId; later selections are kept
  // here.
  const [selected, select] = useState(actions.selectedPageId ?? "");
  // Runs after the commit, so a test that sees a new current also has the matching tree on the
  // page.
  useEffect(() => {
    current = open;
    change = setOpen;
  }, [open]);
  // The host's own handlers come first and the given actions are spread last, so a test can
  // replace any of them. The cast stands in for the props that a test leaves out.
  const props = {
    onSelect: select,
    onRenamePage: (id, title) => setOpen((now) => renamePage(now, id, title)),
    onMovePage: (id, parentId, beforeId) => setOpen((now) => movePage(now, id, parentId, beforeId)),
    onDeletePage: (id) => setOpen((now) => moveToTrash(now, id)),
    onRestorePage: (id) => setOpen((now) => restoreFromTrash(now, id)),
    onDeleteForever: (id) => setOpen((now) => deleteForever(now, id)),
    ...actions,
  } as SidebarProps;
  return <Sidebar {...props} workspace={open} selectedPageId={selected} />;
}

/**
 * Exact, because "Beta" would otherwise match "Beta one" and "Beta two" as well.
 */
const row = (name: string) => screen.getByRole("treeitem", { name, exact: true });
/**
 * Reads the tree as text in document order, with two spaces for each level below the first: a page
 * at level 2 gives "  Beta one". One comparison thus checks order and nesting. It shows page ids,
 * so renaming does not change it.
 */
const rows = () =>
  [...document.querySelectorAll<HTMLElement>('[role="treeitem"]')].map(
    (item) => "  ".repeat(Number(item.ariaLevel) - 1) + item.dataset.pageId,
  );

test("a click opens a page and its branch, a middle click opens a tab", async () => {
  const { onOpenPageIn } = show();
  await row("Beta").click();
  await expect.poll(rows).toEqual(["Alpha", "Beta", "  Beta one", "  Beta two", "Gamma"]);
  await expect.element(row("Beta")).toHaveAttribute("aria-selected", "true");
  // The second click on the page that is already open folds its branch again.
  await row("Beta").click();
  await expect.poll(rows).toEqual(["Alpha", "Beta", "Gamma"]);
  await row("Gamma").click({ button: "middle" });
  // Control with a click counts as a middle click, so the same call is expected twice.
  await row("Gamma").click({ modifiers: ["Control"] });
  expect(onOpenPageIn.mock.calls).toEqual([
    ["Gamma", "tab"],
    ["Gamma", "tab"],
  ]);
});

test("the keyboard walks the tree, renames and opens the menu", async () => {
  show();
  await expect.element(row("Alpha")).toBeVisible();
  document.querySelector<HTMLElement>('[role="tree"]')?.focus();
  // Down goes from Alpha to Beta, the first Right unfolds Beta, the second steps to Beta one, and
  // F2 starts renaming there.
  await userEvent.keyboard("{ArrowDown}{ArrowRight}{ArrowRight}{F2}");
  const field = screen.getByRole("textbox", { name: "Page title" });
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard("First{Enter}");
  await expect.element(row("First")).toHaveFocus();
  await userEvent.keyboard("{F2}");
  await expect.element(field).toHaveFocus();
  // Escape drops the typed text, so the title has to stay "First". The page is still looked up by
  // its id, "Beta one", which renaming leaves alone.
  await userEvent.keyboard("Other{Escape}");
  await expect.element(row("First")).toHaveFocus();
  expect(current.pages["Beta one"]?.title).toBe("First");
  await userEvent.keyboard("{F2}");
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard("Last");
  // Leaving the page has to save a title that is still being typed, without waiting for Enter.
  window.dispatchEvent(new PageTransitionEvent("pagehide"));
  await expect.poll(() => current.pages["Beta one"]?.title).toBe("Last");
  await userEvent.keyboard("{Enter}");
  // The first Left goes from the child to its parent Beta, the second folds Beta, which keeps the
  // focus.
  await userEvent.keyboard("{ArrowLeft}{ArrowLeft}");
  await expect.poll(rows).toEqual(["Alpha", "Beta", "Gamma"]);
  await expect.element(row("Beta")).toHaveFocus();
});

/** Drags with real drag data from one element to a height of another. */
function drag(types: Record<string, string>, target: Element, share = 0.5): void {
  // A real DataTransfer, so the handlers can read both the list of types and the text as they
  // would in a drag by hand.
  const data = new DataTransfer();
  for (const [type, text] of Object.entries(types)) data.setData(type, text);
  const { left, top, height } = target.getBoundingClientRect();
  // share picks the height within the target: 0 is its top edge, 0.5 the middle. For a row 30
  // high, 0.1 lands 3 below the top.
  const place = { clientX: left + 20, clientY: top + height * share, dataTransfer: data, bubbles: true };
  // Cancelable, since a drop target accepts a drag by preventing the default. The drop is sent in
  // any case, so a refusal has to hold in the drop handler too.
  target.dispatchEvent(new DragEvent("dragover", { ...place, cancelable: true }));
  target.dispatchEvent(new DragEvent("drop", { ...place, cancelable: true }));
}
const pageType = "application/norvi-page";
const blockType = "application/norvi-block-move";

test("pages move where they are let go, and nowhere when a row refuses them", async () => {
  const { onMoveBlockToPage } = show();
  await row("Beta").click();
  const element = (name: string) => row(name).element();
  // Near the top of a row means before it: Gamma becomes a child of Beta, ahead of Beta two.
  drag({ [pageType]: "Gamma" }, element("Beta two"), 0.1);
  await expect.poll(rows).toEqual(["Alpha", "Beta", "  Beta one", "  Gamma", "  Beta two"]);

  const before = current;
  // Three drops that have to be refused: a page into its own child, a page onto itself, and a link
  // block onto the page that already holds it.
  drag({ [pageType]: "Beta" }, element("Beta one"));
  drag({ [pageType]: "Beta two" }, element("Beta two"));
  drag({ [blockType]: '{"blockId":"link","pageId":"Gamma"}' }, element("Gamma"));
  // Compares identity, so even an equal copy of the workspace would count as a change.
  expect(current).toBe(before);
  expect(onMoveBlockToPage).not.toHaveBeenCalled();

  // A text block has no place between pages, so even at the top edge of a row it goes into that
  // page.
  drag({ [blockType]: '{"blockId":"text","pageId":"Gamma"}' }, element("Alpha"), 0.05);
  expect(onMoveBlockToPage).toHaveBeenCalledExactlyOnceWith("text", "Gamma", "Alpha");
});

test("free space takes a page, or the page of a dragged link, to the top level", async () => {
  show();
  await expect.element(row("Gamma")).toBeVisible();
  const list = document.querySelector(".sidebar-scroll") as Element;
  // Plain text has nowhere to go in free space and is ignored. The link dropped next moves the
  // page it points to, Beta two, to the end of the top level.
  drag({ [blockType]: '{"blockId":"text","pageId":"Gamma"}' }, list, 0.9);
  drag({ [blockType]: '{"blockId":"link","pageId":"Gamma"}' }, list, 0.9);
  await expect.poll(rows).toEqual(["Alpha", "Beta", "Gamma", "Beta two"]);
  // A page that is already at the top level moves to its end.
  drag({ [pageType]: "Alpha" }, list, 0.9);
  await expect.poll(rows).toEqual(["Beta", "Gamma", "Beta two", "Alpha"]);
});

test("writing in a page leaves the tree as it is drawn", async () => {
  show();
  await expect.element(row("Gamma")).toBeVisible();
  const seen = vi.fn();
  // Watches each kind of change below the list, so even an attribute written anew would be
  // noticed.
  const observer = new MutationObserver(seen);
  const tree = document.querySelector(".sidebar-scroll") as Element;
  observer.observe(tree, { subtree: true, childList: true, characterData: true, attributes: true });
  change((now) => {
    // Replaces the page object, its blocks and its time, but leaves title, icon and parent alone,
    // which is what typing in a page amounts to here.
    const written = {
      ...(now.pages.Gamma as (typeof now.pages)[string]),
      blocks: [paragraph("new")],
      updatedAt: 9,
    };
    return { ...now, pages: { ...now.pages, Gamma: written } };
  });
  // Waits until the edit has been rendered; without this the next check would pass simply because
  // nothing had happened yet.
  await expect.poll(() => current.pages.Gamma?.updatedAt).toBe(9);
  expect(seen).not.toHaveBeenCalled();
  observer.disconnect();
});

test("a ring of parents is shown once and can be opened", async () => {
  // Each page names the other as its parent, so neither hangs below a top-level page. The tree
  // still has to show them, and unfolding B must not list A again beneath it.
  show(workspace([page("A", [], { parentId: "B" }), page("B", [], { parentId: "A" })]));
  await row("A").click();
  await row("B").click();
  await expect.poll(rows).toEqual(["A", "  B"]);
});

test("the trash finds, restores and deletes for good only after a question", async () => {
  const report = page("Monthly report");
  const withChild = workspace([
    page("Alpha"),
    report,
    page("Part", [], { parentId: report.id }),
    page("Other"),
  ]);
  // Deletes Other first, then the report, which takes its child along. That makes two entries in
  // the trash, not three.
  show(moveToTrash(moveToTrash(withChild, "Other"), report.id));
  await screen.getByRole("button", { name: "Trash" }).click();
  await screen.getByRole("searchbox").fill(" REPORT ");
  await expect.element(screen.getByText("· with 1 subpage")).toBeVisible();
  await screen.getByRole("button", { name: "Restore" }).click();
  await expect.element(row("Monthly report")).toBeVisible();
  // Other is still in the trash but does not match the query, so the text is the one for a failed
  // search and not the one for an empty trash.
  await expect.element(screen.getByText("No pages match")).toBeVisible();

  await screen.getByRole("searchbox").fill("");
  await screen.getByRole("button", { name: "Delete forever" }).click();
  await screen.getByRole("button", { name: "Cancel" }).click();
  expect(current.trash).toHaveLength(1);
  await screen.getByRole("button", { name: "Delete forever" }).click();
  // Looks inside the dialog, because the button in the row carries the same words.
  await screen.getByRole("dialog", { name: "Delete “Other” forever?" }).getByText("Delete forever").click();
  await expect.element(screen.getByText("Deleted pages appear here")).toBeVisible();
  await userEvent.keyboard("{Escape}");
  await expect.element(screen.getByRole("searchbox")).not.toBeInTheDocument();
});

test("templates stand in their own panel by title; a reader can only open them", async () => {
  const templates = [page("beta", [], { template: true }), page("Alpha", [], { template: true })];
  const { pages, rootPageIds } = workspace([page("Home")]);
  // Puts the templates among the pages but keeps just Home as a root, so the tree and the panel
  // can be told apart.
  const given = { ...workspace(templates), rootPageIds, pages: { ...pages, ...workspace(templates).pages } };
  // Copy targets are given on purpose: read-only mode has to hide copying even when there is
  // somewhere to copy to.
  show(given, { readOnly: true, copyTargets: [{ id: "x", label: "Elsewhere" }], onShareTemplate: () => {} });
  await expect.poll(rows).toEqual(["Home"]);
  await screen.getByRole("button", { name: "Templates 2" }).click();
  const panel = screen.getByRole("dialog", { name: "Templates" });
  await expect.element(panel).toBeVisible();
  // Icon buttons are read by their label, and the title buttons, which have none, by their text.
  // The result shows Alpha before beta although they were given the other way round.
  const names = panel
    .getByRole("button")
    .all()
    .map((button) => button.element().ariaLabel ?? button.element().textContent);
  expect(names).toEqual(["Alpha", "Copy template link", "beta", "Copy template link"]);
});

test("the switcher keeps the personal name for the time when a team is open", async () => {
  // This first render has no team open, so the switcher stores "Home" as the personal name.
  show({ ...start, name: "Home" });
  await expect.element(screen.getByRole("button", { name: /Home/ })).toBeVisible();
  const switchTo = vi.fn();
  const team = testTeam("member");
  // Renders again with a team open. The name "Home" now appears nowhere in the given data and can
  // come just from storage.
  showInShell(
    <Sidebar {...({ workspace: { ...start, name: "Design" }, selectedPageId: "" } as SidebarProps)} />,
    {
      teams: [team],
      activeTeam: team,
      activeId: team.id,
      switchTo,
    },
  );
  await screen.getByRole("button", { name: /Design/ }).click();
  await expect.element(screen.getByRole("menuitem", { name: "Invite members" })).not.toBeInTheDocument();
  // Picking the workspace that is already open closes the menu without a switch, so the button has
  // to be pressed again for the next choice.
  await screen.getByRole("menuitemradio", { name: /Design/ }).click();
  expect(switchTo).not.toHaveBeenCalled();
  await screen.getByRole("button", { name: /Design/ }).click();
  await screen.getByRole("menuitemradio", { name: /Home/ }).click();
  expect(switchTo).toHaveBeenCalledExactlyOnceWith("personal");
});

// The first value locks the cloud copy, the second is the text of the home part, the third that of
// the switcher.
test.each([
  [false, "Synced to your cloud", "Private · synced"],
  [true, "Cloud sync is locked", "Private"],
])("with the cloud copy locked (%s) the sidebar says: %s", async (isLocked, home, kind) => {
  const cloudTeam = testTeam("owner", { kind: "personal", encrypted: true });
  showInShell(
    <CloudLockedContext value={isLocked}>
      <WorkspaceSwitcher workspaceName="Mine" />
      <WorkspaceHome />
    </CloudLockedContext>,
    { cloudTeam },
  );
  await expect.element(screen.getByText(home)).toBeVisible();
  // Exact, or "Private" would also be found inside "Private · synced".
  await expect.element(screen.getByText(kind, { exact: true })).toBeVisible();
});

test("the sidebar shows where the open page is, also when its branch is folded", async () => {
  // Enough pages that Page 155 lies far below the visible part, so being in the viewport proves
  // that the list was scrolled.
  const many = Array.from({ length: 160 }, (_, index) => page(`Page ${index}`));
  const deep = page("Deep", [], { parentId: "Page 155" });
  show(workspace([...many, deep]), { selectedPageId: "Deep" });
  // Deep is not drawn while its branch is folded, so the nearest drawn ancestor carries the mark.
  // Unfolding the branch hands the selection to Deep's own row and takes the mark away.
  await expect.element(row("Page 155")).toHaveAttribute("data-hides-selected");
  await expect.element(row("Page 155")).toBeInViewport();
  await row("Page 155").getByRole("button", { name: "Show subpages" }).click();
  await expect.element(row("Deep")).toHaveAttribute("aria-selected", "true");
  await expect.element(row("Page 155")).not.toHaveAttribute("data-hides-selected");
});

test("arrows move in the tree, and leave those with Alt to the way back", async () => {
  show();
  await row("Beta").click();
  // Without Alt, Left would fold Beta and Down would move on. Focus still on Beta and five rows
  // show that neither happened.
  await userEvent.keyboard("{Alt>}{ArrowLeft}{ArrowDown}{/Alt}");
  await expect.element(row("Beta")).toHaveFocus();
  expect(rows()).toHaveLength(5);
  await userEvent.keyboard("{ArrowDown}");
  await expect.element(row("Beta one")).toHaveFocus();
});

test.each(["ltr", "rtl"])(
  "in %s colleagues have their room beside a title whichever way it reads",
  async (dir) => {
    document.documentElement.dir = dir;
    show(
      workspace([
        page("A title that is much longer than the sidebar is wide"),
        page("عنوان أطول بكثير من عرض الشريط الجانبي كله"),
      ]),
    );
    await expect.poll(() => document.querySelectorAll('[role="treeitem"]').length).toBe(2);
    const free = [...document.querySelectorAll<HTMLElement>('[role="treeitem"]')].map((item) => {
      // Asks for the room of two faces through the CSS variable, without needing colleagues in the
      // test.
      item.style.setProperty("--faces", "2");
      const [title, actions] = [".tree-title", ".tree-actions"].map((part) =>
        item.querySelector(part)?.getBoundingClientRect(),
      );
      if (!title || !actions) throw new Error("The row has no title");
      // Measures the gap at the side where the actions stand: right of the title in ltr, left of
      // it in rtl. A title ending at 150 with actions starting at 200 gives 50, and an overlap
      // would give a negative number.
      return dir === "ltr" ? actions.left - title.right : title.left - actions.right;
    });
    // Set back before the checks, so a failing one does not leave the next test in the wrong
    // direction.
    document.documentElement.dir = "";
    for (const room of free) expect(room).toBeGreaterThanOrEqual(40);
  },
);
