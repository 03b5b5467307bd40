/*
 * Builds the entries of a database's menu. Settings are written into the block by updaters that
 * start from the latest block, not from the one that was drawn; import, export, moving and removal
 * are handed to callbacks. Most entries close the menu before they act, whereas showing a hidden
 * property leaves it open, so that several can be brought back in a row.
 */
import { Download, Eye, FolderInput, Trash2, Upload } from "lucide-react";
import { isColumnHidden, setColumnHidden } from "../../model/blocks/savedViews.ts";
import type { DatabaseBlock } from "../../model/records.ts";
import { slots } from "../../seams/slots.ts";
import { useBlockPlace, useDatabaseActions } from "../../seams/workspaceContexts.ts";
import { MenuCaption, MenuDivider, MenuItem } from "../../ui/menu/MenuItem.tsx";
import { usePhoneLayout } from "../../ui/phoneLayout.ts";
import { calendarColors, colorCalendarBy } from "../layouts/calendar/calendarColors.ts";
import type { LayoutProps } from "./databaseView.ts";

/**
 * The first of each pair is what the block stores, the second is the label. A block without
 * `openIn` counts as "side".
 */
const openModes = [
  ["side", "Side peek"],
  ["center", "Center peek"],
  ["full", "Full page"],
] as const;

/**
 * Stored value and label again; a block without `galleryCard` counts as "content".
 */
const galleryCards = [
  ["content", "Page content"],
  ["cover", "Page cover"],
] as const;

interface DatabaseMenuProps extends LayoutProps {
  /**
   * Hides the entry for moving and renames the last one. What removal does is up to onRemove.
   */
  isLinked: boolean;
  /**
   * Browsers open a file chooser only in answer to a person's action, so this has to be called
   * straight from the click.
   */
  onImport(): void;
  onExport(): void;
  onRemove(): void;
  onClose(): void;
}

/** What there is to set and do for a database as a whole. */
export function DatabaseMenu({ view, isLinked, onClose, ...rest }: DatabaseMenuProps) {
  const { block, change } = view;
  // Undefined where no context provides the actions; the entry for moving is then left out.
  const moveDatabase = useDatabaseActions()?.moveDatabase;
  const isPhone = usePhoneLayout();
  const colors = calendarColors(block);
  const place = useBlockPlace();
  const FeedButton = slots.calendarFeed.value;
  // The first column is never offered here, whatever is stored about it: of A, B and C only B and
  // C are checked.
  const hidden = block.columns.slice(1).filter((column) => isColumnHidden(block, column));
  // Wraps an act into a handler and runs nothing by itself. The menu is told to close first, so a
  // dialog or chooser that the act opens comes after that.
  const then = (act: () => void) => () => {
    onClose();
    act();
  };
  // The given fields are spread last and win over the latest ones: set({ openIn: "full" })
  // replaces `openIn` and keeps the rest of the block.
  const set = (fields: Partial<DatabaseBlock>) => then(() => change((latest) => ({ ...latest, ...fields })));
  return (
    <>
      <MenuCaption>Open pages in</MenuCaption>
      {openModes.map(([mode, label]) => (
        <MenuItem
          key={mode}
          label={label}
          checked={(block.openIn ?? "side") === mode}
          onSelect={set({ openIn: mode })}
        />
      ))}
      {block.view === "gallery" && (
        <>
          <MenuCaption>Card preview</MenuCaption>
          {galleryCards.map(([card, label]) => (
            <MenuItem
              key={card}
              label={label}
              checked={(block.galleryCard ?? "content") === card}
              onSelect={set({ galleryCard: card })}
            />
          ))}
        </>
      )}
      {block.view === "calendar" && isPhone && (
        <>
          {colors.length > 1 && <MenuCaption>Color events by this property</MenuCaption>}
          {colors.length > 1 &&
            colors.map(({ id, label, isChosen }) => (
              <MenuItem
                key={id}
                label={label}
                checked={isChosen}
                onSelect={then(() => change((latest) => colorCalendarBy(latest, id)))}
              />
            ))}
          {FeedButton && place && <FeedButton database={block} pageId={place.pageId} />}
        </>
      )}
      {hidden.length > 0 && <MenuCaption>Hidden properties</MenuCaption>}
      {hidden.map((column) => (
        <MenuItem
          key={column.id}
          icon={Eye}
          label={`Show ${column.name || "Untitled"}`}
          onSelect={() => change((latest) => setColumnHidden(latest, column.id, false))}
        />
      ))}
      <MenuDivider />
      <MenuItem icon={Upload} label="Import CSV" onSelect={then(rest.onImport)} />
      <MenuItem icon={Download} label="Export as CSV" onSelect={then(rest.onExport)} />
      {moveDatabase && !isLinked && (
        <MenuItem icon={FolderInput} label="Move to…" onSelect={then(() => moveDatabase(block.id))} />
      )}
      <MenuDivider />
      <MenuItem
        icon={Trash2}
        label={isLinked ? "Remove this view" : "Delete database"}
        isDangerous
        onSelect={then(rest.onRemove)}
      />
    </>
  );
}
