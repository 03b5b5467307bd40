/*
 * Draws a checkbox inside its label, so that a press on the words switches it too. It keeps no
 * state: onChange reports the wish, and the parent passes the new value back as checked.
 */
import "./fields.css";

export function Checkbox({
  checked,
  onChange,
  label,
  hasOwnLabel,
  disabled,
}: {
  checked: boolean;
  onChange(checked: boolean): void;
  label: string;
  /** The label is a text that the person wrote. */
  hasOwnLabel?: boolean;
  disabled?: boolean;
}) {
  return (
    <label className="checkbox-row">
      <input
        type="checkbox"
        className="checkbox"
        checked={checked}
        disabled={disabled}
        onChange={(event) => onChange(event.target.checked)}
      />
      <span dir={hasOwnLabel ? "auto" : undefined}>{label}</span>
    </label>
  );
}
