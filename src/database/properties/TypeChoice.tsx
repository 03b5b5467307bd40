import { Check, ChevronsUpDown } from "lucide-react";
import { useEffect, useRef } from "react";
import type { ColumnType } from "../../model/records.ts";
import { propertyTypeIcon } from "../cells/propertyTypeIcon.ts";
import { offeredPropertyTypes, propertyTypeLabel } from "../engine/properties/propertyTypes.ts";

interface TypeChoiceProps {
  type: ColumnType;
  /** The title of the rows: it cannot become everything. */
  isTitle: boolean;
  isOpen: boolean;
  onToggle(): void;
  onChoose(type: ColumnType): void;
}

export function TypeList({
  type,
  isTitle,
  onChoose,
}: Pick<TypeChoiceProps, "type" | "isTitle" | "onChoose">) {
  const list = useRef<HTMLDivElement>(null);
  useEffect(() => {
    list.current?.querySelector<HTMLElement>('[aria-pressed="true"]')?.focus();
  }, []);
  return (
    <div ref={list} role="group" aria-label="Type">
      {offeredPropertyTypes(isTitle).map((entry) => {
        const Icon = propertyTypeIcon(entry.type);
        return (
          <button
            key={entry.type}
            type="button"
            aria-pressed={entry.type === type}
            className="menu-item type-entry"
            onClick={() => onChoose(entry.type)}
          >
            <Icon size={16} />
            <span>{entry.label}</span>
            <span className="menu-item-hint">{entry.description}</span>
            {entry.type === type && <Check size={15} className="menu-item-check" aria-hidden="true" />}
          </button>
        );
      })}
    </div>
  );
}

/** The type of a property, and all others when it is pressed. */
export function TypeChoice({ type, isTitle, isOpen, onToggle, onChoose }: TypeChoiceProps) {
  const Icon = propertyTypeIcon(type);
  return (
    <>
      <button type="button" className="text-field setting-button" aria-expanded={isOpen} onClick={onToggle}>
        <Icon size={15} />
        <span>{propertyTypeLabel(type)}</span>
        <ChevronsUpDown size={14} aria-hidden="true" />
      </button>
      {isOpen && <TypeList type={type} isTitle={isTitle} onChoose={onChoose} />}
    </>
  );
}
