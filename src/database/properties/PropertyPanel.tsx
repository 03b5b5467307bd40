import type { Column } from "../../model/records.ts";
import type { PropertyHost } from "./propertyHost.ts";
import { SidePanel } from "./SidePanel.tsx";

export interface PropertyPanelProps {
  view: PropertyHost;
  column: Column;
  canDelete: boolean;
  /** Leads back to the editor of the property. */
  onBack(): void;
  onClose(): void;
}

/** The side panel of a relation or a button: what it links to, or what it does. */
export function PropertyPanel({ column, onClose }: PropertyPanelProps) {
  const label = column.type === "button" ? "Edit button" : "Relation settings";
  return (
    <SidePanel label={label} onClose={onClose}>
      <h2>{label}</h2>
    </SidePanel>
  );
}
