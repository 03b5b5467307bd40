import { useEffect, useEffectEvent, useState } from "react";
import type { Column } from "../../model/records.ts";
import { usePageLeaving } from "../../ui/fields/usePageLeaving.ts";
import { isByFinger } from "../../ui/isByFinger.ts";
import { isImeKey } from "../../ui/shortcuts/keyCombos.ts";

interface PropertyNameFieldProps {
  column: Column;
  onChange(change: (column: Column) => Column): void;
  onEnter?(): void;
}

/**
 * The name of a property, which counts once the field is left: formulas follow it, and half a name may be the whole
 * one of another property.
 */
export function PropertyNameField({ column, onChange, onEnter }: PropertyNameFieldProps) {
  const [draft, setDraft] = useState<string | null>(null);
  const store = () => {
    if (draft !== null && draft !== column.name) onChange((latest) => ({ ...latest, name: draft }));
  };
  const storeNow = useEffectEvent(store);
  usePageLeaving(store);
  // The menu may close around the field.
  useEffect(() => () => storeNow(), []);
  return (
    <input
      type="text"
      dir="auto"
      className="text-field"
      aria-label="Property name"
      placeholder="Property name"
      data-autofocus={isByFinger() ? undefined : "select"}
      value={draft ?? column.name}
      onChange={(event) => setDraft(event.target.value)}
      onBlur={() => {
        store();
        setDraft(null);
      }}
      onKeyDown={(event) => {
        if (event.key !== "Enter" || isImeKey(event.nativeEvent)) return;
        // What has the focus afterwards would take the key for a press.
        event.preventDefault();
        onEnter?.();
      }}
    />
  );
}
