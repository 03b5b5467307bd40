/*
 * Maps the kinds that read one database to the components with their settings. These components
 * read the current choice from config and send changes back through change, mostly with a
 * RoleField for the columns and a Select for the way of showing them. Some fields depend on an
 * earlier choice, such as a value column that is asked for only when something is calculated.
 * Where one choice touches two settings, inTurn joins them into a single change.
 */
import type { ComponentType } from "react";
import type { ModuleKind } from "../../../database/engine/modules/moduleConfig.ts";
import { countdownRoleFields } from "../../../database/engine/modules/moduleTexts.ts";
import { Checkbox } from "../../../ui/fields/Checkbox.tsx";
import { Select } from "../../../ui/fields/Select.tsx";
import { type ConfigChange, inTurn, withNarrow, withOption, withReduce } from "../configChanges.ts";
import { NumberField, RoleField } from "./fields.tsx";
import { ProgressFields } from "./ProgressFields.tsx";
import { RecordField } from "./RecordField.tsx";
import type { DatabaseSettings } from "./tileSettings.ts";

/**
 * Limits and default for the number of rows in a countdown to the next few.
 */
const fewRows = { least: 2, usual: 3, most: 10 };

/** The row that a tile of one row begins with: none that the notes password hides. */
const firstOpenRow = ({ database, notes }: DatabaseSettings) =>
  database.rows.find(({ passwordLocked }) => !passwordLocked || notes.notesUnlocked);

/**
 * Which record a countdown shows is not saved as one setting but follows from the pinned rows and
 * from reduce. With the row of its own page as source, that choice falls away and only the roles
 * remain.
 */
function CountdownFields(props: DatabaseSettings) {
  const { config, change } = props;
  const { source, narrow, reduce } = config;
  // A pinned row wins over reduce, so it has to be cleared before "each" or "next" can show.
  const shown = narrow?.pinned?.length ? "one" : reduce === "each" ? "each" : "next";
  const show = (wanted: typeof shown): ConfigChange => {
    // Only "one" looks for a row. For the other two it stays undefined, which clears the pin; the
    // same happens when each row is locked and the notes are too.
    const row = wanted === "one" ? firstOpenRow(props) : undefined;
    return inTurn(withReduce(wanted === "each" ? "each" : "next"), withNarrow("pinned", row && [row.id]));
  };
  return (
    <>
      {countdownRoleFields.map(({ role, optional }) => (
        <RoleField key={role} {...props} plays={role} optional={optional} />
      ))}
      {source?.kind !== "record" && (
        <Select
          label="Show"
          value={shown}
          options={[
            { value: "next", label: "Next due" },
            { value: "one", label: "One record" },
            { value: "each", label: "Next few" },
          ]}
          onChange={(wanted) => change(show(wanted))}
        />
      )}
      {source?.kind !== "record" && shown === "one" && <RecordField {...props} />}
      {source?.kind !== "record" && shown === "each" && (
        <NumberField
          label="How many"
          min={fewRows.least}
          max={fewRows.most}
          value={narrow?.limit ?? fewRows.usual}
          onChange={(count) => {
            // An emptied field gives undefined and falls back to 3, and so does a typed 0. Other
            // numbers are rounded first: 4.6 becomes 5.
            const wanted = Math.round(count || fewRows.usual);
            // Keeps the saved count between 2 and 10, so 1 is saved as 2 and 25 as 10.
            change(withNarrow("limit", Math.min(fewRows.most, Math.max(fewRows.least, wanted))));
          }}
        />
      )}
    </>
  );
}

/**
 * A count needs no column, so the value role is asked for only with the other ways to reduce. In
 * the same way, the date role appears once a comparison is chosen.
 */
function NumberFields(props: DatabaseSettings) {
  const { config, change } = props;
  const { reduce = "count", options } = config;
  return (
    <>
      <Select
        label="Show"
        value={reduce}
        options={[
          { value: "count", label: "Count of rows" },
          { value: "sum", label: "Sum" },
          { value: "avg", label: "Average" },
          { value: "min", label: "Smallest" },
          { value: "max", label: "Largest" },
        ]}
        onChange={(wanted) => change(withReduce(wanted))}
      />
      {reduce !== "count" && <RoleField {...props} plays="value" />}
      <Select
        label="Compare"
        value={options?.compare ?? ""}
        options={[
          { value: "", label: "No comparison" },
          { value: "week", label: "This week vs last" },
          { value: "month", label: "This month vs last" },
          { value: "year", label: "This year vs last" },
        ]}
        onChange={(period) => change(withOption("compare", period))}
      />
      {options?.compare && <RoleField {...props} plays="date" />}
    </>
  );
}

