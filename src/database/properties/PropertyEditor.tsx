import { Trash2 } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { withDirectionMarks } from "../../formula/editing/directionMarks.ts";
import { cellFormOf } from "../../model/kinds/propertyKinds.ts";
import type { Column, ColumnType } from "../../model/records.ts";
import { lazyPart } from "../../ui/lazyPart.tsx";
import { MenuDivider, MenuItem } from "../../ui/menu/MenuItem.tsx";
import { databaseName } from "../cells/relation/databaseChoices.ts";
import { isTagType } from "../engine/properties/propertyTypes.ts";
import { changePropertyType } from "../engine/properties/schemaChanges.ts";
import type { DatabaseView } from "../views/databaseView.ts";
import { useUndoSteps } from "../views/useUndoSteps.ts";
import { NumberSettings } from "./NumberSettings.tsx";
import { OptionList } from "./options/OptionList.tsx";
import { PropertyNameField } from "./PropertyNameField.tsx";
import type { PropertyHost } from "./propertyHost.ts";
import { RollupSettings } from "./RollupSettings.tsx";
import { SettingButton } from "./SettingButton.tsx";
import { TableSettings } from "./TableSettings.tsx";
import { TypeChoice } from "./TypeChoice.tsx";
import { usePropertyChanges } from "./usePropertyChanges.ts";
import "./propertyEditor.css";

const FormulaEditor = lazyPart(() =>
  import("./formula/FormulaEditor.tsx").then((file) => file.FormulaEditor),
);

export interface PropertyEditorProps {
  view: PropertyHost;
  column: Column;
  /** Opens the side panel of a relation or button property (`PropertyPanel`). */
  onOpenPanel(): void;
  onClose(): void;
  /** Given by a table: there properties are sorted by, calculated, hidden, grouped by, frozen and copied, too. */
  table?: { view: DatabaseView; onShowFilters(): void };
}

/** Types whose settings need more room than a menu has. */
const typesWithPanel: readonly ColumnType[] = ["relation", "button"];

/** Everything there is to set about a property; it stands in a floating menu under its name. */
export function PropertyEditor({ view, column, onOpenPanel, onClose, table }: PropertyEditorProps) {
  const changes = usePropertyChanges(view, column.id);
  const asUndoStep = useUndoSteps();
  const [isChoosingType, setChoosingType] = useState(false);
  const [isWriting, setWriting] = useState(false);
  const writeFirst = useEffectEvent(() => setWriting(column.type === "formula" && !column.formula?.trim()));
  // Once the menu stands: the editor of the formula lies over it, and Escape reaches the editor first.
  useEffect(() => writeFirst(), []);
  const { columns } = view.block;
  const isTitle = column.id === columns[0]?.id;
  const relatedId = column.relationDatabaseId ?? "";
  const related = view.databases.get(relatedId);

  const chooseType = (type: ColumnType) => {
    setChoosingType(false);
    if (type === column.type) return;
    changes.change((latest) => changePropertyType(latest, type));
    if (typesWithPanel.includes(type)) onOpenPanel();
    else if (type === "formula" && !column.formula?.trim()) setWriting(true);
  };

  return (
    // What one press changes is undone by itself, however soon the next one follows.
    <div className="property-editor" onClickCapture={() => asUndoStep(() => {})}>
      <PropertyNameField column={column} onChange={changes.change} onEnter={onClose} />
      <TypeChoice
        type={column.type}
        isTitle={isTitle}
        isOpen={isChoosingType}
        onToggle={() => setChoosingType(!isChoosingType)}
        onChoose={chooseType}
      />
      {!isChoosingType && (
        <>
          {column.type === "formula" && (
            <SettingButton label="Formula" onClick={() => setWriting(true)}>
              {column.formula?.trim() ? (
                <code dir="ltr">{withDirectionMarks(column.formula.trim())}</code>
              ) : (
                "Write a formula…"
              )}
            </SettingButton>
          )}
          {column.type === "relation" && (
            <SettingButton label="Related to" onClick={onOpenPanel}>
              {related ? <span dir="auto">{databaseName(related)}</span> : "Choose a database"}
            </SettingButton>
          )}
          {column.type === "button" && (
            <SettingButton label="Button" onClick={onOpenPanel}>
              Edit actions
            </SettingButton>
          )}
          {column.type === "rollup" && (
            <RollupSettings view={view} column={column} onChange={changes.change} />
          )}
          {(cellFormOf(column.type) === "number" || column.type === "rollup") && (
            <NumberSettings column={column} onChange={changes.change} />
          )}
          {isTagType(column.type) && <OptionList view={view} column={column} />}
          {table && (
            <TableSettings
              {...table}
              column={column}
              canHide={!isTitle}
              onChange={changes.change}
              onChooseType={() => setChoosingType(true)}
              onClose={onClose}
            />
          )}
          <MenuDivider />
          <MenuItem
            icon={Trash2}
            label="Delete property"
            isDangerous
            disabled={isTitle || columns.length < 2}
            onSelect={() => {
              onClose();
              changes.remove();
            }}
          />
        </>
      )}
      {isWriting && (
        <FormulaEditor
          view={view}
          column={column}
          onSave={(formula) => {
            changes.change((latest) => ({ ...latest, formula }));
            setWriting(false);
          }}
          onClose={() => setWriting(false)}
        />
      )}
    </div>
  );
}
