import { type ReactNode, useState } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { AccountContext, type AccountContextValue } from "../../cloud/account/accountContext.ts";
import { createBlock } from "../../model/kinds/textKinds.ts";
import type { Block } from "../../model/records.ts";
import { slots } from "../../seams/slots.ts";
import { FileStoreContext } from "../../store/files/fileStoreContext.ts";
import type { TeamFileStore } from "../../store/files/teamFileStore.ts";
import { keepCaret } from "../../ui/fields/keepCaret.ts";
import { BlockEditor } from "../list/BlockEditor.tsx";
import { createBlockFromMenu } from "../list/newBlocks.ts";
import { type BlockShellProps, NestedEditorContext } from "../shell/shellProps.ts";
import { closePage, currentBlocks, openBlocks, replaceBlocks } from "../testing/pageFixture.tsx";
import { editorKindOf } from "./editorKinds.ts";
import { freshFileBlockIds } from "./file/freshFileBlocks.ts";

let root: Root | undefined;
let host: HTMLElement | undefined;
let block: Block;
let changeBlock: (change: (block: Block) => Block) => void;
/** Takes the block off the screen; its record stays, as on a page that was left. */
let leavePage: () => void;

afterEach(() => {
  root?.unmount();
  host?.remove();
  vi.restoreAllMocks();
});

/** Shows one block of a page, and keeps its record as the page would. */
function Holder({ start }: { start: Block }) {
  const [current, setCurrent] = useState(start);
  const [isShown, setShown] = useState(true);
  block = current;
  changeBlock = setCurrent;
  leavePage = () => setShown(false);
  if (!isShown) return null;
  const { Content } = editorKindOf(start);
  const fx = {
    updateBlock: (_id: string, next: Block) => setCurrent(next),
    changeBlock: (_id: string, change: (now: Block) => Block) => setCurrent(change),
    pressButton: onPress,
  };
  return (
    <NestedEditorContext value={BlockEditor}>
      <Content shell={{ block: current, fx } as unknown as BlockShellProps} />
    </NestedEditorContext>
  );
}

function show(kind: string, fields: object = {}, wrap = (element: ReactNode) => element): void {
  host = document.body.appendChild(document.createElement("div"));
  root = createRoot(host);
  root.render(wrap(<Holder start={{ ...createBlockFromMenu(kind), ...fields } as Block} />));
}

const withStore = (store: Partial<TeamFileStore>) => (element: ReactNode) => (
  <FileStoreContext value={{ subscribe: () => () => {}, peek: () => undefined, ...store } as TeamFileStore}>
    {element}
  </FileStoreContext>
);
const onPress = vi.fn();
const rows = () => expect.poll(() => (block.type === "table" ? block.rows : []).map((row) => row.join("|")));

test("a table is filled from the keyboard and grows past its last cell", async () => {
  show("table", { rows: [["", ""]] });
  await page.getByRole("textbox", { name: "Row 1, column 1" }).click();
  await userEvent.keyboard("a{Tab}b{Tab}c{Enter}d{Shift>}{Tab}{/Shift}!");
  await rows().toEqual(["a|b", "c|!", "d|"]);
  await page.getByRole("button", { name: "Add a column" }).click();
  await rows().toEqual(["a|b|", "c|!|", "d||"]);
});

test("after a row or a column is deleted, the caret stands beside the gap", async () => {
  show("table", {
    rows: [
      ["a", "b"],
      ["c", "d"],
      ["e", "f"],
    ],
  });
  await page.getByRole("textbox", { name: "Row 3, column 2" }).click();
  await page.getByRole("button", { name: "Delete row" }).last().click();
  await userEvent.keyboard("!");
  await rows().toEqual(["a|b", "c!|d"]);
  await page.getByRole("textbox", { name: "Row 1, column 2" }).click();
  await page.getByRole("button", { name: "Delete column" }).click();
  await userEvent.keyboard("?");
  await rows().toEqual(["a?", "c!"]);
});

