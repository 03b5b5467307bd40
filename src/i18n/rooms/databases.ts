/*
 * Gathers five tables of Arabic texts under `tables`. The list in rest.ts names the same five
 * itself, so neither follows changes to the other.
 */
import { databaseCellTexts } from "../arabic/databaseCells.ts";
import { databaseEngineTexts } from "../arabic/databaseEngine.ts";
import { databaseLayoutTexts } from "../arabic/databaseLayouts.ts";
import { databaseViewTexts } from "../arabic/databaseView.ts";
import { rowPageTexts } from "../arabic/rowPage.ts";

export const tables = [
  databaseCellTexts,
  databaseEngineTexts,
  databaseLayoutTexts,
  databaseViewTexts,
  rowPageTexts,
];
