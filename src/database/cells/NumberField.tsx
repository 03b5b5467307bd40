import { useState } from "react";
import { TextField, type TextFieldProps } from "../../ui/fields/TextField.tsx";
import { plainNumberText } from "../engine/cells/numberFormat.ts";
import { readTypedNumber } from "./typedNumber.ts";

interface NumberFieldProps extends Omit<TextFieldProps, "value" | "onChange"> {
  value: number | string | undefined;
  /** Told at each letter that leaves a number, or nothing at all. */
  onChange(value: number | ""): void;
}

/** A number in settings, as people of the country write it. */
export function NumberField({ value, onChange, ...props }: NumberFieldProps) {
  const [typed, setTyped] = useState<string | null>(null);
  return (
    <TextField
      {...props}
      inputMode="decimal"
      dir="ltr"
      value={typed ?? plainNumberText(value)}
      onChange={({ target }) => {
        setTyped(target.value);
        const number = readTypedNumber(target.value);
        if (number !== undefined) onChange(number);
      }}
      onBlur={() => setTyped(null)}
    />
  );
}