test.each([
  ["a row is added above", ["Fruit|Price", "Fig|1", "Pear|2"], "Fruit|Price, Fig|1, Pe-ar|2"],
  ["a column is added before", ["|Fruit|Price", "1|Pear|2"], "|Fruit|Price, 1|Pe-ar|2"],
  ["a row above is deleted", ["Pear|2"], "Pe-ar|2"],
  [
    "a row and a column are added",
    ["|Fruit|Price", "1|Fig|3", "2|Pear|2"],
    "|Fruit|Price, 1|Fig|3, 2|Pe-ar|2",
  ],
  [
    "a row is added and the cell changed",
    ["Fruit|Price", "Fig|1", "Big Pear|2"],
    "Fruit|Price, Fig|1, Big Pe-ar|2",
  ],
  ["the row of the cell is deleted", ["Fruit|Price"], "Fruit|Price"],
  ["the column of the cell is deleted", ["Price", "2"], "Price, 2"],
])("writing goes on in the same cell, or in none, when elsewhere %s", async (_change, after, expected) => {
  const table = {
    ...createBlockFromMenu("table"),
    rows: [
      ["Fruit", "Price"],
      ["Pear", "2"],
    ],
  } as Block;
  onTestFinished(closePage);
  await openBlocks([table]);
  await page.getByRole("textbox", { name: "Row 2, column 1" }).click();
  (document.activeElement as HTMLTextAreaElement).setSelectionRange(2, 2);

  const changed = after.map((row) => row.split("|"));
  keepCaret();
  replaceBlocks([{ ...table, rows: changed } as Block]);
  await expect.poll(() => document.querySelectorAll("[data-cell]").length).toBe(changed.flat().length);
  await userEvent.keyboard("-");

  const [now] = currentBlocks();
  expect(now?.type === "table" && now.rows.map((row) => row.join("|")).join(", ")).toBe(expected);
});

test("after cells are pasted over a table that grows, writing goes on where they were pasted", async () => {
  show("table", { rows: [["a"], ["b"]] });
  const cell = page.getByRole("textbox", { name: "Row 1, column 1" });
  await cell.click();
  const clipboardData = new DataTransfer();
  clipboardData.setData("text/plain", "b\t1\nc\t2\nd\t3");
  cell
    .element()
    .dispatchEvent(new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true }));
  await rows().toEqual(["b|1", "c|2", "d|3"]);
  await userEvent.keyboard("!");
  await rows().toEqual(["b!|1", "c|2", "d|3"]);
});

test("a cell shows its links, and its text as written once it is entered", async () => {
  const open = vi.spyOn(window, "open").mockReturnValue(null);
  show("table", { rows: [["see [docs](https://example.com/)"]] });
  await page.getByRole("link", { name: "docs" }).click();
  expect(open).toHaveBeenCalledWith("https://example.com/", "_blank", "noopener,noreferrer");
  expect(document.activeElement?.tagName).not.toBe("TEXTAREA");
  await userEvent.keyboard("{Tab}");
  await page.getByRole("textbox").click({ position: { x: 4, y: 8 } });
  await expect.element(page.getByRole("link")).not.toBeInTheDocument();
});

test("an equation is kept letter by letter", async () => {
  show("equation");
  await expect.element(page.getByRole("textbox")).toHaveFocus();
  await userEvent.keyboard("x^2");
  await expect.poll(() => block).toMatchObject({ expression: "x^2" });
  await userEvent.keyboard("{Control>}{Enter}{/Control}");
  await expect.poll(() => document.querySelector(".katex")).not.toBeNull();
  await page.getByRole("button", { name: "Edit equation" }).click();
  await userEvent.keyboard("+1");
  await expect.poll(() => block).toMatchObject({ expression: "x^2+1" });
});

