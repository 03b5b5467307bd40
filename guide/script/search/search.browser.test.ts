/*
 * Tests the search and the map in a real browser, from the folding of letters up to keys pressed
 * on the page. Only `fetch` is replaced: it answers from the fixture's articles, refuses those in
 * `failing` and notes every request in `asked`. These two, the session storage and the body are
 * shared by all tests and emptied after each one, since a stored library would keep the next test
 * from fetching.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import "../../guide.css";
import { element } from "../element.ts";
import { articlePages, englishSite } from "../guideFixture.ts";
import { addMap } from "../map/mapDialog.ts";
import { fold, plain, termsOf } from "./folding.ts";
import { type Library, type LibrarySection, openLibrary } from "./library.ts";
import { findSections } from "./ranking.ts";
import { addSearch } from "./searchBox.ts";
import { snippet } from "./snippet.ts";

/**
 * Has to match the key that `openLibrary` builds from the site's language.
 */
const key = "ruvel-guide:en";
/** Articles that the server does not hand out. */
const failing = new Set<string>();
/**
 * The slugs in the order in which they were requested, failed ones included.
 */
const asked: string[] = [];

beforeEach(() => {
  vi.spyOn(window, "fetch").mockImplementation(async (address) => {
    const [, slug = ""] = /\/guide\/([a-z-]+)\.html$/.exec(String(address)) ?? [];
    asked.push(slug);
    // The refused answer has a `main` of its own, so it would pass for an article if the status
    // were not looked at.
    if (failing.has(slug)) return new Response("<main>Nothing here</main>", { status: 404 });
    return new Response(articlePages[slug]);
  });
});
afterEach(() => {
  vi.restoreAllMocks();
  sessionStorage.clear();
  failing.clear();
  asked.length = 0;
  document.body.replaceChildren();
});

test("texts are compared without vowel marks, and letters that people mix up are one", () => {
  expect(plain("  مُـحـمَّد \n و  ٰ ")).toBe("محمد و");
  expect(termsOf("  َ ـ ")).toEqual([]);
  expect(termsOf("أهلاً  إلى  مكتبةٍ")).toEqual(["اهلا", "الي", "مكتبه"]);
  // The length matters because `snippet` cuts the original text at places found in the folded one.
  // "İ" becomes two characters in lower case, so `lowerCase` leaves it as it is.
  for (const text of ["İstanbul ISTANBUL", "ΑΣ ẞ", "أإآٱةى"]) expect(fold(text)).toHaveLength(text.length);
});

test("the library holds the sections of every article, and each link once", async () => {
  const library = await openLibrary(englishSite())();
  const texts = library.sections.map(({ slug, heading, id, text }) => [slug, heading, id, text].join(" | "));
  // The space after each cell and list item keeps "Key" and "Meaning" apart. Two headings with the
  // same words get different ids, so that each can be linked to.
  expect(texts).toEqual([
    "interface |  |  | The window has a list.",
    "interface | The list | the-list | Key Meaning See pages and nothing.",
    "pages |  |  | Make pages.",
    "pages | Trash | trash | Open it Restore",
    "pages | Trash | trash-2 | Empty the Trash. the list",
    "writing |  |  | Type <b> & go on. x",
    "databases |  |  | Rows and pages.",
  ]);
  expect(library.links).toEqual([
    ["interface", "pages"],
    ["writing", "pages"],
  ]);
  expect(JSON.parse(sessionStorage.getItem(key) ?? "")).toEqual(library);
  // A second library starts with no articles in memory. That it is equal while the requests stay
  // at four shows that it came from the session storage.
  expect(await openLibrary(englishSite())()).toEqual(library);
  expect(asked).toHaveLength(4);
});

test("an article that could not be fetched is asked for again", async () => {
  failing.add("pages");
  const loadLibrary = openLibrary(englishSite());
  // Both calls come before the first answer, so they share one promise and one round of requests.
  const [first, same] = await Promise.all([loadLibrary(), loadLibrary()]);
  expect(first).toBe(same);
  expect(first.sections.map(({ slug }) => slug)).not.toContain("pages");
  expect(sessionStorage.getItem(key)).toBeNull();
  failing.clear();
  expect((await loadLibrary()).sections).toHaveLength(7);
  // Only the missing article is requested a second time; the other three were kept in memory.
  expect(asked).toEqual(["interface", "pages", "writing", "databases", "pages"]);
  expect(sessionStorage.getItem(key)).not.toBeNull();
});

