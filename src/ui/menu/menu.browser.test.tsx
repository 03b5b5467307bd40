/*
 * Runs menus and dialogs in a real browser to check where they stand and where the focus goes. The
 * first cases only pass numbers to menuPosition; the others render through show(), act with clicks
 * and keys, and wait for the outcome. Small components between the tests hold the open state,
 * since swapping, stacking or removing layers is what moves the focus. The rendered tree is taken
 * down after each test, so that no layer stays open for the next.
 */
import { useRef, useState } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, describe, expect, onTestFinished, test, vi } from "vitest";
import { cdp, page, userEvent } from "vitest/browser";
import { Dialog } from "../dialog/Dialog.tsx";
import { TextField } from "../fields/TextField.tsx";
import { FloatingMenu } from "./FloatingMenu.tsx";
import { MenuItem } from "./MenuItem.tsx";
import { menuPosition } from "./placeMenu.ts";

let root: Root | undefined;
let host: HTMLElement | undefined;
/**
 * Keeps only the latest root and host for the cleanup, so a second call in one test would leave
 * the first tree on the page. Rendering is not finished on return; tests must wait for an element
 * before they measure it.
 */
function show(element: React.ReactNode): void {
  host = document.body.appendChild(document.createElement("div"));
  root = createRoot(host);
  root.render(element);
}
// Unmounts before the host goes, so that effects clean up while their elements are still in the
// document. The optional calls serve the menuPosition cases, which render nothing.
afterEach(() => {
  root?.unmount();
  host?.remove();
});

const view = { width: 800, height: 600 };
const box = (left: number, top: number) => ({ left, top, right: left + 40, bottom: top + 20 });

// With a margin of 8 and a gap of 4, a box ending at 120 puts the menu at 124. Under box(100, 500)
// it would reach 524 + 300 = 824, past 592, so it goes above: 500 - 4 - 300 = 196. A height of 500
// fits neither way at 300 and is pushed up to 600 - 8 - 500 = 92. Sideways, 340 - 200 gives 140,
// and 700 is held back to 800 - 8 - 200 = 592.
test.each([
  ["below its anchor", box(100, 100), { width: 200, height: 300 }, false, { left: 100, top: 124 }],
  [
    "above when there is no room below",
    box(100, 500),
    { width: 200, height: 300 },
    false,
    { left: 100, top: 196 },
  ],
  ["inside when it fits nowhere", box(100, 300), { width: 200, height: 500 }, false, { left: 100, top: 92 }],
  ["in line with the other edge", box(300, 100), { width: 200, height: 50 }, true, { left: 140, top: 124 }],
  ["never past the side", box(700, 100), { width: 200, height: 50 }, false, { left: 592, top: 124 }],
])("a menu stands %s", (_name, anchor, menu, toRight, place) => {
  expect(menuPosition(anchor, menu, view, toRight)).toEqual(place);
});

test("a menu whose button is hidden stands in the upper corner where such buttons are", async () => {
  // The button is never put into the document, so it has no client rects, and anchorBoxOf answers
  // with a box that ends 2 * 8 = 16 px before the window's right edge.
  const anchorRef = { current: document.createElement("button") };
  show(
    <FloatingMenu anchorRef={anchorRef} align="right" onClose={() => {}}>
      <MenuItem label="Copy" onSelect={() => {}} />
    </FloatingMenu>,
  );
  await expect.element(page.getByRole("menu")).toBeVisible();
  const { top, right } = page.getByRole("menu").element().getBoundingClientRect();
  expect([top > 0, window.innerWidth - right]).toEqual([true, 16]);
});

test("a menu takes the focus at once also where nothing is to move", async () => {
  const setMotion = (value: string) =>
    cdp().send("Emulation.setEmulatedMedia", { features: [{ name: "prefers-reduced-motion", value }] });
  // Registered before the change, so that the emulated preference is lifted even when the test
  // fails.
  onTestFinished(() => void setMotion(""));
  await setMotion("reduce");
  show(
    <FloatingMenu anchorBox={box(100, 100)} role="dialog" onClose={() => {}}>
      <input data-autofocus aria-label="Request" />
    </FloatingMenu>,
  );
  await expect.element(page.getByRole("textbox")).toHaveFocus();
});

/**
 * The menu stays mounted under the dialog, as it is drawn for both open states, and closing the
 * dialog leads back to "menu", not to null. Picking Copy, Move or Delete changes no state here, so
 * the menu stays open.
 */
function PageWithMenu({ onPick }: { onPick(label: string): void }) {
  const [open, setOpen] = useState<"menu" | "dialog" | null>(null);
  const anchor = useRef<HTMLButtonElement>(null);
  return (
    <>
      <button ref={anchor} type="button" onClick={() => setOpen("menu")}>
        Open
      </button>
      {open && (
        <FloatingMenu anchorRef={anchor} onClose={() => setOpen(null)}>
          {["Copy", "Move", "Delete"].map((label) => (
            <MenuItem key={label} label={label} onSelect={() => onPick(label)} />
          ))}
          <MenuItem label="Rename" onSelect={() => setOpen("dialog")} />
        </FloatingMenu>
      )}
      {open === "dialog" && (
        <Dialog title="Rename" onClose={() => setOpen("menu")}>
          <TextField label="Name" />
        </Dialog>
      )}
    </>
  );
}

