/*
 * Gathers the tables that the `rest` entry of textRooms.ts imports on demand. It is one of the
 * rooms that a wish left undefined stands for, so a part that names no room waits for this one
 * too.
 */
import { addonTexts } from "../arabic/addons.ts";
import { commonTexts } from "../arabic/common.ts";
import { databaseCellTexts } from "../arabic/databaseCells.ts";
import { databaseEngineTexts } from "../arabic/databaseEngine.ts";
import { databaseLayoutTexts } from "../arabic/databaseLayouts.ts";
import { databaseViewTexts } from "../arabic/databaseView.ts";
import { editorListTexts } from "../arabic/editorList.ts";
import { editorMoveTexts } from "../arabic/editorMove.ts";
import { editorTextTexts } from "../arabic/editorText.ts";
import { exchangeTexts } from "../arabic/exchange.ts";
import { formulaTexts } from "../arabic/formula.ts";
import { messageTexts } from "../arabic/messages.ts";
import { notionImportTexts } from "../arabic/notionImport.ts";
import { pagesTexts } from "../arabic/pages.ts";
import { rowPageTexts } from "../arabic/rowPage.ts";
import { shellTexts } from "../arabic/shell.ts";
import { shortcutTexts } from "../arabic/shortcuts.ts";
import { uiTexts } from "../arabic/ui.ts";
import { zenTexts } from "../arabic/zen.ts";

/**
 * The tables listed in databases.ts and menus.ts are named here one by one, not taken from those
 * lists. A table that belongs in both places has to be added in both.
 */
export const tables = [
  addonTexts,
  commonTexts,
  databaseCellTexts,
  databaseEngineTexts,
  databaseLayoutTexts,
  databaseViewTexts,
  editorListTexts,
  editorMoveTexts,
  editorTextTexts,
  exchangeTexts,
  formulaTexts,
  messageTexts,
  notionImportTexts,
  pagesTexts,
  rowPageTexts,
  shellTexts,
  shortcutTexts,
  uiTexts,
  zenTexts,
];
