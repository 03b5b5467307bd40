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

const side = find(".side");
const [cards, pager, sheet, main] = [".cards", ".pager", ".sheet", "main"].map(find);
if (side) addSideList(side, site);
if (cards) addCards(cards, site);
if (pager) addPager(pager, site);
if (sheet) addLanguageSwitch(sheet, site);
addViewer(site.words);
if (main) giveIds(main);
const brand = find(".side .brand");
const loadLibrary = openLibrary(site);
if (brand) addSearch(brand, site, loadLibrary, addMap(site, loadLibrary));
