import { accountTexts } from "./arabic/account.ts";
import { documentTexts } from "./arabic/documents.ts";
import { editorKindTexts } from "./arabic/editorKinds.ts";
import { editorListTexts } from "./arabic/editorList.ts";
import { editorMoveTexts } from "./arabic/editorMove.ts";
import { editorTextTexts } from "./arabic/editorText.ts";
import { messageTexts } from "./arabic/messages.ts";
import { modelTexts } from "./arabic/model.ts";
import { pagesTexts } from "./arabic/pages.ts";
import { serverErrorTexts } from "./arabic/serverErrors.ts";
import { shellTexts } from "./arabic/shell.ts";
import { shortcutTexts } from "./arabic/shortcuts.ts";
import { storeTexts } from "./arabic/store.ts";
import { syncTexts } from "./arabic/sync.ts";
import { uiTexts } from "./arabic/ui.ts";

/**
 * Every English interface text with its Arabic wording, one table for each room. `{0}`, `{1}` stand
 * for parts that code fills in; where two such keys fit one text, the earlier one wins.
 */
export const arabicDictionary: Record<string, string> = {
  ...modelTexts,
  ...shortcutTexts,
  ...documentTexts,
  ...uiTexts,
  ...serverErrorTexts,
  ...storeTexts,
  ...syncTexts,
  ...editorListTexts,
  ...editorMoveTexts,
  ...editorTextTexts,
  ...editorKindTexts,
  ...pagesTexts,
  ...accountTexts,
  ...shellTexts,
  ...messageTexts,
};
