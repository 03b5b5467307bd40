import type { Column } from "../../model/records.ts";
import { ButtonPanel } from "./button/ButtonPanel.tsx";
import type { PropertyHost } from "./propertyHost.ts";
import { RelationPanel } from "./relation/RelationPanel.tsx";

export interface PropertyPanelProps {
  view: PropertyHost;
  column: Column;
  canDelete: boolean;
  /** Leads back to the editor of the property. */
  onBack(): void;
  onClose(): void;
}

/** The side panel of a relation or a button: what it links to, or what it does. */
export function PropertyPanel(props: PropertyPanelProps) {
  const Panel = props.column.type === "button" ? ButtonPanel : RelationPanel;
  return <Panel {...props} />;
}
