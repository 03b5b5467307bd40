/*
 * Offers the settings of a progress tile over one database: either rows that count as done, or a
 * column summed up against a target. The measure is not saved as such but follows from which roles
 * are set, so switching it means rewriting the roles. The fields below it then refine the chosen
 * roles and options.
 */
import { roleTypes } from "../../../database/engine/modules/moduleConfig.ts";
import { guessRoles } from "../../../database/engine/modules/sources/moduleRoles.ts";
import { Checkbox } from "../../../ui/fields/Checkbox.tsx";
import { Select } from "../../../ui/fields/Select.tsx";
import { inTurn, withOption, withRole } from "../configChanges.ts";
import { NumberField, RoleField } from "./fields.tsx";
import type { DatabaseSettings } from "./tileSettings.ts";

export function ProgressFields(props: DatabaseSettings) {
  const { config, database, change } = props;
  const { roles, options } = config;
  // A value role alone means a sum. Once a done role is set, rows are counted, even if a value
  // role is there too.
  const measure = roles?.value && !roles.done ? "sum" : "rows";
  // A sum is offered only where some column can play the value role, or where it is already
  // chosen, so that the list still holds its current value.
  const hasNumbers = database.columns.some(({ type }) => roleTypes.value.includes(type));
  const measureBy = (wanted: typeof measure) => {
    const guessed = guessRoles(database);
    const isSum = wanted === "sum";
    // Both roles change in one go: one gets its guess while the other is cleared, since a done
    // role left behind would keep the measure at rows.
    return inTurn(
      withRole("done", isSum ? undefined : guessed.done),
      withRole("value", isSum ? guessed.value : undefined),
    );
  };
  return (
    <>
      <Select
        label="Measure"
        value={measure}
        options={[
          { value: "rows", label: "Rows done" },
          ...(hasNumbers || measure === "sum"
            ? [{ value: "sum" as const, label: "A sum against a target" }]
            : []),
        ]}
        onChange={(wanted) => change(measureBy(wanted))}
      />
      {measure === "rows" ? (
        <>
          <RoleField {...props} plays="done" />
          <DoneValues {...props} />
        </>
      ) : (
        <>
          <RoleField {...props} plays="value" />
          <NumberField
            label="Target"
            value={options?.target}
            onChange={(target) => change(withOption("target", target))}
          />
        </>
      )}
    </>
  );
}

/** Which states of a row mean that it is done: unless somebody says so, the last one. */
function DoneValues({ config, database, change }: DatabaseSettings) {
  const column = database.columns.find(({ id }) => id === config.roles?.done);
  // Only a status column has states to tick. This also ends here when no done role is set or its
  // column is gone.
  if (column?.type !== "status") return null;
  const { options: states = [] } = column;
  // With the states "Open", "Doing" and "Done" and nothing saved, only "Done" is ticked. A saved
  // empty list is kept as it is and ticks nothing.
  const counted = config.options?.doneValues ?? states.slice(-1);
  return (
    <fieldset className="connect-checks">
      <legend>Counts as done</legend>
      {states.map((state) => (
        <Checkbox
          key={state}
          hasOwnLabel
          label={state}
          checked={counted.includes(state)}
          onChange={(isDone) =>
            change((now) => {
              // Starts from the config at the time of the change and not from the one rendered.
              // Taking the state out first keeps it from being listed twice: ticking "Doing"
              // beside the default "Done" gives "Done", "Doing".
              const others = (now.options?.doneValues ?? states.slice(-1)).filter((other) => other !== state);
              return withOption("doneValues", isDone ? [...others, state] : others)(now);
            })
          }
        />
      ))}
    </fieldset>
  );
}
