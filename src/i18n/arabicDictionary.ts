import { accountTexts } from "./arabic/account.ts";
import { commonTexts } from "./arabic/common.ts";
import { databaseCellTexts } from "./arabic/databaseCells.ts";
import { databaseEngineTexts } from "./arabic/databaseEngine.ts";
import { databaseLayoutTexts } from "./arabic/databaseLayouts.ts";
import { databaseViewTexts } from "./arabic/databaseView.ts";
import { documentTexts } from "./arabic/documents.ts";
import { editorKindTexts } from "./arabic/editorKinds.ts";
import { editorListTexts } from "./arabic/editorList.ts";
import { editorMoveTexts } from "./arabic/editorMove.ts";
import { editorTextTexts } from "./arabic/editorText.ts";
import { formulaTexts } from "./arabic/formula.ts";
import { messageTexts } from "./arabic/messages.ts";
import { modelTexts } from "./arabic/model.ts";
import { pagesTexts } from "./arabic/pages.ts";
import { rowPageTexts } from "./arabic/rowPage.ts";
import { serverErrorTexts } from "./arabic/serverErrors.ts";
import { shellTexts } from "./arabic/shell.ts";
import { shortcutTexts } from "./arabic/shortcuts.ts";
import { storeTexts } from "./arabic/store.ts";
import { syncTexts } from "./arabic/sync.ts";
import { uiTexts } from "./arabic/ui.ts";

/** The texts of each room with their Arabic wording; a text stands in one of them only. */
export const arabicTables: readonly Record<string, string>[] = [
  commonTexts,
  modelTexts,
  shortcutTexts,
  documentTexts,
  uiTexts,
  serverErrorTexts,
  storeTexts,
  syncTexts,
  editorListTexts,
  editorMoveTexts,
  editorTextTexts,
  editorKindTexts,
  pagesTexts,
  accountTexts,
  shellTexts,
  formulaTexts,
  databaseCellTexts,
  databaseEngineTexts,
  databaseViewTexts,
  databaseLayoutTexts,
  rowPageTexts,
  messageTexts,
];

/**
 * Every English interface text with its Arabic wording. `{0}`, `{1}` stand for parts that code fills
 * in; where two such keys fit one text, the earlier one wins.
 */
export const arabicDictionary: Record<string, string> = Object.assign({}, ...arabicTables);
