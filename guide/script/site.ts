import type { Language } from "../../src/i18n/language.ts";
import { type Article, SECTIONS_AR, SECTIONS_EN, type Section } from "../contents.ts";
import { type Words, words } from "../words.ts";

/** What the script knows of the guide and of the page that it runs on. */
export interface Site {
  language: Language;
  words: Words;
  /** The table of contents in the page's language, with the articles that are written. */
  SECTIONS: readonly Section[];
  /** All articles, one section after another. */
  flat: readonly Article[];
  /** The slug of this page; of an index what its address ends in. */
  here: string;
  /** The address of an article, in the page's language unless another is asked for. */
  href(slug: string, arabic?: boolean): string;
}

/** Sections without an article keep their place, so that colours and the map stay as they are when one comes. */
export function openSite(lang: string, path: string, writtenArticles: readonly string[]): Site {
  const isArabic = lang === "ar";
  const language = isArabic ? "ar" : "en";
  const SECTIONS = (isArabic ? SECTIONS_AR : SECTIONS_EN).map(
    ([title, articles]) => [title, articles.filter(([slug]) => writtenArticles.includes(slug))] as const,
  );
  return {
    language,
    words: words[language],
    SECTIONS,
    flat: SECTIONS.flatMap(([, articles]) => articles),
    here: path.slice(path.lastIndexOf("/") + 1).replace(/\.html$/, ""),
    href: (slug, arabic = isArabic) => `/guide/${arabic ? "ar/" : ""}${slug}.html`,
  };
}
