/*
 * Finds the sections that answer a search, by comparing folded terms with folded copies of a
 * library's texts. The copies are made at the first search and kept for as long as the library
 * object lives, so a library must not be changed once it has been searched.
 */
import { fold, plain } from "./folding.ts";
import type { Library, LibrarySection } from "./library.ts";

interface FoldedSection {
  section: LibrarySection;
  title: string;
  heading: string;
  text: string;
}

const foldedLibraries = new WeakMap<Library, readonly FoldedSection[]>();

/** Each letter of a search compares all texts: they are folded once. */
function foldedSections(library: Library): readonly FoldedSection[] {
  const known = foldedLibraries.get(library);
  if (known) return known;
  const folded = library.sections.map((section) => ({
    section,
    title: fold(plain(section.title)),
    heading: fold(section.heading),
    text: fold(section.text),
  }));
  foldedLibraries.set(library, folded);
  return folded;
}

/** What a word counts in each place. */
const worth = { title: 10, heading: 5, text: 1 } as const;
const places = ["title", "heading", "text"] as const;

const mostOfOneArticle = 3;
const mostResults = 20;

/** The sections that hold every term, the best first. */
export function findSections(library: Library, terms: readonly string[]): LibrarySection[] {
  // A term scores once for each place that holds it: in title and text it counts 10 + 1 = 11,
  // however often it occurs there.
  const found = foldedSections(library).flatMap((folded) => {
    const scores = terms.map((term) =>
      places.reduce((sum, place) => sum + (folded[place].includes(term) ? worth[place] : 0), 0),
    );
    if (scores.includes(0)) return [];
    return [{ section: folded.section, score: scores.reduce((sum, score) => sum + score, 0) }];
  });
  const taken = new Map<string, number>();
  // The sort is stable, so equal scores keep the order of the guide. Counting comes after it, so
  // that an article keeps its best three.
  return found
    .sort((a, b) => b.score - a.score)
    .flatMap(({ section }) => {
      const count = (taken.get(section.slug) ?? 0) + 1;
      taken.set(section.slug, count);
      return count <= mostOfOneArticle ? [section] : [];
    })
    .slice(0, mostResults);
}