// Each case fails at another point: text that is no JSON, no object at all, sections that are no
// list, a section that is null, and a link with one end.
test.each([
  "{",
  "null",
  '{"sections":{}}',
  '{"sections":[null],"links":[]}',
  '{"sections":[],"links":[["a"]]}',
])("a stored library like %s is read from the articles again", async (stored) => {
  sessionStorage.setItem(key, stored);
  expect((await openLibrary(englishSite())()).sections).toHaveLength(7);
});

const section = (slug: string, title: string, heading = "", text = ""): LibrarySection => ({
  slug,
  title,
  heading,
  id: "",
  text,
});
/**
 * Sends the query through `termsOf`, as the search field does, and names each result by slug and
 * heading: "bpage" is article b with the heading "page".
 */
const found = (library: Partial<Library>, query: string) =>
  findSections({ sections: [], links: [], ...library }, termsOf(query)).map(
    ({ slug, heading }) => slug + heading,
  );

test("titles count more than headings, and those more than texts", () => {
  const sections = [
    section("a", "Other", "", "a page"),
    section("b", "Other", "page"),
    section("c", "Pages"),
    section("d", "Other", "", "a page in the trash"),
    section("e", "Trash", "", "of a page"),
  ];
  // The title gives c 10, the heading gives b 5, and the others have 1 each and stay in the order
  // in which they were listed.
  expect(found({ sections }, "page")).toEqual(["c", "bpage", "a", "d", "e"]);
  // Here e has 10 for "trash" in its title and 1 for "page", d only 1 + 1. The rest lack "trash"
  // and drop out.
  expect(found({ sections }, "trash PAGE")).toEqual(["e", "d"]);
  expect(found({ sections }, "page nowhere")).toEqual([]);
  // Makes 25 articles of four sections each, all with the same score. The fourth of each is left
  // out, so "s10", the first of s1, follows "s02".
  const many = Array.from({ length: 100 }, (_, index) => section(`s${index >> 2}`, "Page", `${index % 4}`));
  const best = found({ sections: many }, "page");
  expect(best).toHaveLength(20);
  expect(best.slice(0, 4)).toEqual(["s00", "s01", "s02", "s10"]);
});

test("an excerpt begins at a word before the first term, and marks all terms as they are written", () => {
  // "Trash" stands at 204, so the excerpt looks for a space from 154 on and starts at 155, well
  // after the beginning. It ends 170 characters later, before the end of the text, which gives an
  // ellipsis on both sides: 172 at most.
  const text = `${"word ".repeat(40)}the Trash of مكتبة ${"more ".repeat(40)}`.trim();
  const { textContent, innerHTML } = snippet(text, termsOf("trash مكتبه"));
  expect(textContent).toMatch(/^…word .*the Trash of مكتبة more .*…$/);
  expect(textContent?.length).toBeLessThanOrEqual(172);
  expect(innerHTML).toContain("the <mark>Trash</mark> of <mark>مكتبة</mark> more");
  // A term may hold characters that mean something in HTML; they have to come out as text.
  expect(snippet("<b> & more", ["b> &"]).innerHTML).toBe("&lt;<mark>b&gt; &amp;</mark> more");
  // Without a match `indexOf` gives -1, and the excerpt starts at 0.
  expect(snippet("nothing of it", ["else"]).innerHTML).toBe("nothing of it");
  // What both terms cover is marked once, by the one that was typed first.
  expect(snippet("trashes", ["trash", "trashes"]).innerHTML).toBe("<mark>trash</mark>es");
});

/**
 * Builds the least page that the search needs. The brand must have a parent, as that is what gets
 * the class "searching"; the text area is there to show that keys typed elsewhere are left alone.
 */
function showSearch(): HTMLElement {
  const site = englishSite();
  const brand = element("a", { class: "brand", href: "/guide" });
  const side = element("aside", { class: "side" }, brand);
  document.body.append(side, element("textarea"));
  const loadLibrary = openLibrary(site);
  addSearch(brand, site, loadLibrary, addMap(site, loadLibrary));
  return side;
}

