/*
 * Puts together the settings dialog of a tile from sections that depend on its kind, its source
 * and whether its database can be opened. Each section gets the same props and passes its edits to
 * change at once, so Done only closes the dialog and there is nothing to save or to take back.
 */
import { openDatabase } from "../../../database/engine/modules/moduleNotes.ts";
import {
  secondTimeZones,
  settingsKinds,
  moduleStrings as strings,
} from "../../../database/engine/modules/moduleTexts.ts";
import { Button } from "../../../ui/Button.tsx";
import { Select } from "../../../ui/fields/Select.tsx";
import { FloatingMenu } from "../../../ui/menu/FloatingMenu.tsx";
import { galleryItem, kindLabel } from "../block/galleryItems.ts";
import { withOption } from "../configChanges.ts";
import { AgendaFields } from "./AgendaFields.tsx";
import { databaseKinds } from "./databaseKinds.tsx";
import { LauncherFields } from "./LauncherFields.tsx";
import { LookSection } from "./LookSection.tsx";
import { MoreSection } from "./MoreSection.tsx";
import { SourceSection } from "./SourceSection.tsx";
import type { OpenSettings, TileSettings } from "./tileSettings.ts";
import "./connect.css";

/** Where people say what a tile reads and how it shows that. Each change counts at once. */
export function ConnectPopover(props: OpenSettings) {
  const { config, context, anchorRef, onClose } = props;
  const { module, source } = config;
  // Undefined as well when the database cannot be opened; the fields that need one are then left
  // out, while the section for the source stays, so that another can be chosen.
  const database = databaseOf(props);
  // Not each kind has fields in this table, so both this and the database are checked before they
  // are drawn.
  const Fields = databaseKinds[module];
  // Says which tiles may have the last section; below, all but an agenda also need a database that
  // opens. A countdown about a record gets it through the record's database, while a progress tile
  // about a record does not.
  const hasMore = source?.kind === "database" || module === "countdown" || module === "agenda";
  return (
    <FloatingMenu
      anchorRef={anchorRef}
      role="dialog"
      className="connect-popover"
      label={`${strings.connect} ${kindLabel(context, module)}`}
      onClose={onClose}
    >
      <p>
        <b>{`${strings.howItWorks}:`}</b> <span>{galleryItem(context, module)?.summary}</span>
      </p>
      {module !== "clock" && module !== "launcher" && <SourceSection {...props} />}
      {Fields && database && (
        <section>
          <Fields {...props} database={database} />
        </section>
      )}
      {source?.kind === "databases" && module === "agenda" && (
        <section>
          <AgendaFields {...props} />
        </section>
      )}
      {module === "launcher" && (
        <section>
          <LauncherFields {...props} />
        </section>
      )}
      {module === "clock" && (
        <section>
          <ZoneField {...props} />
        </section>
      )}
      {settingsKinds.includes(module) && <LookSection {...props} />}
      {hasMore && (database || module === "agenda") && <MoreSection {...props} database={database} />}
      <footer>
        <Button variant="primary" onClick={onClose}>
          Done
        </Button>
      </footer>
    </FloatingMenu>
  );
}

/** The database that a tile reads by itself, or through its row. */
function databaseOf({ config: { source }, notes, record }: TileSettings) {
  // Only these two sources lead to one single database. An agenda holds several, and its own
  // fields look them up.
  const id =
    source?.kind === "database"
      ? source.databaseId
      : source?.kind === "record"
        ? record?.databaseId
        : undefined;
  return id === undefined ? undefined : openDatabase(notes, id)?.block;
}

/**
 * The empty string is the choice of no second zone: it is labelled "None", and withOption removes
 * the member for it instead of storing it. Underscores become spaces in the label alone, so
 * "America/New_York" would read "America/New York" and still be stored unchanged.
 */
function ZoneField({ config, change }: TileSettings) {
  return (
    <Select
      label="Second time zone"
      value={config.options?.zone ?? ""}
      options={secondTimeZones.map((zone) => ({
        value: zone as string,
        label: zone.replaceAll("_", " ") || "None",
        isOwnText: zone !== "",
      }))}
      onChange={(zone) => change(withOption("zone", zone))}
    />
  );
}
