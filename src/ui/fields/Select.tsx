import { ChevronsUpDown } from "lucide-react";
import { type SelectHTMLAttributes, useId } from "react";
import { describedBy, Field } from "./Field.tsx";

export interface SelectOption<Value extends string> {
  value: Value;
  label: string;
  /** The label is a text that the person wrote. */
  isOwnText?: boolean;
}

export interface SelectProps<Value extends string>
  extends Omit<SelectHTMLAttributes<HTMLSelectElement>, "onChange" | "value"> {
  label?: string;
  hint?: string;
  value: Value;
  options: readonly SelectOption<Value>[];
  onChange(value: Value): void;
}

export function Select<Value extends string>({
  label,
  hint,
  value,
  options,
  onChange,
  ...rest
}: SelectProps<Value>) {
  const madeId = useId();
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
          {options.map((option) => (
            <option key={option.value} value={option.value} dir={option.isOwnText ? "auto" : undefined}>
              {option.label}
            </option>
          ))}
        </select>
        <ChevronsUpDown size={14} aria-hidden="true" />
      </span>
    </Field>
  );
}
