/*
 * Edits the label and the steps of the button that a property carries. `ButtonActionsEditor` works
 * on a block, so the column is presented to it as one, and only the `actions` of the changed block
 * flow back into the column.
 */
import type { Column } from "../../../model/records.ts";
import { TextField } from "../../../ui/fields/TextField.tsx";
import { buttonBlockOfProperty } from "../../cells/button/buttonOfProperty.ts";
import { changeProperty, type PropertyHost } from "../propertyHost.ts";
import { SidePanel, SidePanelHead } from "../SidePanel.tsx";
import { ButtonActionsEditor } from "./ButtonActionsEditor.tsx";

interface ButtonPanelProps {
  view: PropertyHost;
  column: Column;
  onClose(): void;
}

/** What the button of a property is called, and what it does in each row. */
export function ButtonPanel({ view, column, onClose }: ButtonPanelProps) {
  // Merges a part of the settings into the latest column, so that changing the label keeps the
  // steps and the other way round. The order of the spreads counts: a column without a button that
  // gets `{ label: "Go" }` ends up with `{ label: "Go", actions: [] }`.
  const set = (settings: Column["button"]) =>
    changeProperty(view, column.id, (latest) => ({
      ...latest,
      button: { label: "", actions: [], ...latest.button, ...settings },
    }));
  return (
    <SidePanel label="Edit button" onClose={onClose}>
      <SidePanelHead title="Edit button" onClose={onClose} />
      <TextField
        aria-label="Button label"
        placeholder={column.name || "Button"}
        value={column.button?.label ?? ""}
        onChange={(event) => set({ label: event.target.value })}
      />
      <ButtonActionsEditor
        block={buttonBlockOfProperty(column)}
        rowDatabase={view.block}
        onChange={({ actions = [] }) => set({ actions })}
      />
    </SidePanel>
  );
}
