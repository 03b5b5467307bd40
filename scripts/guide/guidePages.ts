import { existsSync, readFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { type Article, SECTIONS_AR, SECTIONS_EN } from "../../guide/contents.ts";
import { words } from "../../guide/words.ts";
import type { Language } from "../../src/i18n/language.ts";
import { type RenderedArticle, renderArticle } from "./articleMarkdown.ts";
import { guidePage } from "./guidePage.ts";
import { interfaceName } from "./interfaceTexts.ts";
import { lifeSize } from "./pictureSize.ts";

export const guideFolder = resolve(import.meta.dirname, "../../guide");
export const languages = ["en", "ar"] as const;

const contents: Record<Language, readonly Article[]> = {
  en: SECTIONS_EN.flatMap(([, articles]) => articles),
  ar: SECTIONS_AR.flatMap(([, articles]) => articles),
};
/** All articles that the guide is to have, in its order. */
export const slugs = contents.en.map(([slug]) => slug);

const textPath = (slug: string, language: Language) => join(guideFolder, language, `${slug}.md`);
export const picturePath = (slug: string, language: Language, name: string) =>
  join(guideFolder, "img", language, `${slug}-${name}.webp`);

/** Whether there is anything of an article yet. */
export const isBegun = (slug: string) => languages.some((language) => existsSync(textPath(slug, language)));
const isWritten = (slug: string) => languages.every((language) => existsSync(textPath(slug, language)));

/** The articles that readers find: those written in both languages. */
export const writtenArticles = (): string[] => slugs.filter(isWritten);

/** Everything below the title of an article, with what is wrong in it. */
export function readArticle(slug: string, language: Language): RenderedArticle {
  return renderArticle(readFileSync(textPath(slug, language), "utf8"), {
    nameOf: (english) => interfaceName(english, language),
    addressOf(other, section) {
      if (!slugs.includes(other)) return null;
      if (!isWritten(other)) return "";
      const sectionMark = `{#${section}}`;
      if (section && !readFileSync(textPath(other, language), "utf8").includes(sectionMark)) return null;
      return `/guide/${language === "ar" ? "ar/" : ""}${other}.html${section ? `#${section}` : ""}`;
    },
    pictureOf(name) {
      const size = lifeSize(picturePath(slug, language, name));
      return size && { address: `/guide/img/${language}/${slug}-${name}.webp`, ...size };
    },
  });
}

/** Every page of the guide by its path in the built interface. Throws when one says what is not so. */
export function guidePages(
  supportAddress: string,
  fonts: Readonly<Record<Language, string>>,
): Map<string, string> {
  const pages = new Map<string, string>();
  const faults: string[] = [];
  for (const language of languages) {
    const articles = contents[language].filter(([slug]) => isWritten(slug));
    for (const [slug, title] of [["index", words[language].index] as const, ...articles]) {
      const { html, lede, faults: found } = readArticle(slug, language);
      faults.push(...found.map((fault) => `guide/${language}/${slug}.md: ${fault}`));
      const font = fonts[language];
      const page = { language, title, lede, html, isIndex: slug === "index", supportAddress, font };
      pages.set(`guide/${language === "ar" ? "ar/" : ""}${slug}.html`, guidePage(page));
    }
  }
  if (faults.length > 0) throw new Error(faults.join("\n"));
  return pages;
}