function TimelineFields(props: DatabaseSettings) {
  const { config, change } = props;
  // Days are saved as a number but listed as strings, hence the conversion both ways. Any saved
  // value other than 30 shows as 7 days.
  return (
    <>
      <RoleField {...props} plays="date" />
      <RoleField {...props} plays="name" />
      <RoleField {...props} plays="repeat" optional />
      <Select
        label="Days"
        value={config.options?.days === 30 ? "30" : "7"}
        options={[
          { value: "7", label: "Next 7 days" },
          { value: "30", label: "Next 30 days" },
        ]}
        onChange={(days) => change(withOption("days", Number(days)))}
      />
    </>
  );
}

function HabitsFields(props: DatabaseSettings) {
  return (
    <>
      <RoleField {...props} plays="date" />
      <RoleField {...props} plays="done" />
    </>
  );
}

function BreakdownFields(props: DatabaseSettings) {
  const { config, change } = props;
  // Only a sum or an average is taken over from reduce. Another value, such as "max", shows as a
  // count here and stays in the config until somebody chooses.
  const measure = config.reduce === "sum" || config.reduce === "avg" ? config.reduce : "count";
  return (
    <>
      <RoleField {...props} plays="group" />
      <Select
        label="Measure"
        value={measure}
        options={[
          { value: "count", label: "Count of rows" },
          { value: "sum", label: "Sum" },
          { value: "avg", label: "Average" },
        ]}
        onChange={(wanted) => change(withReduce(wanted))}
      />
      {measure !== "count" && <RoleField {...props} plays="value" />}
    </>
  );
}

/**
 * How many columns can be ticked; the legend below names the same number in its text.
 */
const mostProperties = 3;

function SpotlightFields(props: DatabaseSettings) {
  const { config, database, change } = props;
  const { source, narrow, options } = config;
  // Until something is saved, the tile counts as showing a new row each day.
  const pick = options?.pick ?? "daily";
  const shown = options?.props ?? [];
  const choose = (wanted: string): ConfigChange => {
    // A row that is already pinned is kept. Only without one does the first open row step in, so
    // that the tile has something to show at once.
    const row = wanted === "pinned" && !narrow?.pinned?.length ? firstOpenRow(props) : undefined;
    // Without a row to pin, the second step hands the config back unchanged. Unlike in the
    // countdown, switching away from "pinned" leaves the pin in place, ready for switching back.
    return inTurn(withOption("pick", wanted), row ? withNarrow("pinned", [row.id]) : (now) => now);
  };
  // The first column is left out of the checkboxes. At the limit only the unticked ones are
  // disabled, so a ticked one can still be taken away to make room.
  return (
    <>
      {source?.kind !== "record" && (
        <Select
          label="Show"
          value={pick}
          options={[
            { value: "daily", label: "A new one each day" },
            { value: "latest", label: "The newest" },
            { value: "pinned", label: "One record" },
          ]}
          onChange={(wanted) => change(choose(wanted))}
        />
      )}
      {source?.kind !== "record" && pick === "pinned" && <RecordField {...props} />}
      <fieldset className="connect-checks">
        <legend>Also show (up to 3)</legend>
        {database.columns.slice(1).map(({ id, name }) => (
          <Checkbox
            key={id}
            hasOwnLabel
            label={name}
            checked={shown.includes(id)}
            disabled={!shown.includes(id) && shown.length >= mostProperties}
            onChange={(isShown) =>
              change((now) => {
                // Builds on the config at the time of the change and adds the new column last:
                // ticking "c" beside "a" and "b" gives "a", "b", "c".
                const others = (now.options?.props ?? []).filter((other) => other !== id);
                return withOption("props", isShown ? [...others, id] : others)(now);
              })
            }
          />
        ))}
      </fieldset>
    </>
  );
}

/** The settings of the kinds that read one database. */
export const databaseKinds: Partial<Record<ModuleKind, ComponentType<DatabaseSettings>>> = {
  countdown: CountdownFields,
  number: NumberFields,
  progress: ProgressFields,
  timeline: TimelineFields,
  habits: HabitsFields,
  breakdown: BreakdownFields,
  spotlight: SpotlightFields,
};