test("a pasted address is embedded at once, and replacing it keeps the caption", async () => {
  show("embed", { caption: "Read this" });
  await page.getByRole("textbox").fill("two words");
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByText("That does not look like a web address.")).toBeVisible();
  const paste = new ClipboardEvent("paste", {
    clipboardData: new DataTransfer(),
    bubbles: true,
    cancelable: true,
  });
  paste.clipboardData?.setData("text/plain", "example.com/article");
  document.querySelector("input")?.dispatchEvent(paste);
  await expect.poll(() => block).toMatchObject({ url: "https://example.com/article" });
  await page.getByRole("button", { name: "Replace this embed" }).click();
  await expect.element(page.getByRole("textbox")).toHaveValue("https://example.com/article");
  expect(block).toMatchObject({ url: "", caption: "Read this" });
});

test("the keyboard goes on when a block is done with it: to what it asks for, or to the next text", async () => {
  await openBlocks([
    { ...createBlockFromMenu("equation"), expression: "x" } as Block,
    { ...createBlockFromMenu("embed"), url: "https://example.com/" } as Block,
    createBlock("paragraph", "after"),
  ]);
  const next = () => document.activeElement?.textContent;
  await page.getByRole("button", { name: "Edit equation" }).click();
  await userEvent.keyboard("{Control>}{Enter}{/Control}");
  await expect.poll(next).toBe("after");
  await userEvent.hover(document.querySelector(".embed") as Element);
  await page.getByRole("button", { name: "Replace this embed" }).click();
  await expect.element(page.getByRole("textbox", { name: "Web address" })).toHaveFocus();
  await userEvent.keyboard("x{Enter}");
  await expect.poll(next).toBe("after");
  await userEvent.keyboard("!");
  expect(currentBlocks()).toMatchObject([{}, { url: "https://example.com/x" }, { content: "!after" }]);
  closePage();
});

function drag(type: string, target: Element, dataTransfer: DataTransfer): boolean {
  return !target.dispatchEvent(new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true }));
}

test("a picture takes dropped files, and lets dragged blocks pass", async () => {
  let finish: (ref: string) => void = () => {};
  const upload = vi.fn(
    () =>
      new Promise<string>((resolve) => {
        finish = resolve;
      }),
  );
  show("image", {}, withStore({ upload, retain() {}, release() {}, load: async () => "" }));
  await expect.element(page.getByText("Add an image")).toBeVisible();
  const target = document.querySelector(".block-prompt") as Element;

  const blockDrag = new DataTransfer();
  blockDrag.setData("application/norvi-block-move", "{}");
  expect(drag("dragover", target, blockDrag)).toBe(false);

  const damaged = new DataTransfer();
  damaged.items.add(new File(["x"], "sea.png", { type: "image/png" }));
  drag("drop", target, damaged);
  await expect.element(page.getByText("Ruvel could not read that image.")).toBeVisible();
  expect(upload).not.toHaveBeenCalled();

  const files = new DataTransfer();
  const sea = await new OffscreenCanvas(2, 2).getContext("2d")?.canvas.convertToBlob();
  files.items.add(new File(sea ? [sea] : [], "sea.png", { type: "image/png" }));
  expect(drag("dragover", target, files)).toBe(true);
  await expect.element(page.getByText("Drop the image here")).toBeVisible();
  drag("drop", target, files);
  await expect.element(page.getByText("Uploading…")).toBeVisible();
  await expect.poll(() => upload).toHaveBeenCalled();
  changeBlock((image) => ({ ...image, caption: "Written meanwhile" }) as Block);
  const ref = `norvi-file:${"a".repeat(64)}`;
  finish(ref);
  await expect.poll(() => block).toMatchObject({ dataUrl: ref, alt: "sea", caption: "Written meanwhile" });
});

/** A microphone that hears a steady tone. */
function fakeMicrophone() {
  const context = new AudioContext();
  const destination = context.createMediaStreamDestination();
  const tone = context.createOscillator();
  tone.connect(destination);
  tone.start();
  vi.spyOn(navigator.mediaDevices, "getUserMedia").mockResolvedValue(destination.stream);
  return destination.stream;
}

