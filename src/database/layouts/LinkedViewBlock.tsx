import { LockKeyhole, Trash2 } from "lucide-react";
import { use, useRef, useState, useSyncExternalStore } from "react";
import { findDatabaseBlock } from "../../model/blocks/databases.ts";
import type { DatabaseEntry } from "../../model/databaseIndex.ts";
import { newId } from "../../model/ids.ts";
import type { Block, DatabaseBlock, ViewBlock } from "../../model/records.ts";
import type { BlockKindProps } from "../../seams/blockProps.ts";
import {
  RowOpenContext,
  type RowOpenRequest,
  UnlockNotesContext,
  useDatabaseActions,
  useDatabaseEditing,
  useDatabaseIndex,
  useRowOpen,
} from "../../seams/workspaceContexts.ts";
import { WorkspaceStoreContext } from "../../store/workspace/useWorkspace.ts";
import { Button } from "../../ui/Button.tsx";
import { isByFinger } from "../../ui/isByFinger.ts";
import { DatabasePicker } from "../cells/relation/DatabasePicker.tsx";
import { changedLayout, changedSource, linkedDatabase } from "../engine/views/linkedView.ts";
import { DatabaseBlockView } from "../views/DatabaseBlockView.tsx";
import "./linkedView.css";

type LinkedViewProps = BlockKindProps<ViewBlock>;

const titleOf = ({ title }: DatabaseBlock) => title || "Untitled database";

/** The rows of a database that stands elsewhere, in a layout of its own. */
export function LinkedViewBlock(props: LinkedViewProps) {
  const databases = useDatabaseIndex();
  const unlockNotes = use(UnlockNotesContext);
  const seesWorkspace = useDatabaseActions() !== null;
  const { databaseId } = props.block;
  if (!databaseId) return <SourceChoice {...props} />;
  const source = databases.get(databaseId);
  if (source?.isLocked && unlockNotes) {
    return (
      <div className="linked-view-notice">
        <LockKeyhole size={16} aria-hidden="true" />
        <p>This database is on a page locked with your notes password.</p>
        <Button onClick={unlockNotes}>Unlock</Button>
      </div>
    );
  }
  if (source) return <LinkedView {...props} source={source} />;
  if (!seesWorkspace) {
    return (
      <div className="linked-view-notice">
        <LockKeyhole size={16} aria-hidden="true" />
        <p>This database is on a page that isn't shared with you.</p>
      </div>
    );
  }
  return (
    <div className="linked-view-notice">
      <p>The database this view showed was deleted.</p>
      <Button icon={Trash2} onClick={props.onRemove}>
        Remove view
      </Button>
    </div>
  );
}

function SourceChoice({ onUpdate }: LinkedViewProps) {
  const databases = [...useDatabaseIndex().values()];
  const notice = useRef<HTMLDivElement>(null);
  const choose = (databaseId: string) => {
    const source = databases.find(({ block }) => block.id === databaseId);
    if (!source) return;
    const layout = { id: newId("view"), name: source.block.title, view: "table" } as const;
    const place = notice.current?.parentElement;
    onUpdate((block) => ({ ...block, databaseId, layout }));
    if (isByFinger()) return;
    // The list that had the focus is gone by then. Its name stands there already, for whoever wants no other.
    setTimeout(() => place?.querySelector<HTMLInputElement>(".database-title input")?.select());
  };
  return (
    <div ref={notice} className="linked-view-notice">
      <p className="block-prompt-title">Linked view of a database</p>
      {databases.length === 0 ? (
        <p>There are no databases yet. Add one first, then show it here.</p>
      ) : (
        <div role="group" aria-label="Database to show" className="linked-view-choice">
          <DatabasePicker onPick={choose} />
        </div>
      )}
    </div>
  );
}

const never = () => () => {};

/** The database as it is now: the index of all databases follows only when the writing pauses. */
function useNewest({ block, pageId }: DatabaseEntry): DatabaseBlock {
  const store = use(WorkspaceStoreContext);
  return useSyncExternalStore(store?.subscribe ?? never, () => {
    const page = store?.workspace?.pages[pageId];
    return (page && findDatabaseBlock(page.blocks, block.id)) ?? block;
  });
}

function LinkedView({
  block,
  onUpdate,
  onRemove,
  onOpenPage,
  source,
}: LinkedViewProps & { source: DatabaseEntry }) {
  const actions = useDatabaseActions();
  const databases = useDatabaseEditing();
  const openOnPage = useRowOpen();
  const [editing, setEditing] = useState(false);
  const { layout } = block;
  const shown = linkedDatabase(useNewest(source), layout);

  const update = (change: (latest: DatabaseBlock) => DatabaseBlock) => {
    // Several edits may come before the next drawing: each is made over what the one before it left.
    let newest = layout;
    onUpdate((latest) => {
      newest = latest.layout;
      return latest;
    });
    let changed = newest;
    databases?.updateDatabases((all) => {
      const latest = all.get(source.block.id);
      if (!latest) return;
      const before = linkedDatabase(latest, newest);
      const after = change(before);
      const next = changedLayout(newest, before, after);
      const data = changedSource(latest, before, after);
      if (data === latest) changed = next;
      else {
        all.update(latest.id, () => data);
        // In one change: the blocks around this one, as they are known here, still hold the old data.
        const show = (one: Block): Block =>
          one.type === "view" && one.layout === newest ? { ...one, layout: next } : one;
        if (next !== newest) all.updateReaders?.(show);
      }
    });
    if (changed !== newest) onUpdate((latest) => ({ ...latest, layout: changed }));
  };
  const openRow = ({ blockId, rowId, template }: RowOpenRequest) =>
    actions?.openRow(blockId, rowId, template);
  const isChart = layout.view === "chart";
  return (
    <RowOpenContext value={actions ? openRow : openOnPage}>
      <DatabaseBlockView
        block={shown}
        onUpdate={update}
        onRemove={onRemove}
        linkedFrom={{
          label: `${titleOf(source.block)} · ${source.pageTitle}`,
          editing,
          ...(actions && onOpenPage && { open: () => onOpenPage(source.pageId) }),
          ...((isChart || editing) && { onToggleEditing: () => setEditing(!editing) }),
        }}
      />
    </RowOpenContext>
  );
}
