/*
 * Checks in a real browser what the guide's script adds to its pages: the lists and links, the ids
 * of headings and the picture viewer. Most tests put a piece of HTML into the body with make, run
 * one function on it and compare the links that come out. The body is emptied around each test, as
 * some of the functions leave elements in it.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { someArticles } from "./guideFixture.ts";
import { giveIds, slugify } from "./headings.ts";
import { addCards, addLanguageSwitch, addPager, addSideList } from "./lists.ts";
import { openSite } from "./site.ts";
import { addViewer } from "./viewer.ts";

const body = document.body;
const make = (html: string): HTMLElement => {
  const made = document.createElement("div");
  made.innerHTML = html;
  body.append(made);
  return made;
};
/**
 * Gives each link as its address and text in one string. Nested texts run together without a
 * space, hence "NextCreate and organise pages" for a small label followed by a title.
 */
const links = (root: Element) =>
  Array.from(root.querySelectorAll("a"), (link) => `${link.getAttribute("href")} ${link.textContent}`);

beforeEach(() => body.replaceChildren());
afterEach(() => body.replaceChildren());

test("the side list names the articles that are written, and marks this one", async () => {
  const side = make("");
  addSideList(side, openSite("ar", "/guide/ar/pages.html", someArticles));
  expect(links(side)).toEqual([
    "/guide/ar/interface.html جولة في النافذة",
    "/guide/ar/pages.html أنشئ صفحاتك ونظّمها",
    "/guide/ar/writing.html الكتابة بالكتل",
    "/guide/ar/databases.html أساسيات قواعد البيانات",
  ]);
  expect(side.querySelector("[aria-current=page]")?.textContent).toBe("أنشئ صفحاتك ونظّمها");
  // The four written articles stand in four different sections, and sections without any get no
  // heading.
  expect(side.querySelectorAll("h2")).toHaveLength(4);
  await userEvent.click(side.querySelector(".side-toggle") as Element);
  expect(side.className).toBe("open");
});

// The first article has no way back, the last has no way on, and the index is not in the sequence
// and gets no links.
test.each([
  ["/guide/interface.html", ["/guide/pages.html NextCreate and organise pages"]],
  [
    "/guide/pages.html",
    ["/guide/interface.html PreviousA tour of the window", "/guide/writing.html NextWrite with blocks"],
  ],
  ["/guide/databases.html", ["/guide/writing.html PreviousWrite with blocks"]],
  ["/guide/", []],
])("the pager of %s", (path, expected) => {
  const pager = make("");
  addPager(pager, openSite("en", path, someArticles));
  expect(links(pager)).toEqual(expected);
});

// The bare index addresses lead to each other without a closing slash, while index.html is handled
// like the address of an article.
test.each([
  ["en", "/guide/", "/guide/ar العربية"],
  ["en", "/guide", "/guide/ar العربية"],
  ["ar", "/guide/ar", "/guide English"],
  ["en", "/guide/index.html", "/guide/ar/index.html العربية"],
  ["ar", "/guide/ar/pages.html", "/guide/pages.html English"],
])("the other language of the %s page %s", (lang, path, expected) => {
  const sheet = make("<main></main>");
  addLanguageSwitch(sheet, openSite(lang, path, someArticles));
  expect(links(sheet)).toEqual([expected]);
  expect(sheet.firstElementChild?.className).toBe("lang");
});

test("the index shows what each article is about", () => {
  const cards = make("");
  addCards(cards, openSite("en", "/guide/", ["pages"]));
  expect(cards.innerHTML).toBe(
    '<h2>Pages</h2><ul><li><a href="/guide/pages.html"><b>Create and organise pages</b><small>New pages, templates, subpages, favorites and the Trash.</small></a></li></ul>',
  );
});

test("every heading has an id of its own", () => {
  const root = make(
    "<h2> A & b! </h2><h2>A b</h2><h2 id='own'>A b</h2><h2>!</h2><h2>؟</h2><h2 id='a-b'>Other</h2><h2>سلة المحذوفات</h2>",
  );
  giveIds(root);
  const ids = Array.from(root.querySelectorAll("h2"), ({ id }) => id);
  // The second "A b" finds a-b taken and becomes a-b-2. "Other" brings an id that is already used,
  // so it gets one from its own text, and as counting starts at 2 that is other-2. Headings
  // without letters or digits fall back to section.
  expect(ids).toEqual(["a-b", "a-b-2", "own", "section", "section-2", "other-2", "سلة-المحذوفات"]);
  expect(slugify("--")).toBe("");
});

test("a press on a picture shows it in full, and any other closes it", async () => {
  make('<figure><a href="#full"><img alt="A list" src="data:," width="50" height="50"></a></figure>');
  addViewer(openSite("en", "/guide/", []).words);
  const viewer = body.querySelector("dialog") as HTMLDialogElement;
  const picture = body.querySelector("figure img") as HTMLElement;
  await userEvent.click(picture);
  expect(viewer.open).toBe(true);
  // The viewer shows what the link leads to, not the small image inside it.
  expect(viewer.querySelector("img")).toMatchObject({ alt: "A list", src: `${location.href}#full` });
  await userEvent.click(viewer.querySelector("button") as Element);
  expect(viewer.open).toBe(false);

  let isFollowed = false;
  // Listening on the window comes last in bubbling, so this sees whether the viewer has taken the
  // click. It then cancels the click itself, so that the test page does not follow the link.
  const follow = (event: Event) => {
    isFollowed = !event.defaultPrevented;
    event.preventDefault();
  };
  addEventListener("click", follow, { once: true });
  // A click with Ctrl is meant for a new tab and has to pass the viewer by. Dispatching is
  // synchronous, so the result can be read on the next line.
  picture.dispatchEvent(new MouseEvent("click", { bubbles: true, cancelable: true, ctrlKey: true }));
  expect([isFollowed, viewer.open]).toEqual([true, false]);
});
