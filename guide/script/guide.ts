import "../../src/ui/fonts.css";
import "../../src/ui/tokens.css";
import "../guide.css";
import { giveIds } from "./headings.ts";
import { addCards, addLanguageSwitch, addPager, addSideList } from "./lists.ts";
import { addMap } from "./map/mapDialog.ts";
import { openLibrary } from "./search/library.ts";
import { addSearch } from "./search/searchBox.ts";
import { openSite } from "./site.ts";
import { addViewer } from "./viewer.ts";

/* What all pages of the guide share. Each page holds its own article alone, and is read without this, too. */

/** The slugs of all articles that this build has. */
declare const writtenArticles: readonly string[];

const site = openSite(document.documentElement.lang, location.pathname, writtenArticles);
const find = (selector: string) => document.querySelector(selector);
const [main, cards] = ["main", ".cards"].map(find);
// At once: the browser is about to look for the section that the address names.
if (main) giveIds(main);

function addShared(): void {
  const [side, pager, sheet, brand] = [".side", ".pager", ".sheet", ".side .brand"].map(find);
  if (side) addSideList(side, site);
  if (pager) addPager(pager, site);
  if (sheet) addLanguageSwitch(sheet, site);
  addViewer(site.words);
  const loadLibrary = openLibrary(site);
  if (brand) addSearch(brand, site, loadLibrary, addMap(site, loadLibrary));
}

if (cards) {
  addCards(cards, site);
  addShared();
} else {
  // An article is read first: what stands around it comes once it has been drawn.
  requestAnimationFrame(() => setTimeout(addShared));
}
