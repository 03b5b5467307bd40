/*
 * Supplies tests with a small site of four articles and with the HTML of their pages.
 */
import { openSite, type Site } from "./site.ts";

/** The guide as it will be with a few articles, and their pages as the server hands them out. */
export const someArticles = ["interface", "pages", "writing", "databases"];

export const englishSite = (path = "/guide/pages.html"): Site => openSite("en", path, someArticles);

/**
 * The pages hold the awkward cases on purpose: two headings with the same text, a link to an
 * article that does not exist, one to a section, one to the other language, and escaped
 * characters.
 */
export const articlePages: Readonly<Record<string, string>> = {
  interface: `<main><h1>Tour</h1><p class="lede">The window has a list.</p>
    <h2>The list</h2><table><tr><th>Key</th><td>Meaning</td></tr></table>
    <p>See <a href="/guide/pages.html">pages</a> and <a href="/guide/nowhere.html">nothing</a>.</p></main>`,
  pages: `<main><h1>Pages</h1><figure class="video">A film</figure><p class="lede">Make pages.</p>
    <h2>Trash</h2><ul><li>Open it</li><li>Restore</li></ul><h2>Trash</h2><p>Empty the Trash.</p>
    <a href="/guide/interface.html#the-list">the list</a></main>`,
  writing: `<main><h1>Writing</h1><p>Type &lt;b&gt; &amp; go on.</p><a href="/guide/ar/pages.html">x</a></main>`,
  databases: "<main><h1>Databases</h1><p>Rows and pages.</p></main>",
};
