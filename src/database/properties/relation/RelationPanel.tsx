/*
 * Leads through the making and changing of a relation in one side panel with three screens: a list
 * of databases, a form and the settings. Picking another database begins a setup, which is only a
 * draft in local state; applying it writes to the databases and closes the panel. Picking the
 * database that is related already leads to the settings without a draft. Which screen shows
 * follows from the setup, the two picking flags and the related database, and is not stored.
 */
import { useState } from "react";
import { idList } from "../../../model/databaseIndex.ts";
import type { DatabaseEdits } from "../../../model/operations/databases.ts";
import type { Column, DatabaseBlock } from "../../../model/records.ts";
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
  // Takes the place of the workspace where there is none: any other id finds no database, and an
  // update to it changes nothing.
  const alone: DatabaseEdits = {
    get: (id) => (id === block.id ? block : undefined),
    update: (id, edit) => id === block.id && change(edit),
  };
  return (edit: (databases: DatabaseEdits) => void) =>
    actions ? actions.updateDatabases(edit) : edit(alone);
}

/** Whether a relation still is as it was made: it leads to its own database and links nothing. */
const isUnused = (
  { id, relationDatabaseId, relationPairColumnId }: Column,
  { id: ownId, rows }: DatabaseBlock,
) =>
  relationDatabaseId === ownId &&
  !relationPairColumnId &&
  rows.every(({ cells }) => idList(cells[id]).length === 0);

/** Where a relation is set up: to which database, how many links, and whether both sides show them. */
export function RelationPanel({ view, column, canDelete, onBack, onClose }: RelationPanelProps) {
  const { block, databases } = view;
  const edit = useRelationEdit(view);
  // A pair is a property in the other database, which can only be written through the actions of
  // the workspace.
  const canPair = useDatabaseActions() !== null;
  const [setup, setSetup] = useState<RelationSetup | null>(null);
  const relatedId = column.relationDatabaseId;
  // A new relation leads to its own rows. Most people want others: they choose before anything else.
  const [isFresh, setFresh] = useState(() => isUnused(column, block));
  const [isPicking, setPicking] = useState(false);
  const nameOf = (id: string) => {
    const entry = databases.get(id);
    return entry ? databaseName(entry) : "Untitled database";
  };
  // Active only when the picker was asked for from the form or the settings; closing the layer
  // then leads to the settings. The first picker of a fresh relation adds no layer.
  useLayer(() => setPicking(false), isPicking);

  const leavePicker = () => {
    // A fresh relation would otherwise never get past the picker when its own database is chosen,
    // as that pick begins no setup.
    setFresh(false);
    setPicking(false);
  };
  const begin = (targetId: string, twoWay: boolean) => {
    leavePicker();
    // Only a draft is made here. The column keeps its old database until the form is applied.
    setSetup(startRelationSetup(column, block, targetId, nameOf(targetId), twoWay));
  };
  const pickAgain = () => {
    // A setup wins over the picker, so it has to go for the picker to show. What was typed in the
    // form goes with it.
    setSetup(null);
    setPicking(true);
  };
  const shared = { view, column, canPair, onPickDatabase: pickAgain };

  // The order matters: a setup comes before the picker, and the picker before the settings. A
  // fresh relation starts with no setup and isFresh true, which gives "databases"; picking another
  // database gives "form"; picking its own gives "settings". Without a related database there is
  // nothing to set, so the picker shows whatever the flags say.
  const screen = setup ? "form" : isFresh || isPicking || !relatedId ? "databases" : "settings";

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
              // Both sides are written within one edit, by id, so the setup is applied to the
              // databases that the edit hands over and not to the block drawn here.
              edit((all) => applyRelationSetup(all, block.id, column.id, setup));
              setSetup(null);
              onClose();
            }}
          />
        </>
      ) : screen === "databases" || !relatedId ? (
        <>
          <SidePanelHead title="Related to" onClose={onClose} />
          <DatabasePicker
            thisDatabaseId={block.id}
            selectedId={relatedId}
            onPick={(id) => (id === relatedId ? leavePicker() : begin(id, false))}
            onClear={
              relatedId === undefined
                ? undefined
                : () => {
                    leavePicker();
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