test("the keyboard leads through a search and back", async () => {
  const side = showSearch();
  const field = page.getByRole("searchbox", { name: "Search the guide" });
  const results = side.querySelector(".results") as HTMLElement;
  const shown = () => Array.from(results.querySelectorAll("a"), (link) => link.getAttribute("href"));
  // The first slash moves the focus and is not typed; the one after "trash" is, because the field
  // already has the focus.
  await userEvent.keyboard("/");
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard("trash/");
  await expect.element(field).toHaveValue("trash/");
  await expect.poll(() => results.textContent).toBe("No article has these words. Try a shorter one.");
  await userEvent.keyboard("{Backspace}");
  // The section trash-2 comes first with 5 for its heading and 1 for its text; the other has the
  // word in its heading alone.
  await expect.poll(shown).toEqual(["/guide/pages.html#trash-2", "/guide/pages.html#trash"]);
  expect(side.className).toBe("side searching");
  const focused = () => document.activeElement?.getAttribute("href") ?? document.activeElement?.localName;
  // Each row goes on from where the last one left the focus. Down stops at the last link, and Up
  // from the first link returns to the field.
  for (const [press, expected] of [
    ["{ArrowDown}", "/guide/pages.html#trash-2"],
    ["{ArrowDown}{ArrowDown}", "/guide/pages.html#trash"],
    ["{ArrowUp}{ArrowUp}", "input"],
    ["{ArrowDown}{Escape}", "input"],
  ] as const) {
    await userEvent.keyboard(press);
    expect(focused()).toBe(expected);
  }
  // Escape on a result only went back to the field; pressed in the field, it clears the search.
  await userEvent.keyboard("{Escape}");
  await expect.element(field).toHaveValue("");
  expect([side.className, results.hidden]).toEqual(["side", true]);

  const writing = document.querySelector("textarea") as HTMLTextAreaElement;
  await userEvent.type(writing, "a/b");
  expect(writing.value).toBe("a/b");
  // Ctrl+K is ignored as well while somebody writes, so the text area has to lose the focus first.
  writing.blur();
  await userEvent.keyboard("{Control>}K{/Control}");
  await expect.element(field).toHaveFocus();
});

test("the map shows every article, lights what one is linked with, and leaves keys alone", async () => {
  showSearch();
  await page.getByRole("button", { name: "Guide map" }).click();
  const close = page.getByRole("button", { name: "Close" });
  await expect.element(close).toHaveFocus();
  const dialog = document.querySelector("dialog.map") as HTMLDialogElement;
  const node = (slug: string) => dialog.querySelector(`a[href="/guide/${slug}.html"]`) as SVGAElement;
  expect(dialog.querySelectorAll(".map-node")).toHaveLength(4);
  expect(node("pages").classList.contains("here")).toBe(true);
  expect(node("databases").querySelector("circle")?.getAttribute("r")).toBe("5");
  expect(node("pages").querySelector("title")?.textContent).toBe("Pages: Create and organise pages");

  node("interface").focus();
  // Writing also links to pages, but only the focused article, its direct neighbour and the line
  // between them are lit.
  const lit = Array.from(dialog.querySelectorAll("a.lit"), (link) => link.getAttribute("href"));
  expect(lit).toEqual(["/guide/interface.html", "/guide/pages.html"]);
  expect(dialog.querySelectorAll("line.lit")).toHaveLength(1);
  node("interface").blur();
  expect(dialog.querySelectorAll(".lit, .focus")).toHaveLength(0);

  // An open map keeps the shortcut from moving the focus to the field behind it.
  await userEvent.keyboard("/");
  expect(dialog.open).toBe(true);
  expect(document.activeElement?.matches("input")).toBe(false);
  const places = () => Array.from(dialog.querySelectorAll("circle"), (circle) => circle.outerHTML).join();
  const first = places();
  await close.click();
  expect(dialog.open).toBe(false);
  await page.getByRole("button", { name: "Guide map" }).click();
  // Opening draws the map anew, after a loading note without circles, hence the poll.
  await expect.poll(places).toBe(first);
});
