/*
 * Gathers eight tables of Arabic texts under `tables`. The list in rest.ts names these eight
 * itself as well, so a table added here does not appear there by that alone.
 */
import { editorListTexts } from "../arabic/editorList.ts";
import { editorMoveTexts } from "../arabic/editorMove.ts";
import { editorTextTexts } from "../arabic/editorText.ts";
import { pagesTexts } from "../arabic/pages.ts";
import { shellTexts } from "../arabic/shell.ts";
import { shortcutTexts } from "../arabic/shortcuts.ts";
import { uiTexts } from "../arabic/ui.ts";
import { zenTexts } from "../arabic/zen.ts";

export const tables = [
  editorListTexts,
  editorMoveTexts,
  editorTextTexts,
  pagesTexts,
  shellTexts,
  shortcutTexts,
  uiTexts,
  zenTexts,
];
