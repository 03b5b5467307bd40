/*
 * Draws key combinations as key caps, with a space between caps and "or" between combinations.
 * Labels and combinations double as React keys, so none may repeat within its list.
 */
import { Fragment } from "react";
import { shortcutKeyLabels } from "../../ui/shortcuts/shortcutText.ts";

/** One combination as key caps. */
export function ShortcutCombo({ combo }: { combo: string }) {
  return (
    <span className="key-caps" translate="no">
      {shortcutKeyLabels(combo).map((label, index) => (
        <Fragment key={label}>
          {index > 0 && " "}
          <kbd>{label}</kbd>
        </Fragment>
      ))}
    </span>
  );
}

/**
 * An empty list draws nothing; callers show their own words for that.
 */
export function ShortcutCombos({ combos }: { combos: readonly string[] }) {
  return combos.map((combo, index) => (
    <Fragment key={combo}>
      {index > 0 && <span className="key-or">or</span>}
      <ShortcutCombo combo={combo} />
    </Fragment>
  ));
}
