import { giveIds } from "../headings.ts";
import type { Site } from "../site.ts";
import { plain } from "./folding.ts";

/** A part of an article, from one heading to the next. */
export interface LibrarySection {
  slug: string;
  title: string;
  /** Empty, like the id, for what comes before the first heading. */
  heading: string;
  id: string;
  text: string;
}

export interface Library {
  sections: readonly LibrarySection[];
  /** Two articles each, of which one leads to the other. */
  links: readonly (readonly [from: string, to: string])[];
}

/** What stands on a line of its own, and would run into the next word. */
const closedTexts = "th, td, li, h3, caption, figcaption, dt, dd";

/** Cuts an article at its headings. */
export function readSections(main: Element, slug: string, title: string): LibrarySection[] {
  giveIds(main);
  for (const part of main.querySelectorAll(closedTexts)) part.append(" ");
  let current: LibrarySection = { slug, title, heading: "", id: "", text: "" };
  const sections = [current];
  for (const part of main.children) {
    if (part.matches("h1, figure.video")) continue;
    if (part.matches("h2")) {
      current = { slug, title, heading: plain(part.textContent), id: part.id, text: "" };
      sections.push(current);
    } else current.text += ` ${part.textContent}`;
  }
  for (const section of sections) section.text = plain(section.text);
  return sections;
}

/** The articles that an article leads to. */
export function readLinks(main: Element): string[] {
  const addresses = Array.from(main.querySelectorAll("a[href]"), (link) => link.getAttribute("href") ?? "");
  return addresses.flatMap((address) => /\/guide\/(?:ar\/)?([a-z-]+)\.html/.exec(address)?.[1] ?? []);
}

interface ReadArticle {
  sections: readonly LibrarySection[];
  leadsTo: readonly string[];
}

function joinArticles(articles: ReadonlyMap<string, ReadArticle>, { flat }: Site): Library {
  const links: [string, string][] = [];
  const isListed = (one: string, other: string) => links.some(([from, to]) => from === one && to === other);
  const read = flat.flatMap(([slug]) => {
    const article = articles.get(slug);
    return article ? [{ slug, ...article }] : [];
  });
  for (const { slug, leadsTo } of read) {
    for (const other of leadsTo) {
      const isArticle = other !== slug && flat.some(([known]) => known === other);
      if (isArticle && !isListed(slug, other) && !isListed(other, slug)) links.push([slug, other]);
    }
  }
  return { sections: read.flatMap(({ sections }) => sections), links };
}

const areTexts = (values: readonly unknown[]) => values.every((value) => typeof value === "string");

function isLibrary(value: unknown): value is Library {
  const { sections, links } = (value ?? {}) as Partial<Record<keyof Library, unknown>>;
  return (
    Array.isArray(sections) &&
    Array.isArray(links) &&
    sections.every((one) => one && areTexts([one.slug, one.title, one.heading, one.id, one.text])) &&
    links.every((link) => Array.isArray(link) && link.length === 2 && areTexts(link))
  );
}

function readStored(key: string): Library | null {
  try {
    const stored: unknown = JSON.parse(sessionStorage.getItem(key) ?? "null");
    return isLibrary(stored) ? stored : null;
  } catch {
    return null;
  }
}

function store(key: string, library: Library): void {
  try {
    sessionStorage.setItem(key, JSON.stringify(library));
  } catch {
    // The next page reads the articles again.
  }
}

async function fetchArticle(address: string, slug: string, title: string): Promise<ReadArticle | null> {
  try {
    const answer = await fetch(address);
    if (!answer.ok) return null;
    const main = new DOMParser().parseFromString(await answer.text(), "text/html").querySelector("main");
    return main && { leadsTo: readLinks(main), sections: readSections(main, slug, title) };
  } catch {
    return null;
  }
}

/**
 * Gives a function that reads all articles of the page's language, once for the visit. What could not be fetched is
 * missing from that answer alone: the next call asks for it again.
 */
export function openLibrary(site: Site): () => Promise<Library> {
  const key = `ruvel-guide:${site.language}`;
  const articles = new Map<string, ReadArticle>();
  let library: Promise<Library> | undefined;

  const read = async () => {
    const stored = readStored(key);
    if (stored) return stored;
    const missing = site.flat.filter(([slug]) => !articles.has(slug));
    await Promise.all(
      missing.map(async ([slug, title]) => {
        const article = await fetchArticle(site.href(slug), slug, title);
        if (article) articles.set(slug, article);
      }),
    );
    const joined = joinArticles(articles, site);
    if (articles.size === site.flat.length) store(key, joined);
    else library = undefined;
    return joined;
  };
  return function loadLibrary() {
    library ??= read();
    return library;
  };
}
