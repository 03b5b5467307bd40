/*
 * Lets people set how a tile looks and what it is called. Each field shows the current config and
 * passes a change built by withOption or withTitle to change, so nothing is kept here. Only
 * progress has a style, and a countdown has its unit where the other kinds have their title.
 */
import { countdownUnits, plainStyle, progressStyles } from "../../../database/engine/modules/moduleTexts.ts";
import { Select } from "../../../ui/fields/Select.tsx";
import { TextField } from "../../../ui/fields/TextField.tsx";
import { withOption, withTitle } from "../configChanges.ts";
import type { TileSettings } from "./tileSettings.ts";

/**
 * Turns the id and label pairs of the shared text lists into the value and label pairs that Select
 * takes, so the id is what gets saved.
 */
const choices = (list: readonly { id: string; label: string }[]) =>
  list.map(({ id, label }) => ({ value: id, label }));

/** How a tile looks, and what it is called. */
export function LookSection({ config, change }: TileSettings) {
  const { module, options, title } = config;
  return (
    <section>
      {module === "progress" && (
        <Select
          label="Style"
          value={options?.style ?? ""}
          options={choices([plainStyle, ...progressStyles])}
          onChange={(style) => change(withOption("style", style))}
        />
      )}
      {module === "countdown" ? (
        <Select
          label="Count in"
          value={options?.units ?? ""}
          options={choices(countdownUnits)}
          onChange={(units) => change(withOption("units", units))}
        />
      ) : (
        <TextField
          label="Title"
          placeholder="Same as the source"
          value={title ?? ""}
          onChange={({ target }) => change(withTitle(target.value))}
        />
      )}
    </section>
  );
}