/**
 * Here the menu is removed in the same update that mounts the dialog, so the entry that had the
 * focus no longer exists when the dialog closes.
 */
function MenuBeforeDialog() {
  const [open, setOpen] = useState<"menu" | "dialog" | null>(null);
  return (
    <>
      <button type="button" onClick={() => setOpen("menu")}>
        Open
      </button>
      {open === "menu" && (
        <FloatingMenu anchorBox={box(10, 40)} onClose={() => setOpen(null)}>
          <MenuItem label="Rename" onSelect={() => setOpen("dialog")} />
        </FloatingMenu>
      )}
      {open === "dialog" && (
        <Dialog title="Rename" onClose={() => setOpen(null)}>
          <TextField label="Name" />
        </Dialog>
      )}
    </>
  );
}

describe("a menu", () => {
  test("is walked with arrows and letters, and gives the focus back", async () => {
    const onPick = vi.fn();
    show(<PageWithMenu onPick={onPick} />);
    await page.getByRole("button", { name: "Open" }).click();
    await expect.element(page.getByRole("menuitem", { name: "Copy" })).toHaveFocus();
    // From Copy, two steps down reach Delete. The letter m then finds Move, one step up is Copy,
    // and the next wraps round to Rename, whose Enter opens the dialog.
    await userEvent.keyboard("{ArrowDown}{ArrowDown}{Enter}m{Enter}{ArrowUp}{ArrowUp}{Enter}");
    expect(onPick.mock.calls.flat()).toEqual(["Delete", "Move"]);
    await expect.element(page.getByRole("dialog")).toBeVisible();
  });

  test("closes on Escape only when nothing lies over it", async () => {
    show(<PageWithMenu onPick={() => {}} />);
    await page.getByRole("button", { name: "Open" }).click();
    await page.getByRole("menuitem", { name: "Rename" }).click();
    // The looser match ignores case and accepts parts, so without exact "Name" would also fit
    // "Rename".
    await expect.element(page.getByLabelText("Name", { exact: true })).toHaveFocus();
    await userEvent.keyboard("{Escape}");
    await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
    await expect.element(page.getByRole("menu")).toBeVisible();
    await userEvent.keyboard("{Escape}");
    await expect.element(page.getByRole("menu")).not.toBeInTheDocument();
    await expect.element(page.getByRole("button", { name: "Open" })).toHaveFocus();
  });

  test("that a dialog took the place of gets the focus back through its button", async () => {
    show(<MenuBeforeDialog />);
    await page.getByRole("button", { name: "Open" }).click();
    await userEvent.keyboard("{Enter}");
    await expect.element(page.getByLabelText("Name", { exact: true })).toHaveFocus();
    await userEvent.keyboard("{Escape}");
    await expect.element(page.getByRole("button", { name: "Open" })).toHaveFocus();
  });
});

/**
 * Choosing Blue removes both the menu and the button that opened it. The group's tabIndex of -1
 * lets a script focus it, though Tab does not stop there.
 */
function OnlyOnce() {
  const [step, setStep] = useState<"before" | "asking" | "done">("before");
  return (
    <div role="group" tabIndex={-1} aria-label="Page">
      {step !== "done" && (
        <button type="button" onClick={() => setStep("asking")}>
          Add cover
        </button>
      )}
      {step === "asking" && (
        <FloatingMenu anchorBox={box(10, 40)} onClose={() => setStep("before")}>
          <MenuItem label="Blue" onSelect={() => setStep("done")} />
        </FloatingMenu>
      )}
    </div>
  );
}

test("a button that goes away with its menu leaves the focus to what it stood in", async () => {
  show(<OnlyOnce />);
  await page.getByRole("button", { name: "Add cover" }).click();
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByRole("group", { name: "Page" })).toHaveFocus();
});

// Radio buttons of one name are a single Tab stop, the checked one, so the round is First, Slow,
// First and skips Fast. The entry's role differs by case: a menuitem in a menu, a button in a
// dialog.
test.each(["menu", "dialog"] as const)(
  "the Tab key goes round in a %s that lies over the page",
  async (role) => {
    show(
      <>
        <button type="button">Behind</button>
        <FloatingMenu anchorBox={box(10, 10)} role={role} label="Over it" onClose={() => {}}>
          <MenuItem label="First" onSelect={() => {}} />
          <label>
            <input type="radio" name="pace" defaultChecked /> Slow
          </label>
          <label>
            <input type="radio" name="pace" /> Fast
          </label>
        </FloatingMenu>
        <button type="button">Behind, too</button>
      </>,
    );
    const first = page.getByRole(role === "menu" ? "menuitem" : "button", { name: "First" });
    await expect.element(page.getByRole(role, { name: "Over it" })).toBeVisible();
    await userEvent.keyboard("{Tab}");
    await expect.element(page.getByRole("radio", { name: "Slow" })).toHaveFocus();
    await userEvent.keyboard("{Tab}");
    await expect.element(first).toHaveFocus();
    await userEvent.keyboard("{Shift>}{Tab}{/Shift}");
    await expect.element(page.getByRole("radio", { name: "Slow" })).toHaveFocus();
  },
);

