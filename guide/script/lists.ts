/*
 * Fills the frame around the guide's articles: the side list, the cards of the index, the links to
 * neighbours and the link to the other language. Each function takes a container that is already
 * on the page and the site, which supplies titles, addresses and words, and adds its elements
 * without clearing what is there. Calling one twice would therefore show its content twice.
 */
import { element, icon } from "./element.ts";
import type { Site } from "./site.ts";

const written = ({ SECTIONS }: Site) => SECTIONS.filter(([, articles]) => articles.length > 0);

/** The list of all articles in the side column, with this one in its middle. */
export function addSideList(side: Element, site: Site): void {
  const { here, href, words } = site;
  const toggle = element(
    "button",
    { type: "button", class: "side-toggle", "aria-expanded": "false" },
    words.all,
    icon("m6 9 6 6 6-6"),
  );
  toggle.addEventListener("click", () => {
    // The toggle returns whether the class is now set, so the state told to screen readers cannot
    // drift from the visible one.
    toggle.ariaExpanded = String(side.classList.toggle("open"));
  });
  const list = element("nav", { "aria-label": words.articles });
  for (const [title, articles] of written(site)) {
    const entries = articles.map(([slug, name]) => {
      // An undefined value makes element leave the attribute out, so aria-current is found on the
      // current entry alone.
      const current = slug === here ? "page" : undefined;
      return element("li", {}, element("a", { href: href(slug), "aria-current": current }, name));
    });
    list.append(element("h2", {}, title), element("ul", {}, ...entries));
  }
  side.append(toggle, list);

  const current = list.querySelector<HTMLElement>("[aria-current]");
  // Measuring needs the list to be in the document already. With an entry at 900 in a column 600
  // high, the column scrolls to 900 - 300 = 600.
  if (current && side.scrollHeight > side.clientHeight)
    side.scrollTop = current.offsetTop - side.clientHeight / 2;
}

/** What the index shows: every article with a line on what it is about. */
export function addCards(cards: Element, site: Site): void {
  for (const [title, articles] of written(site)) {
    const entries = articles.map(([slug, name, blurb]) =>
      element(
        "li",
        {},
        element("a", { href: site.href(slug) }, element("b", {}, name), element("small", {}, blurb)),
      ),
    );
    cards.append(element("h2", {}, title), element("ul", {}, ...entries));
  }
}

/** The ways to the articles before and after this one. */
export function addPager(pager: Element, { flat, here, href, words }: Site): void {
  const place = flat.findIndex(([slug]) => slug === here);
  if (place === -1) return;
  for (const [name, article] of [
    ["prev", flat[place - 1]],
    ["next", flat[place + 1]],
  ] as const) {
    // Before the first and after the last article the lookup gives undefined, and that side gets
    // no link.
    if (!article) continue;
    const [slug, title] = article;
    pager.append(element("a", { class: name, href: href(slug) }, element("small", {}, words[name]), title));
  }
}

/** The way to the same page in the other language. */
export function addLanguageSwitch(sheet: Element, { language, here, href, words }: Site): void {
  const other = language === "ar" ? "en" : "ar";
  const isIndex = ["", "guide", "ar"].includes(here);
  const address = isIndex ? (other === "ar" ? "/guide/ar" : "/guide") : href(here, other === "ar");
  sheet.prepend(
    element("div", { class: "lang" }, element("a", { href: address, lang: other }, words.switch)),
  );
}
