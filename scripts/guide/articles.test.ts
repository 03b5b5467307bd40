/*
 * Checks the rendering of articles in two ways. The first tests feed short Markdown to
 * `renderArticle` with a made-up `place`, so that their results depend on no guide text or
 * picture. The later ones read the real tables of contents, articles and pictures from disk, and
 * fail when these disagree with each other.
 */
import { join } from "node:path";
import { expect, test } from "vitest";
import { SECTIONS_AR, SECTIONS_EN } from "../../guide/contents.ts";
import { filesIn } from "../addons/buildAddon.ts";
import { renderArticle } from "./articleMarkdown.ts";
import { guideFolder, isBegun, languages, readArticle, slugs, writtenArticles } from "./guidePages.ts";

const place = {
  // The angle brackets show that names are escaped: `[[New page]]` has to come out as `&lt;New
  // page&gt;`.
  nameOf: (english: string) => (english === "Gone" ? null : `<${english}>`),
  // `??` lets the empty address of `agent` through, which means not written yet; an unknown slug
  // becomes null, which is a fault.
  addressOf: (slug: string, section?: string) =>
    ({ pages: `/guide/pages.html${section ? `#${section}` : ""}`, agent: "" })[slug] ?? null,
  // 300 lies below the limit of 480, so `menu` gets the class `small`; 680 does not.
  pictureOf: (name: string) =>
    name === "none"
      ? null
      : { address: `/guide/img/${name}.webp`, width: name === "menu" ? 300 : 680, height: 9 },
};
/**
 * Without a paragraph at the start, `renderArticle` would add a fault of its own to each case.
 */
const render = (text: string) => renderArticle(`What one gets.\n\n${text}`, place);
const htmlOf = (text: string) => render(text).html.replace('<p class="lede">What one gets.</p>\n', "").trim();

test.each([
  ["[[New page]]", "<p><b>&lt;New page&gt;</b></p>"],
  ["{Ctrl+N} at [1]", '<p><kbd>Ctrl+N</kbd> at <span class="n">1</span></p>'],
  ["`[[x]] {y}`", "<p><code>[[x]] {y}</code></p>"],
  ["<b>x</b>", "<p>&lt;b&gt;x&lt;/b&gt;</p>"],
  ["## Back {#trash}", '<h2 id="trash">Back</h2>'],
  ["[x](pages#trash)", '<p><a href="/guide/pages.html#trash">x</a></p>'],
  ["[x](https://x.org)", '<p><a href="https://x.org">x</a></p>'],
  // Until the article is written its words stand alone.
  ["[x](agent)", "<p><a>x</a></p>"],
  ["::: tip warn\nx\n:::", '<div class="tip warn"><p>x</p>\n</div>'],
  [
    '![A "b" [[c]]](menu "See [[d]]")',
    '<figure class="small"><a href="/guide/img/menu.webp"><img src="/guide/img/menu.webp" alt="A &quot;b&quot; &lt;c&gt;" width="300" height="9" loading="lazy"></a><figcaption>See <b>&lt;d&gt;</b></figcaption></figure>',
  ],
])("%s", (text, html) => {
  expect(render(text).faults).toEqual([]);
  expect(htmlOf(text)).toBe(html);
});

test("what is not so is refused", () => {
  const { faults, missingPictures } = render("[[Gone]], [x](nowhere) and ![y](wide).\n\n![z](none)");
  // Names are looked up while the inline text is parsed, links after that and figures last, hence
  // this order.
  expect(faults).toEqual([
    "the interface says “Gone” nowhere",
    "there is no article or section “nowhere”",
    "a picture stands among words: it needs a paragraph of its own",
  ]);
  expect(missingPictures).toEqual(["none"]);
});

test("both tables of contents hold the same articles", () => {
  const order = (sections: typeof SECTIONS_EN) =>
    sections.map(([, articles]) => articles.map(([slug]) => slug));
  expect(order(SECTIONS_AR)).toEqual(order(SECTIONS_EN));
});

test("every article that was begun is whole, in both languages, and shows all its pictures", () => {
  // An article with a text in just one language is begun but not written, and fails here.
  expect(slugs.filter(isBegun)).toEqual(writtenArticles());
  const shown = new Set<string>();
  for (const slug of writtenArticles()) {
    const articles = languages.map((language) => readArticle(slug, language));
    for (const { faults, html, missingPictures } of articles) {
      // The slug is compared along with the rest so that a failure tells which article it is.
      expect({ slug, faults, missingPictures }).toEqual({ slug, faults: [], missingPictures: [] });
      const pictures = Array.from(html.matchAll(/<img src="\/guide\/([^"]+)"/g), ([, path = ""]) => path);
      expect(pictures.length, slug).toBeLessThanOrEqual(3);
      for (const path of pictures) shown.add(join(guideFolder, path));
    }
    // Headings differ between the languages, so only the numbers of sections with steps can be
    // compared.
    const [english, arabic] = articles.map(({ walkedSections }) => walkedSections.length);
    expect(arabic, slug).toBe(english);
  }
  // A picture left in the folder after its last mention was removed fails here.
  expect(filesIn(join(guideFolder, "img")).filter((path) => !shown.has(path))).toEqual([]);
});
