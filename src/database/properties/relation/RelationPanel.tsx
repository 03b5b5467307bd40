import { useState } from "react";
import type { DatabaseEdits } from "../../../model/operations/databases.ts";
import type { Column } from "../../../model/records.ts";
import { useDatabaseActions } from "../../../seams/workspaceContexts.ts";
import { useLayer } from "../../../ui/layers.ts";
import { DatabasePicker } from "../../cells/relation/DatabasePicker.tsx";
import { databaseName } from "../../cells/relation/databaseChoices.ts";
import {
  applyRelationSetup,
  clearRelation,
  type RelationSetup,
  startRelationSetup,
} from "../../engine/relations/relationSetup.ts";
import type { PropertyHost } from "../propertyHost.ts";
import { SidePanel, SidePanelHead } from "../SidePanel.tsx";
import { RelationForm } from "./RelationForm.tsx";
import { RelationSettings } from "./RelationSettings.tsx";

export interface RelationPanelProps {
  view: PropertyHost;
  column: Column;
  canDelete: boolean;
  onBack(): void;
  onClose(): void;
}

/** Edits both sides of a relation; without the workspace around it a database only knows itself. */
function useRelationEdit({ block, change }: PropertyHost) {
  const actions = useDatabaseActions();
  const alone: DatabaseEdits = {
    get: (id) => (id === block.id ? block : undefined),
    update: (id, edit) => id === block.id && change(edit),
  };
  return (edit: (databases: DatabaseEdits) => void) =>
    actions ? actions.updateDatabases(edit) : edit(alone);
}

/** Where a relation is set up: to which database, how many links, and whether both sides show them. */
export function RelationPanel({ view, column, canDelete, onBack, onClose }: RelationPanelProps) {
  const { block, databases } = view;
  const edit = useRelationEdit(view);
  const canPair = useDatabaseActions() !== null;
  const [setup, setSetup] = useState<RelationSetup | null>(null);
  const [isPicking, setPicking] = useState(false);
  const relatedId = column.relationDatabaseId;
  const nameOf = (id: string) => {
    const entry = databases.get(id);
    return entry ? databaseName(entry) : "Untitled database";
  };
  useLayer(() => setPicking(false), isPicking);

  const begin = (targetId: string, twoWay: boolean) => {
    setPicking(false);
    setSetup(startRelationSetup(column, block, targetId, nameOf(targetId), twoWay));
  };
  const pickAgain = () => {
    setSetup(null);
    setPicking(true);
  };
  const shared = { view, column, canPair, onPickDatabase: pickAgain };

  const screen = setup ? "form" : isPicking || !relatedId ? "databases" : "settings";

  return (
    <SidePanel label="Relation settings" screen={screen} onClose={onClose}>
      {setup ? (
        <>
          <SidePanelHead title={relatedId ? "Edit relation" : "New relation"} onClose={onClose} />
          <RelationForm
            {...shared}
            setup={setup}
            onChange={setSetup}
            onApply={() => {
              edit((all) => applyRelationSetup(all, block.id, column.id, setup));
              setSetup(null);
              onClose();
            }}
          />
        </>
      ) : isPicking || !relatedId ? (
        <>
          <SidePanelHead title="Related to" onClose={onClose} />
          <DatabasePicker
            thisDatabaseId={block.id}
            selectedId={relatedId}
            onPick={(id) => (id === relatedId ? setPicking(false) : begin(id, false))}
            onClear={
              relatedId === undefined
                ? undefined
                : () => {
                    setPicking(false);
                    edit((all) => clearRelation(all, block.id, column.id));
                  }
            }
          />
        </>
      ) : (
        <>
          <SidePanelHead title="Edit property" onBack={onBack} onClose={onClose} />
          <RelationSettings
            {...shared}
            relatedId={relatedId}
            edit={edit}
            canDelete={canDelete}
            onPair={() => begin(relatedId, true)}
            onBack={onBack}
            onClose={onClose}
          />
        </>
      )}
    </SidePanel>
  );
}
