import { useState } from "react";
import { Select } from "../../../ui/fields/Select.tsx";
import { TextField } from "../../../ui/fields/TextField.tsx";

/** No model is called so. */
const otherModel = " other";

interface ModelPickerProps {
  label: string;
  hint?: string;
  /** A model's id; empty for the fallback. */
  value: string;
  /** What the provider offers; empty when that is not known. */
  models: readonly string[];
  /** The model that is used when none is chosen. */
  fallback?: string;
  onChange(model: string): void;
}

/** Chooses among the models of a provider, or takes the id of any other. */
export function ModelPicker({ label, hint, value, models, fallback, onChange }: ModelPickerProps) {
  const [isOther, setOther] = useState(false);
  const [isWriting, setWriting] = useState(false);
  // The list may come while somebody types.
  if (isOther || isWriting || models.length === 0)
    return (
      <TextField
        label={label}
        hint={hint}
        dir="ltr"
        translate="no"
        spellCheck={false}
        autoComplete="off"
        autoFocus={isOther}
        placeholder={fallback}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        onFocus={() => setWriting(true)}
        onBlur={() => setWriting(false)}
      />
    );
  const named = value === "" || models.includes(value) ? models : [value, ...models];
  const options = [
    ...(fallback === undefined ? [] : [{ value: "", label: `Default (${fallback})` }]),
    ...named.map((id) => ({ value: id, label: id, isOwnText: true })),
    { value: otherModel, label: "Other…" },
  ];
  return (
    <Select
      label={label}
      hint={hint}
      value={value}
      options={options}
      onChange={(id) => (id === otherModel ? setOther(true) : onChange(id))}
    />
  );
}
