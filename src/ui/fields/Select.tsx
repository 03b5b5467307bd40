/*
 * Draws a native select within a Field, which adds the label and the hint. The parent holds the
 * value, and onChange hands over the chosen value instead of the event. Other attributes go
 * through to the select element.
 */
import { ChevronsUpDown } from "lucide-react";
import { type SelectHTMLAttributes, useId } from "react";
import { describedBy, Field } from "./Field.tsx";

export interface SelectOption<Value extends string> {
  value: Value;
  label: string;
  /** The label is a text that the person wrote. */
  isOwnText?: boolean;
}

/**
 * The native onChange and value are left out so that the typed ones below can take their place.
 */
export interface SelectProps<Value extends string>
  extends Omit<SelectHTMLAttributes<HTMLSelectElement>, "onChange" | "value"> {
  label?: string;
  hint?: string;
  value: Value;
  /**
   * These stand before the groups, outside any heading.
   */
  options: readonly SelectOption<Value>[];
  /** More options, each list under its heading. */
  groups?: readonly { label: string; options: readonly SelectOption<Value>[] }[];
  onChange(value: Value): void;
}

/**
 * The value serves as the key, so it must be unique within its list.
 */
const drawOption = ({ value, label, isOwnText }: SelectOption<string>) => (
  <option key={value} value={value} dir={isOwnText ? "auto" : undefined}>
    {label}
  </option>
);

export function Select<Value extends string>({
  label,
  hint,
  value,
  options,
  groups = [],
  onChange,
  ...rest
}: SelectProps<Value>) {
  const madeId = useId();
  // An id from the caller wins. The label and the id of the hint are both built on it, so Field,
  // the select and describedBy must get the same one.
  const id = rest.id ?? madeId;
  return (
    <Field id={id} label={label} hint={hint}>
      <span className="select">
        <select
          {...rest}
          id={id}
          className="text-field"
          aria-describedby={describedBy(id, { hint })}
          value={value}
          onChange={(event) => onChange(event.target.value as Value)}
        >
          {options.map(drawOption)}
          {groups.map((group) => (
            <optgroup key={group.label} label={group.label}>
              {group.options.map(drawOption)}
            </optgroup>
          ))}
        </select>
        <ChevronsUpDown size={14} aria-hidden="true" />
      </span>
    </Field>
  );
}
