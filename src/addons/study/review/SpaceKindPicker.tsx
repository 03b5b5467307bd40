/*
 * Offers the kinds of `spaceKinds` as buttons and reports a press through `onPick`. It keeps no
 * choice itself, so the owner must pass the new value back for it to show.
 */
import type { SpaceKind } from "../cards/spaceData.ts";
import { spaceKinds } from "./spaceKinds.ts";
import "./create.css";

interface SpaceKindPickerProps {
  /**
   * Left out, the buttons carry no `aria-pressed` and are plain actions instead of a choice.
   */
  value?: SpaceKind;
  onPick(kind: SpaceKind): void;
}

export function SpaceKindPicker({ value, onPick }: SpaceKindPickerProps) {
  return (
    <div className="study-kinds">
      {spaceKinds.map(({ kind, icon, label, hint }) => (
        <button
          key={kind}
          type="button"
          aria-pressed={value === undefined ? undefined : kind === value}
          onClick={() => onPick(kind)}
        >
          <span aria-hidden="true">{icon}</span>
          <b>{label}</b>
          <small>{hint}</small>
        </button>
      ))}
    </div>
  );
}
