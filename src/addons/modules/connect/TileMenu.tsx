/*
 * Shows the menu over a tile: the way to its full settings, quick choices of one option, and the
 * related kinds it can turn into. Each choice goes out as a config change through change, and the
 * menu keeps no state of its own. Turning into another kind also needs the database behind the
 * tile, which is looked up only when that change is applied.
 */
import type { ModuleConfig, ModuleKind } from "../../../database/engine/modules/moduleConfig.ts";
import { type ModuleNotes, openDatabase } from "../../../database/engine/modules/moduleNotes.ts";
import {
  countdownUnits,
  plainStyle,
  progressStyles,
  moduleStrings as strings,
} from "../../../database/engine/modules/moduleTexts.ts";
import { changeModuleKind, relatedKinds } from "../../../database/engine/modules/sources/connectDatabase.ts";
import { FloatingMenu } from "../../../ui/menu/FloatingMenu.tsx";
import { MenuCaption, MenuDivider, MenuItem } from "../../../ui/menu/MenuItem.tsx";
import { kindLabel } from "../block/galleryItems.ts";
import { type ConfigChange, withOption } from "../configChanges.ts";
import type { OpenSettings } from "./tileSettings.ts";

interface QuickOption {
  caption: string;
  /**
   * The option that the choices read and write; each choice's id is saved as its value.
   */
  key: "style" | "units";
  choices: readonly { id: string; label: string }[];
}

/**
 * Kinds without an entry get no quick choices, and neither their divider nor their caption.
 */
const quickOptions: Partial<Record<ModuleKind, QuickOption>> = {
  progress: { caption: "Style", key: "style", choices: [plainStyle, ...progressStyles] },
  countdown: { caption: "Count in", key: "units", choices: countdownUnits },
};

/** The database that a tile reads; of an agenda the first. */
function baseOf({ source }: ModuleConfig, notes: ModuleNotes) {
  // A list of databases without items gives undefined, just like a source that is no database.
  const id =
    source?.kind === "database"
      ? source.databaseId
      : source?.kind === "databases"
        ? source.items[0]?.databaseId
        : undefined;
  return id === undefined ? undefined : openDatabase(notes, id)?.block;
}

/**
 * Returns a function of the config, so the database is taken from the config being changed and not
 * from the one the menu was drawn with. It may be undefined, as for a tile without a source.
 */
const changeTo =
  (kind: ModuleKind, notes: ModuleNotes): ConfigChange =>
  (config) =>
    changeModuleKind(config, kind, baseOf(config, notes));

/** The menu of a tile, with the settings that people try out one after another. */
export function TileMenu(props: OpenSettings & { onConnect(): void }) {
  const { config, context, notes, label, change, anchorRef, onConnect, onClose } = props;
  const { module, source, options } = config;
  const quick = quickOptions[module];
  // The to-dos of a page are nothing but progress, and a row is what its tile says of it.
  const isOverRows = source === undefined || source.kind === "database" || source.kind === "databases";
  // A tile without a source may still change its kind; one that reads a page's to-dos or a single
  // record is offered none.
  const related = isOverRows ? relatedKinds[module] : [];
  return (
    <FloatingMenu anchorRef={anchorRef} align="right" label="Module options" onClose={onClose}>
      {label && (
        <p className="menu-caption" dir="auto">
          {label}
        </p>
      )}
      <MenuItem label={module === "clock" ? "Settings…" : `${strings.connect}…`} onSelect={onConnect} />
      {quick && (
        <>
          <MenuDivider />
          <MenuCaption>{quick.caption}</MenuCaption>
          {quick.choices.map(({ id, label: name }) => (
            <MenuItem
              key={id}
              label={name}
              checked={id === (options?.[quick.key] ?? "")}
              onSelect={() => change(withOption(quick.key, id))}
            />
          ))}
        </>
      )}
      {related.length > 0 && <MenuDivider />}
      {related.map((kind) => (
        <MenuItem
          key={kind}
          label={`${strings.changeTo} ${kindLabel(context, kind)}`}
          onSelect={() => {
            // The menu is closed before the tile takes on its new kind. The quick choices above
            // don't call onClose.
            onClose();
            change(changeTo(kind, notes));
          }}
        />
      ))}
    </FloatingMenu>
  );
}
