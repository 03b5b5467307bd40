import { useState } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test } from "vitest";
import { page as screen, userEvent } from "vitest/browser";
import { FindInPage } from "./FindInPage.tsx";
import { findPageRanges } from "./pageRanges.ts";

let root: Root;
let pageElement: HTMLElement;

function Finder() {
  const [query, setQuery] = useState("");
  const [isOpen, setOpen] = useState(true);
  return (
    <FindInPage
      open={isOpen}
      pageId="p"
      query={query}
      focusKey={1}
      onQueryChange={setQuery}
      onClose={() => setOpen(false)}
    />
  );
}

beforeEach(() => {
  const bar = document.createElement("div");
  pageElement = document.createElement("div");
  pageElement.className = "page-document";
  pageElement.innerHTML = `
    <div data-not-content>cafe</div>
    <div data-block-id="a"><p contenteditable="true">A <b>Ca</b>fé, one ca</p></div>
    <div data-block-id="b"><p contenteditable="true">fe and another CAFE</p><button>Cafe menu</button></div>`;
  const area = document.createElement("main");
  area.className = "page-area";
  area.append(pageElement);
  document.body.replaceChildren(bar, area);
  root = createRoot(bar);
});
afterEach(() => root.unmount());

test("matches run through marks but never from one block into the next", () => {
  expect(findPageRanges("cafe").map(String)).toEqual(["Café", "CAFE"]);
  const [first] = findPageRanges("ca");
  expect(first?.endContainer.textContent).toBe("Ca");
});

test("a row that covers the page is searched in its stead", () => {
  const row = document.createElement("section");
  row.innerHTML = `<div class="page-document row-peek-body"><p contenteditable="true">cafe of the row</p></div>`;
  row.className = "row-peek";
  pageElement.after(row);
  expect(findPageRanges("cafe")).toHaveLength(2);
  row.classList.add("maximized");
  expect(findPageRanges("cafe")).toHaveLength(1);
});

test("a match in a field lights the field up, and closing goes on there", async () => {
  pageElement.innerHTML = `<textarea>My cafe</textarea>`;
  root.render(<Finder />);
  await expect.poll(() => document.activeElement?.tagName).toBe("INPUT");
  await screen.getByRole("textbox", { name: /find/i }).fill("cafe");
  const field = pageElement.querySelector("textarea");
  await expect.poll(() => field?.className).toBe("search-target");
  await userEvent.keyboard("{Escape}");
  await expect.poll(() => document.activeElement).toBe(field);
  expect(field?.selectionStart).toBe(7);
});

test("closing without a match gives the focus back to what had it", async () => {
  const before = document.body.appendChild(document.createElement("button"));
  before.focus();
  root.render(<Finder />);
  await expect.poll(() => document.activeElement?.tagName).toBe("INPUT");
  await userEvent.keyboard("qqq{Escape}");
  await expect.poll(() => document.activeElement).toBe(before);
});

test("the bar steps through matches, follows edits and gives the caret back", async () => {
  root.render(<Finder />);
  await expect.poll(() => document.activeElement?.tagName).toBe("INPUT");
  await userEvent.keyboard("cafe");
  const status = screen.getByRole("status");
  await expect.element(status).toHaveTextContent("1 of 2");
  await userEvent.keyboard("{Enter}");
  await expect.element(status).toHaveTextContent("2 of 2");
  expect([...(CSS.highlights.get("find-current") ?? [])].map(String)).toEqual(["CAFE"]);

  pageElement.querySelector('[data-block-id="b"] p')?.replaceChildren("gone");
  await expect.element(status).toHaveTextContent("1 of 1");
  await userEvent.keyboard("{Escape}");
  await expect.poll(() => document.activeElement?.textContent).toContain("Café");
  expect(getSelection()?.anchorOffset).toBe(2);
  expect(CSS.highlights.has("find-all")).toBe(false);
});
