import { Database, Link2 } from "lucide-react";
import type { Column } from "../../../model/records.ts";
import { MenuItem } from "../../../ui/menu/MenuItem.tsx";
import { OwnText } from "../../cells/OwnText.tsx";
import { databaseName } from "../../cells/relation/databaseChoices.ts";
import type { PropertyHost } from "../propertyHost.ts";
import { SettingLine } from "./SettingLine.tsx";

/** The database that rows are linked to. */
export function RelatedToLine({
  view,
  relatedId,
  onClick,
}: {
  view: PropertyHost;
  relatedId: string;
  onClick(): void;
}) {
  const entry = view.databases.get(relatedId);
  const isOwn = relatedId === view.block.id;
  return (
    <SettingLine
      icon={Database}
      label="Related to"
      value={
        isOwn ? "This database" : <OwnText text={entry && databaseName(entry)} missing="Untitled database" />
      }
      onClick={onClick}
    />
  );
}

/** How many rows each row may link to. */
export function LimitLine({
  isLimited,
  onChange,
}: {
  isLimited: boolean;
  onChange(isLimited: boolean): void;
}) {
  return (
    <SettingLine icon={Link2} label="Limit" value={isLimited ? "1 page" : "No limit"}>
      {(close) =>
        [false, true].map((limit) => (
          <MenuItem
            key={String(limit)}
            label={limit ? "1 page" : "No limit"}
            checked={limit === isLimited}
            onSelect={() => {
              onChange(limit);
              close();
            }}
          />
        ))
      }
    </SettingLine>
  );
}

export interface RelationPartProps {
  view: PropertyHost;
  column: Column;
  /** Both sides can be changed together. */
  canPair: boolean;
  onPickDatabase(): void;
}
