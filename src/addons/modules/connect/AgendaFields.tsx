/*
 * Lists the databases of an agenda, each with a button to remove it and, while the database
 * exists, fields for its date and done properties. The controls make their changes through
 * withItem, which looks for the entry in the configuration it is given when it runs. Edits made
 * meanwhile to other entries are therefore kept.
 */
import { X } from "lucide-react";
import type { AgendaSourceItem } from "../../../database/engine/modules/moduleConfig.ts";
import { isDatabaseHidden } from "../../../database/engine/modules/moduleNotes.ts";
import { moduleStrings as strings } from "../../../database/engine/modules/moduleTexts.ts";
import { localize } from "../../../i18n/localize.ts";
import { indexDatabases } from "../../../model/databaseIndex.ts";
import { IconButton } from "../../../ui/IconButton.tsx";
import type { ConfigChange } from "../configChanges.ts";
import { PropertyField } from "./fields.tsx";
import type { TileSettings } from "./tileSettings.ts";

/** The agenda with another entry for a database, or without it. One that reads nothing is not connected. */
const withItem =
  (databaseId: string, change: (item: AgendaSourceItem) => AgendaSourceItem | undefined): ConfigChange =>
  (config) => {
    // Kept aside as the configuration for an agenda that has lost its last entry.
    const { source, ...unconnected } = config;
    if (source?.kind !== "databases") return config;
    // An entry whose change gives undefined becomes an empty list, which flatMap drops. Entries
    // for other databases pass through as they are.
    const items = source.items.flatMap((item) =>
      item.databaseId === databaseId ? (change(item) ?? []) : item,
    );
    return items.length > 0 ? { ...config, source: { ...source, items } } : unconnected;
  };

/** The databases of an agenda. */
export function AgendaFields({ config, notes, change }: TileSettings) {
  const index = indexDatabases(notes.workspace.pages);
  const items = config.source?.kind === "databases" ? config.source.items : [];
  return items.map((item) => {
    const { databaseId, dateId, doneId } = item;
    // Undefined for a database that is gone. Its entry is still drawn, without fields, so that
    // people can remove it.
    const entry = index.get(databaseId);
    // It stays, and says nothing until the notes password is given.
    if (entry && isDatabaseHidden(notes, entry)) return null;
    const title = entry && (entry.block.title || localize("Untitled"));
    const remove = () => change(withItem(databaseId, () => undefined));
    // The title goes into the label through a function, because replace would read signs such as
    // "$&" in a plain string as a pattern. Clearing the done property removes doneId from the
    // entry, while a cleared date is stored as an empty string.
    return (
      <div key={databaseId}>
        <h4 className={entry ? undefined : "connect-gone"}>
          <span dir={entry && "auto"}>{title ?? strings.sourceMissing}</span>
          <IconButton
            icon={X}
            size={14}
            translate="no"
            label={title ? localize("Remove {0}").replace("{0}", () => title) : localize("Remove")}
            onClick={remove}
          />
        </h4>
        {entry && (
          <>
            <PropertyField
              database={entry.block}
              plays="date"
              value={dateId}
              onChange={(id = "") => change(withItem(databaseId, (now) => ({ ...now, dateId: id })))}
            />
            <PropertyField
              database={entry.block}
              plays="done"
              optional
              value={doneId}
              onChange={(id) =>
                change(
                  withItem(databaseId, ({ doneId: _before, ...now }) => (id ? { ...now, doneId: id } : now)),
                )
              }
            />
          </>
        )}
      </div>
    );
  });
}
