import { requestNotificationPermission } from "../../cloud/notifications/permission.ts";
import { NumberField } from "../../database/cells/NumberField.tsx";
import { formatColumnNumber } from "../../database/engine/cells/numberFormat.ts";
import { databaseCells } from "../../database/engine/computing/databaseCells.ts";
import { isPageHidden } from "../../database/engine/modules/hiddenPages.ts";
import { resolveModule } from "../../database/engine/modules/resolveModule.ts";
import { rowNamer } from "../../database/engine/modules/rows/rowTexts.ts";
import { selectRows } from "../../database/engine/modules/rows/selectRows.ts";
import { filterOperators, filterValueKind } from "../../database/engine/views/filterOperators.ts";
import { localize } from "../../i18n/localize.ts";
import { databasesIn, indexDatabases, withoutRowContents } from "../../model/databaseIndex.ts";
import { PageIcon } from "../../seams/PageIcon.tsx";
import { useDatabaseIndex } from "../../seams/workspaceContexts.ts";
import { Button } from "../../ui/Button.tsx";
import { Dialog } from "../../ui/dialog/Dialog.tsx";
import { Checkbox } from "../../ui/fields/Checkbox.tsx";
import { Select } from "../../ui/fields/Select.tsx";
import { SwitchRow } from "../../ui/fields/Switch.tsx";
import { TextArea, TextField } from "../../ui/fields/TextField.tsx";
import { isCovered, useHeldFocus } from "../../ui/focus.ts";
import { IconButton } from "../../ui/IconButton.tsx";
import { useLayer } from "../../ui/layers.ts";
import { lazyCode, lazyPart } from "../../ui/lazyPart.tsx";
import { FloatingMenu } from "../../ui/menu/FloatingMenu.tsx";
import { MenuCaption, MenuDivider, MenuItem } from "../../ui/menu/MenuItem.tsx";
import { prefersReducedMotion } from "../../ui/motion.ts";
import { eventCombos, isImeKey, isPlainKey, keyLetter } from "../../ui/shortcuts/keyCombos.ts";

/**
 * What the add-ons of this repository share with the interface, by its path in `src/`: they import it like
 * anybody else, and their bundles read it here. With a copy of its own an add-on would compute every formula
 * once more, and Escape would close two things at once. The build reads this list (`scripts/addons/`). Name
 * each export by itself, and only what an add-on uses: the first screen keeps all that stands here.
 */
export const houseModules = {
  "cloud/notifications/permission.ts": { requestNotificationPermission },
  "database/cells/NumberField.tsx": { NumberField },
  "database/engine/cells/numberFormat.ts": { formatColumnNumber },
  "database/engine/computing/databaseCells.ts": { databaseCells },
  "database/engine/modules/hiddenPages.ts": { isPageHidden },
  "database/engine/modules/resolveModule.ts": { resolveModule },
  "database/engine/modules/rows/rowTexts.ts": { rowNamer },
  "database/engine/modules/rows/selectRows.ts": { selectRows },
  "database/engine/views/filterOperators.ts": { filterOperators, filterValueKind },
  "i18n/localize.ts": { localize },
  "model/databaseIndex.ts": { databasesIn, indexDatabases, withoutRowContents },
  "seams/PageIcon.tsx": { PageIcon },
  "seams/workspaceContexts.ts": { useDatabaseIndex },
  "ui/Button.tsx": { Button },
  "ui/IconButton.tsx": { IconButton },
  "ui/dialog/Dialog.tsx": { Dialog },
  "ui/fields/Checkbox.tsx": { Checkbox },
  "ui/fields/Select.tsx": { Select },
  "ui/fields/Switch.tsx": { SwitchRow },
  "ui/fields/TextField.tsx": { TextArea, TextField },
  "ui/focus.ts": { isCovered, useHeldFocus },
  "ui/layers.ts": { useLayer },
  "ui/lazyPart.tsx": { lazyCode, lazyPart },
  "ui/menu/FloatingMenu.tsx": { FloatingMenu },
  "ui/menu/MenuItem.tsx": { MenuCaption, MenuDivider, MenuItem },
  "ui/motion.ts": { prefersReducedMotion },
  "ui/shortcuts/keyCombos.ts": { eventCombos, isImeKey, isPlainKey, keyLetter },
};
