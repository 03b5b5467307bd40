/*
 * Shows the settings of a relation that has a database already and stores them directly, without a
 * form to apply. What belongs to the property itself goes through its property changes, and what
 * reaches into the other database goes through edit. Whether the relation is two-way is worked out
 * from its mirror, and both the switch and the name of the other side depend on that. Choosing
 * another database or turning two-way on is handed to the caller, which has the screens for it.
 */
import { ArrowLeftRight, Shapes, Trash2 } from "lucide-react";
import type { DatabaseEdits } from "../../../model/operations/databases.ts";
import type { Column, ColumnType } from "../../../model/records.ts";
import { Select } from "../../../ui/fields/Select.tsx";
import { SwitchRow } from "../../../ui/fields/Switch.tsx";
import { MenuDivider, MenuItem } from "../../../ui/menu/MenuItem.tsx";
import { propertyTypeIcon } from "../../cells/propertyTypeIcon.ts";
import { useCellDraft } from "../../cells/useCellDraft.ts";
import { propertyTypeLabel } from "../../engine/properties/propertyTypes.ts";
import { changePropertyType, updateProperty } from "../../engine/properties/schemaChanges.ts";
import { removePairProperty } from "../../engine/relations/relationSetup.ts";
import { mirrorOf } from "../../engine/relations/setRelationCell.ts";
import { PropertyNameField } from "../PropertyNameField.tsx";
import { TypeList } from "../TypeChoice.tsx";
import { usePropertyChanges } from "../usePropertyChanges.ts";
import { LimitLine, RelatedToLine, type RelationPartProps } from "./relationLines.tsx";
import { SettingLine } from "./SettingLine.tsx";

interface RelationSettingsProps extends RelationPartProps {
  relatedId: string;
  canDelete: boolean;
  /**
   * Also reaches the related database, which the changes of this property do not.
   */
  edit(change: (databases: DatabaseEdits) => void): void;
  /** Begins to make the relation two-way. */
  onPair(): void;
  onBack(): void;
  onClose(): void;
}

/**
 * "always" exists only in this menu: a column says it by having no pageVisibility at all.
 */
type Visibility = "always" | NonNullable<Column["pageVisibility"]>;

const visibilities: readonly { value: Visibility; label: string }[] = [
  { value: "always", label: "Always show" },
  { value: "hide_empty", label: "Hide when empty" },
  { value: "hide", label: "Always hide" },
];