/* A busy machine takes its time to press the next button. */
const runningClock = () => page.getByText(/^0:0[1-9]$/);
const aSecondOrMore = expect.toSatisfy((seconds) => seconds >= 1);

test("a new voice note records by itself, and leaving its page keeps what was said", async () => {
  const microphone = fakeMicrophone();
  const id = "fresh";
  freshFileBlockIds.add(id);
  show("voice", { id });
  await expect.element(runningClock()).toBeVisible();
  expect(freshFileBlockIds.has(id)).toBe(false);
  leavePage();
  await expect
    .poll(() => block)
    .toMatchObject({ seconds: aSecondOrMore, dataUrl: expect.stringMatching(/^data:audio/) });
  expect(microphone.getTracks()[0]?.readyState).toBe("ended");
});

test("a recording stays inside the note where no files can be kept", async () => {
  fakeMicrophone();
  show("audio");
  await page.getByRole("button", { name: "Record" }).click();
  await expect.element(runningClock()).toBeVisible();
  await expect.element(page.getByRole("button", { name: "Done" })).toHaveFocus();
  await userEvent.keyboard("{Enter}");
  await expect.poll(() => block).toMatchObject({ type: "file", seconds: aSecondOrMore, fileId: "" });
  expect(block).toMatchObject({ dataUrl: expect.stringMatching(/^data:audio\/webm/) });
  const player = () => document.querySelector("audio");
  await expect.poll(() => Number.isFinite(player()?.duration ?? Number.NaN)).toBe(true);
});

test("the words of a note are written out, or it says why not", async () => {
  const openDialog = vi.fn();
  const account = { openDialog, notify() {} } as unknown as AccountContextValue;
  const answers = ["  ", " Call Ann. "];
  const transcribe = async () => {
    const words = answers.shift();
    if (words === undefined) throw new Error("Voice isn't set up. Add your own API keys in Settings.");
    return words;
  };
  onTestFinished(
    slots.voice.fill({ Recorder: () => null, canDictate: () => true, recordMeeting() {}, transcribe }),
  );
  const note = { name: "a.webm", seconds: 3, dataUrl: "data:audio/webm;base64,AAAA" };
  show("audio", note, (element) => <AccountContext value={account}>{element}</AccountContext>);
  const writeOut = page.getByRole("button", { name: "Write out the words" });
  await writeOut.click();
  await expect.element(page.getByText("No speech was heard in this recording.")).toBeVisible();
  await writeOut.click();
  await expect.poll(() => block).toMatchObject({ transcript: "Call Ann." });
  changeBlock((current) => ({ ...current, transcript: "" }) as Block);
  await writeOut.click();
  await page.getByRole("button", { name: "Open Settings" }).click();
  expect(openDialog).toHaveBeenCalledWith({ kind: "settings", section: "voice" });
});

test("a button is named and its template written in place", async () => {
  show("button");
  await page.getByRole("button", { name: "New to-do" }).click();
  expect(onPress).toHaveBeenCalledOnce();
  await page.getByRole("button", { name: "Configure button" }).click();
  await page.getByRole("textbox", { name: "Button name" }).fill("");
  await expect.element(page.getByRole("button", { name: "Untitled button" })).toBeVisible();
  expect(document.querySelectorAll(".button-template .block-shell")).toHaveLength(1);
  changeBlock((button) => ({ ...button, actions: [] }) as Block);
  await expect.element(page.getByRole("button", { name: "Untitled button" })).toBeDisabled();
});

test("a table keeps keys from the block around it, but not from the workspace", async () => {
  show("table");
  const heard: string[] = [];
  const listen = (event: KeyboardEvent) => heard.push(event.key);
  window.addEventListener("keydown", listen);
  await page.getByRole("textbox", { name: "Row 1, column 1" }).click();
  await userEvent.keyboard("{Enter}{Control>}k{/Control}");
  window.removeEventListener("keydown", listen);
  expect(heard).toEqual(["Control", "k"]);
});
