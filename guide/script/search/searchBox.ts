/*
 * Puts the search field and its results after the brand and ties them to the keyboard. Each input
 * is split into terms, the library is awaited, and the ranked sections replace the old results as
 * links with excerpts. Arrow keys move between field and links, and a shortcut on the document
 * leads to the field. The brand must already have a parent.
 */
import { element, icon } from "../element.ts";
import type { Site } from "../site.ts";
import { termsOf } from "./folding.ts";
import type { Library, LibrarySection } from "./library.ts";
import { findSections } from "./ranking.ts";
import { snippet } from "./snippet.ts";

/** Whether a key belongs to a text that somebody writes. */
const isTyping = (target: EventTarget | null) =>
  target instanceof HTMLElement && (target.isContentEditable || target.matches("input, textarea"));

/** The search field above the list of articles, with its results. `beside` stands at the end of its line. */
export function addSearch(
  brand: Element,
  { href, words }: Site,
  loadLibrary: () => Promise<Library>,
  beside: Element,
): void {
  const field = element("input", {
    type: "search",
    placeholder: words.search,
    "aria-label": words.search,
    autocomplete: "off",
    spellcheck: "false",
  });
  const magnifier = icon("m21 21-4.34-4.34", "M19 11a8 8 0 1 1-16 0 8 8 0 0 1 16 0");
  const box = element("label", { class: "find-box" }, magnifier, field, element("kbd", {}, "/"));
  const results = element("div", {
    class: "results",
    role: "region",
    "aria-label": words.results,
    "aria-live": "polite",
  });
  results.hidden = true;
  brand.after(element("div", { class: "find" }, box, beside), results);

  const note = (text: string) => element("p", { class: "results-note" }, text);
  const resultFor = ({ slug, title, heading, id, text }: LibrarySection, terms: readonly string[]) => {
    // What comes before the first heading has an empty id, and its link then leads to the article
    // without a "#".
    const link = element("a", { href: href(slug) + (id && `#${id}`) }, element("b", {}, title));
    if (heading) link.append(element("span", {}, heading));
    if (text) link.append(snippet(text, terms));
    return link;
  };

  // The loading note shows only until the library has answered once. After that the old results
  // stay until the new ones replace them, without a flicker.
  let hasAnswered = false;
  async function search(): Promise<void> {
    const terms = termsOf(field.value);
    brand.parentElement?.classList.toggle("searching", terms.length > 0);
    results.hidden = terms.length === 0;
    if (terms.length === 0) return;
    if (!hasAnswered) results.replaceChildren(note(words.loading));
    const library = await loadLibrary();
    hasAnswered = true;
    // Somebody who types on gets the answer to the newest question alone.
    if (termsOf(field.value).join(" ") !== terms.join(" ")) return;
    const links = findSections(library, terms).map((section) => resultFor(section, terms));
    results.replaceChildren(...(links.length > 0 ? links : [note(words.none)]));
  }
  field.addEventListener("input", () => void search());
  // Starts loading before the first letter is typed; searches that follow share the same promise.
  field.addEventListener("focus", () => void loadLibrary());

  field.addEventListener("keydown", (event) => {
    // Hidden results keep their links in the page, so Enter on an empty field must not reach them.
    const first = results.hidden ? null : results.querySelector("a");
    if (event.key === "Escape") {
      field.value = "";
      // Setting the value from a script fires no input event, so the results are hidden by this
      // call.
      void search();
    } else if (event.key === "Enter") first?.click();
    else if (event.key === "ArrowDown") first?.focus();
    else return;
    event.preventDefault();
  });
  results.addEventListener("keydown", (event) => {
    const links = Array.from(results.querySelectorAll("a"));
    const current = links.indexOf(event.target as HTMLAnchorElement);
    // On the last link Down stays there. On the first one Up finds nothing at -1 and goes to the
    // field.
    if (event.key === "ArrowDown") links[Math.min(current + 1, links.length - 1)]?.focus();
    else if (event.key === "ArrowUp") (links[current - 1] ?? field).focus();
    else if (event.key === "Escape") field.focus();
    else return;
    event.preventDefault();
  });
  document.addEventListener("keydown", (event) => {
    // With Ctrl or Cmd only K counts, in either case, so Ctrl+/ does nothing here.
    const isModified = event.ctrlKey || event.metaKey;
    const isWish = isModified ? event.key.toLowerCase() === "k" : event.key === "/";
    if (!isWish || event.altKey || isTyping(event.target) || document.querySelector("dialog.map[open]"))
      return;
    event.preventDefault();
    field.focus();
  });
}