/** Everything there is to set about a relation that links to a database already. */
export function RelationSettings(props: RelationSettingsProps) {
  const { view, column, canPair, relatedId, canDelete, edit, onPickDatabase, onPair, onBack, onClose } =
    props;
  const { columns, id: databaseId } = view.block;
  const changes = usePropertyChanges(view, column.id);
  const related = view.databases.get(relatedId)?.block;
  const mirror = mirrorOf({ get: (id) => view.databases.get(id)?.block }, databaseId, column);
  // A mirror counts as the pair only if it is the very property this column names. With neither a
  // mirror nor a named pair, both sides are undefined and equal, and the result is still
  // undefined.
  const pair = mirror?.property.id === column.relationPairColumnId ? mirror?.property : undefined;
  // The first column is the title, which the list of types has to know.
  const isTitle = column.id === columns[0]?.id;

  const chooseType = (type: ColumnType) => {
    // The property is a relation already, so choosing that type again means choosing another
    // database. Its type is left as it is.
    if (type === "relation") return onPickDatabase();
    changes.change((latest) => changePropertyType(latest, type));
    // A button has a panel of its own, which takes the place of this one.
    if (type !== "button") onBack();
  };
  // The old limit is taken out first, so that no limit means no key: { name: "Tasks",
  // relationLimit: "one" } becomes { name: "Tasks" } when the limit is turned off.
  const setLimit = (isLimited: boolean) =>
    changes.change(({ relationLimit: _before, ...latest }) =>
      isLimited ? { ...latest, relationLimit: "one" } : latest,
    );
  // Works like the limit: going from "hide" to "always" removes the key instead of storing a word
  // that the column does not know.
  const setVisibility = (visibility: Visibility) =>
    changes.change(({ pageVisibility: _before, ...latest }) =>
      visibility === "always" ? latest : { ...latest, pageVisibility: visibility },
    );
  const toggleShown = (id: string) =>
    changes.change((latest) => {
      // Read from the latest column and not from the one drawn, so that two quick choices do not
      // undo each other. A missing list counts as empty.
      const shown = latest.relationShown ?? [];
      // New ids join at the end, so the list keeps the order in which they were chosen: ["a", "b"]
      // without "a" is ["b"], and choosing "a" again gives ["b", "a"].
      const relationShown = shown.includes(id) ? shown.filter((other) => other !== id) : [...shown, id];
      return { ...latest, relationShown };
    });

  return (
    <>
      <PropertyNameField column={column} onChange={changes.change} />
      <div>
        <SettingLine icon={Shapes} label="Type" value={propertyTypeLabel(column.type)}>
          {() => <TypeList type={column.type} isTitle={isTitle} onChoose={chooseType} />}
        </SettingLine>
        <RelatedToLine view={view} relatedId={relatedId} onClick={onPickDatabase} />
        <LimitLine isLimited={column.relationLimit === "one"} onChange={setLimit} />
        {canPair && (
          <SettingLine icon={ArrowLeftRight} label="Two-way relation" value={pair ? "On" : "Off"}>
            {() => (
              <SwitchRow
                label="Two-way relation"
                on={pair !== undefined}
                onChange={(on) =>
                  on ? onPair() : edit((databases) => removePairProperty(databases, databaseId, column.id))
                }
              />
            )}
          </SettingLine>
        )}
      </div>
      {pair && (
        <PairName
          pair={pair}
          onChange={(name) =>
            edit((databases) =>
              databases.update(relatedId, (latest) => {
                // The pair is looked up again, since it may have changed or gone after this was
                // drawn. Spreading the latest column keeps its other settings, and without one the
                // database stays as it is.
                const current = latest.columns.find(({ id }) => id === pair.id);
                return current ? updateProperty(latest, pair.id, { ...current, name }) : latest;
              }),
            )
          }
        />
      )}
      <MenuDivider />
      {related && related.columns.length > 1 && (
        <div role="group" aria-label="Shown in relation">
          <span className="field-label">Shown in relation</span>
          {related.columns.slice(1).map(({ id, name, type }) => (
            <MenuItem
              key={id}
              icon={propertyTypeIcon(type)}
              label={name || "Untitled"}
              hasOwnLabel={name !== ""}
              checked={column.relationShown?.includes(id) ?? false}
              onSelect={() => toggleShown(id)}
            />
          ))}
        </div>
      )}
      <Select
        label="Property visibility on pages"
        value={column.pageVisibility ?? "always"}
        options={visibilities}
        onChange={setVisibility}
      />
      <MenuDivider />
      <SwitchRow
        label="Wrap content"
        on={column.wrap ?? false}
        onChange={(wrap) => changes.change((latest) => ({ ...latest, wrap }))}
      />
      {canDelete && (
        <MenuItem
          icon={Trash2}
          label="Delete property"
          isDangerous
          onSelect={() => {
            // The panel closes first, as it is about the property that goes next.
            onClose();
            changes.remove();
          }}
        />
      )}
    </>
  );
}

/**
 * The text is taken without any parsing. As it stands outside the component, the draft gets the
 * same function on every render.
 */
const asTyped = (text: string) => text;

function PairName({ pair, onChange }: { pair: Column; onChange(name: string): void }) {
  // The draft holds what is typed and hands over a value, which is made text here because a name
  // has to be a string. The props it returns go to the input as they are.
  const field = useCellDraft(pair.name, asTyped, (name) => onChange(String(name)));
  return (
    <label className="field">
      <span className="field-label">Related property name</span>
      <input {...field} type="text" dir="auto" className="text-field" />
    </label>
  );
}