/**
 * autoFocus can move the focus into the dialog while it is still being mounted, so the focus at a
 * later moment no longer tells which button opened it.
 */
function Asking() {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        Ask
      </button>
      {isOpen && (
        <Dialog title="Question" onClose={() => setOpen(false)}>
          <TextField label="Answer" autoFocus />
        </Dialog>
      )}
    </>
  );
}

test("a dialog whose field takes the focus by itself gives it back, too", async () => {
  show(<Asking />);
  await page.getByRole("button", { name: "Ask" }).click();
  await expect.element(page.getByLabelText("Answer")).toHaveFocus();
  await userEvent.keyboard("{Escape}");
  await expect.element(page.getByRole("button", { name: "Ask" })).toHaveFocus();
});

test("a dialog holds the focus", async () => {
  show(
    <>
      <button type="button">Behind</button>
      <Dialog title="Two fields" onClose={() => {}}>
        <TextField label="First" data-autofocus />
        <TextField label="Second" />
      </Dialog>
    </>,
  );
  await expect.element(page.getByLabelText("First")).toHaveFocus();
  // The first Tab reaches Second, the last field; the next wraps round to Close, which comes
  // before the fields.
  await userEvent.keyboard("{Tab}{Tab}");
  await expect.element(page.getByRole("button", { name: "Close" })).toHaveFocus();
  await userEvent.keyboard("{Shift>}{Tab}{/Shift}");
  await expect.element(page.getByLabelText("Second")).toHaveFocus();
});

/**
 * The dialog stays mounted while its content changes. The focused button goes with step 1, so the
 * focus would be lost if the new data-autofocus field were not given it.
 */
function TwoSteps() {
  const [step, setStep] = useState(1);
  return (
    <Dialog title="New workspace" onClose={() => {}}>
      {step === 1 ? (
        <button type="button" data-autofocus onClick={() => setStep(2)}>
          Next
        </button>
      ) : (
        <TextField key={step} label="Email" data-autofocus />
      )}
    </Dialog>
  );
}

test("the next step of a dialog takes what is typed", async () => {
  show(<TwoSteps />);
  await page.getByRole("button", { name: "Next" }).click();
  await expect.element(page.getByLabelText("Email")).toHaveFocus();
});

function DialogOverField() {
  const [isOpen, setOpen] = useState(true);
  return (
    <>
      <TextField label="Behind" />
      {isOpen && (
        <Dialog title="Invite" onClose={() => setOpen(false)}>
          <TextField label="Email" />
        </Dialog>
      )}
    </>
  );
}

test("a field that asks for the focus under a dialog gets it once that is closed", async () => {
  show(<DialogOverField />);
  const [email, behind] = [page.getByLabelText("Email"), page.getByLabelText("Behind")];
  // Settles the focus in Email first, so that the script's request for Behind is a real attempt to
  // leave the open dialog.
  await email.click();
  (behind.element() as HTMLElement).focus();
  await expect.element(email).toHaveFocus();
  await userEvent.keyboard("{Escape}");
  await expect.element(behind).toHaveFocus();
});

test("on a phone the buttons of a dialog stay above the keyboard", async () => {
  const { visualViewport, innerWidth, innerHeight } = window;
  await page.viewport(390, 844);
  // Imitates an on-screen keyboard: an own height property hides the prototype's getter, and the
  // resize event makes listeners read it. A keyboard of 340 leaves 844 - 340 = 504. Deleting the
  // property uncovers the real height again.
  const moveKeyboard = (height: number) => {
    const value = window.innerHeight - height;
    Object.defineProperty(visualViewport, "height", { configurable: true, value });
    visualViewport?.dispatchEvent(new Event("resize"));
  };
  onTestFinished(async () => {
    Reflect.deleteProperty(visualViewport ?? {}, "height");
    await page.viewport(innerWidth, innerHeight);
  });
  // The paragraph is taller than the screen, so Save stays in sight only if the content scrolls
  // apart from the footer.
  show(
    <Dialog title="Long" footer={<button type="button">Save</button>}>
      <p style={{ height: 2000 }} />
    </Dialog>,
  );
  const save = page.getByRole("button", { name: "Save" });
  const isInSight = (keyboard: number) => () => {
    const { top, bottom } = save.element().getBoundingClientRect();
    return top > 0 && bottom <= window.innerHeight - keyboard;
  };
  await expect.poll(isInSight(0)).toBe(true);
  moveKeyboard(340);
  await expect.poll(isInSight(340)).toBe(true);
});
