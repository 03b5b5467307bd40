/*
 * Shows what is chosen for a relation before it is stored: its name, its database, its limit and,
 * where a pair is possible, the property on the other side. It keeps no state of its own: the
 * caller holds the setup and gets a new one with every change. Nothing is applied until the form
 * is submitted.
 */
import type { FormEvent } from "react";
import { Button } from "../../../ui/Button.tsx";
import { SwitchRow } from "../../../ui/fields/Switch.tsx";
import { TextField } from "../../../ui/fields/TextField.tsx";
import type { RelationSetup } from "../../engine/relations/relationSetup.ts";
import { LimitLine, RelatedToLine, type RelationPartProps } from "./relationLines.tsx";

interface RelationFormProps extends RelationPartProps {
  setup: RelationSetup;
  /**
   * Gets the whole setup with one field replaced. Turning two-way off therefore hides the other
   * name but keeps it, and it is there again when the switch goes back on.
   */
  onChange(setup: RelationSetup): void;
  onApply(): void;
}

/** What is chosen before a property is related to a database. */
export function RelationForm({ view, canPair, onPickDatabase, setup, onChange, onApply }: RelationFormProps) {
  const submit = (event: FormEvent) => {
    // Without this the browser would send the form itself and load a page.
    event.preventDefault();
    onApply();
  };
  return (
    <form className="relation-form" onSubmit={submit}>
      <TextField
        aria-label="Property name"
        data-autofocus="select"
        value={setup.name}
        onChange={(event) => onChange({ ...setup, name: event.target.value })}
      />
      <div>
        <RelatedToLine view={view} relatedId={setup.targetId} onClick={onPickDatabase} />
        <LimitLine isLimited={setup.limit} onChange={(limit) => onChange({ ...setup, limit })} />
        {canPair && (
          <SwitchRow
            label="Two-way relation"
            on={setup.twoWay}
            onChange={(twoWay) => onChange({ ...setup, twoWay })}
          />
        )}
      </div>
      {canPair && setup.twoWay && (
        <TextField
          label="Related property name"
          value={setup.pairName}
          onChange={(event) => onChange({ ...setup, pairName: event.target.value })}
        />
      )}
      <Button type="submit" variant="primary">
        Add relation
      </Button>
    </form>
  );
}
