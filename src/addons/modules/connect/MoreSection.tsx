/*
 * Holds the settings that stay folded away until a button opens them. The open state lives only in
 * this component and starts closed, while the settings themselves are read from config and go back
 * through change. Which fields appear depends on the source and the kind: rows and filter need a
 * database, due settings a countdown or an agenda, warnings a countdown.
 */
import { ChevronDown, ChevronRight } from "lucide-react";
import { useState } from "react";
import type { RowsSetting } from "../../../database/engine/modules/moduleConfig.ts";
import { moduleStrings as strings } from "../../../database/engine/modules/moduleTexts.ts";
import { localize } from "../../../i18n/localize.ts";
import type { DatabaseBlock } from "../../../model/records.ts";
import { Select } from "../../../ui/fields/Select.tsx";
import { withOption, withSource } from "../configChanges.ts";
import { FilterField } from "./FilterField.tsx";
import { NumberField } from "./fields.tsx";
import type { DatabaseSettings, TileSettings } from "./tileSettings.ts";

/** What most people never need. */
export function MoreSection(props: TileSettings & { database: DatabaseBlock | undefined }) {
  const { config, database } = props;
  const [isOpen, setOpen] = useState(false);
  return (
    <section>
      <button type="button" className="connect-more" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
        {isOpen ? <ChevronDown size={14} /> : <ChevronRight size={14} className="points-along" />}
        {strings.more}
      </button>
      {isOpen && database && config.source?.kind === "database" && (
        <>
          <RowsField {...props} database={database} />
          <FilterField {...props} database={database} />
        </>
      )}
      {isOpen && (config.module === "countdown" || config.module === "agenda") && <DueFields {...props} />}
      {isOpen && config.module === "countdown" && <WarningFields {...props} />}
    </section>
  );
}

function RowsField({ config, database, change }: DatabaseSettings) {
  // Without a saved choice, or with a source that is no database, all rows count.
  const rows = (config.source?.kind === "database" && config.source.rows) || "all";
  // Hands over a whole database source, with its kind and id, and not only the new rows setting.
  const save = (setting: RowsSetting) =>
    change(withSource({ kind: "database", databaseId: database.id, rows: setting }));
  // Marks a view among the plain string values of the list: a view with the id "v1" is listed as
  // "view:v1", and slicing off the prefix gives "v1" back for saving as viewId.
  const viewPrefix = "view:";
  // The name of a view goes into its label through a function, because replace would read signs
  // such as "$&" in a plain replacement string as patterns.
  return (
    <Select
      label="Rows"
      value={typeof rows === "string" ? rows : viewPrefix + rows.viewId}
      options={[
        { value: "all", label: "All rows" },
        { value: "as-shown", label: "As the database shows it" },
        ...(database.views ?? []).map(({ id, name }) => ({
          value: viewPrefix + id,
          label: localize("View: {0}").replace("{0}", () => name),
          isOwnText: true,
        })),
      ]}
      onChange={(value) =>
        save(value === "all" || value === "as-shown" ? value : { viewId: value.slice(viewPrefix.length) })
      }
    />
  );
}

/**
 * Repetition and overdue days, shared by countdown and agenda. With nothing saved the number shows
 * 7, but clearing the field reports undefined, which the default parameter turns into a saved 0.
 */
function DueFields({ config: { options }, change }: TileSettings) {
  return (
    <>
      <Select
        label="Repeats (default)"
        value={options?.repeat ?? ""}
        options={[
          { value: "", label: "Doesn't repeat" },
          { value: "weekly", label: "Weekly" },
          { value: "monthly", label: "Monthly" },
          { value: "quarterly", label: "Quarterly" },
          { value: "yearly", label: "Yearly" },
        ]}
        onChange={(cadence) => change(withOption("repeat", cadence))}
      />
      <NumberField
        label="Overdue for"
        min={0}
        max={365}
        value={options?.overdueDays ?? 7}
        onChange={(days = 0) => change(withOption("overdueDays", days))}
      />
    </>
  );
}

/**
 * Both limits count in days and show 7 and 2 until something is saved. As with the overdue days,
 * an emptied field saves 0 and does not go back to that default.
 */
function WarningFields({ config: { options }, change }: TileSettings) {
  return (
    <>
      <NumberField
        label="Warn at (days)"
        min={0}
        value={options?.warnDays ?? 7}
        onChange={(days = 0) => change(withOption("warnDays", days))}
      />
      <NumberField
        label="Urgent at (days)"
        min={0}
        value={options?.urgentDays ?? 2}
        onChange={(days = 0) => change(withOption("urgentDays", days))}
      />
    </>
  );
}
