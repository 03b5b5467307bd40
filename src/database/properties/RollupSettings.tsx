import type { Column } from "../../model/records.ts";
import { Select } from "../../ui/fields/Select.tsx";
import { rollupFunctions } from "../engine/calculations/calculationMenu.ts";
import type { PropertyHost } from "./propertyHost.ts";

interface RollupSettingsProps {
  view: PropertyHost;
  column: Column;
  onChange(change: (column: Column) => Column): void;
}

const functionOptions = rollupFunctions.map(({ fn, label }) => ({ value: fn as string, label }));
const propertyOption = ({ id, name }: Column) => ({
  value: id,
  label: name || "Untitled",
  isOwnText: name !== "",
});

/** Which related values a rollup takes, and what it makes of them. */
export function RollupSettings({ view, column, onChange }: RollupSettingsProps) {
  const { relationColumnId = "", targetColumnId = "", fn = "show_original" } = column.rollup ?? {};
  const relations = view.block.columns.filter(({ type }) => type === "relation");
  const relation = relations.find(({ id }) => id === relationColumnId);
  const related = view.databases.get(relation?.relationDatabaseId ?? "")?.block;
  const targets = related?.columns.filter(({ id, type }) => type !== "rollup" || id === targetColumnId) ?? [];

  const set = (settings: Column["rollup"]) =>
    onChange((latest) => ({
      ...latest,
      rollup: {
        relationColumnId: "",
        targetColumnId: "",
        fn: "show_original",
        ...latest.rollup,
        ...settings,
      },
    }));
  return (
    <>
      <Select
        label="Relation"
        value={relation ? relationColumnId : ""}
        options={[
          {
            value: "",
            label: relations.length > 0 ? "Choose a relation…" : "Add a relation property first",
          },
          ...relations.map(propertyOption),
        ]}
        onChange={(id) => set({ relationColumnId: id, targetColumnId: "" })}
      />
      <Select
        label="Property"
        value={targets.some(({ id }) => id === targetColumnId) ? targetColumnId : ""}
        disabled={!related}
        options={[{ value: "", label: "Choose a property…" }, ...targets.map(propertyOption)]}
        onChange={(id) => set({ targetColumnId: id })}
      />
      <Select label="Calculate" value={fn} options={functionOptions} onChange={(next) => set({ fn: next })} />
    </>
  );
}
