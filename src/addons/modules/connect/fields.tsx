import { useState } from "react";
import { type ModuleRole, roleTypes } from "../../../database/engine/modules/moduleConfig.ts";
import { roleLabels } from "../../../database/engine/modules/moduleTexts.ts";
import type { DatabaseBlock } from "../../../model/records.ts";
import { Select } from "../../../ui/fields/Select.tsx";
import { TextField } from "../../../ui/fields/TextField.tsx";
import { withRole } from "../configChanges.ts";
import type { DatabaseSettings } from "./tileSettings.ts";

interface PropertyFieldProps {
  database: DatabaseBlock;
  plays: ModuleRole;
  value: string | undefined;
  /** The tile works without it. */
  optional?: boolean | undefined;
  onChange(columnId: string | undefined): void;
}

/** Chooses the property that plays a role. Any may name the rows. */
export function PropertyField({ database, plays, value, optional, onChange }: PropertyFieldProps) {
  const fitting = database.columns.filter(({ type }) => plays === "name" || roleTypes[plays].includes(type));
  const chosen = fitting.some(({ id }) => id === value) ? (value as string) : "";
  const none = { value: "", label: optional ? "None" : "Choose…" };
  return (
    <Select
      label={roleLabels[plays]}
      value={chosen}
      options={[
        ...(optional || !chosen ? [none] : []),
        ...fitting.map(({ id, name }) => ({ value: id, label: name, isOwnText: true })),
      ]}
      onChange={(id) => onChange(id || undefined)}
    />
  );
}

interface RoleFieldProps extends DatabaseSettings {
  plays: ModuleRole;
  optional?: boolean | undefined;
}

export function RoleField({ config, database, plays, optional, change }: RoleFieldProps) {
  return (
    <PropertyField
      {...{ database, plays, optional }}
      value={config.roles?.[plays]}
      onChange={(columnId) => change(withRole(plays, columnId))}
    />
  );
}

interface NumberFieldProps {
  label: string;
  value: number | undefined;
  min?: number;
  max?: number;
  placeholder?: string;
  /** What was typed; undefined when nothing is there. */
  onChange(value: number | undefined): void;
}

/** A number that counts at once. What is being typed stays as it is, also where only a part of it is sensible. */
export function NumberField({ value, onChange, ...rest }: NumberFieldProps) {
  const [typed, setTyped] = useState<string | null>(null);
  return (
    <TextField
      {...rest}
      type="number"
      value={typed ?? value ?? ""}
      onChange={({ target }) => {
        setTyped(target.value);
        onChange(target.value === "" ? undefined : target.valueAsNumber);
      }}
      onBlur={() => setTyped(null)}
    />
  );
}
