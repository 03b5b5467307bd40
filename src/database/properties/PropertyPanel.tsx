import { useEffect } from "react";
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
  const { id } = props.column;
  useEffect(
    () => () => {
      // What opened the panel may be gone with its menu: the property itself then leads on.
      setTimeout(() => {
        const heading = document.querySelector<HTMLElement>(`[data-live-col="${CSS.escape(id)}"] button`);
        if (document.activeElement === document.body) heading?.focus({ preventScroll: true });
      });
    },
    [id],
  );
  const Panel = props.column.type === "button" ? ButtonPanel : RelationPanel;
  return <Panel {...props} />;
}
