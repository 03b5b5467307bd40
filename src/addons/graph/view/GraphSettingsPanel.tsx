/*
 * Renders the side panel in which filters, looks and forces of the graph are changed. The rows
 * come from tables, and the same tables decide what a section's reset covers. Switches keep their
 * value at once, while sliders first show it and keep it when it is chosen. The values themselves
 * belong to the two Setting objects passed in, so the panel has no state.
 */
import { RotateCcw, X } from "lucide-react";
import type { ReactNode } from "react";
import { defaultGraphFilters, type GraphFilters } from "../../../model/graph/linkGraph.ts";
import { SwitchRow } from "../../../ui/fields/Switch.tsx";
import { IconButton } from "../../../ui/IconButton.tsx";
import type { GraphSettings } from "../graphTypes.ts";
import { SliderRow } from "./SliderRow.tsx";
import { defaultGraphSettings, type Setting } from "./storedSettings.ts";

/**
 * In the order on screen. Each field names the filter that its switch reads and writes; a row
 * without a hint gets no tip.
 */
const filterRows: readonly { field: keyof GraphFilters; label: string; hint?: string }[] = [
  { field: "child", label: "Subpages", hint: "A page and the pages inside it" },
  { field: "link", label: "Links and mentions", hint: "Page blocks and @page mentions" },
  { field: "database", label: "Databases", hint: "Databases and the relations between them" },
  {
    field: "records",
    label: "Records",
    hint: "Every record in a database, linked to what it mentions and relates to",
  },
  { field: "person", label: "People", hint: "People mentioned with @" },
  { field: "date", label: "Dates", hint: "@dates, joined to their daily notes" },
  { field: "web", label: "Websites", hint: "Sites your pages link to" },
  { field: "dailyNotes", label: "Daily notes" },
  { field: "orphans", label: "Unconnected pages" },
];

/**
 * What a slider can change: the two settings left out are on or off and have switches of their
 * own.
 */
type Amount = Exclude<keyof GraphSettings, "arrows" | "motion">;

/**
 * Used for the sliders and for the reset of Display, so a row added here is covered by both.
 */
const looks: readonly { field: Amount; label: string }[] = [
  { field: "nodeSize", label: "Node size" },
  { field: "linkWidth", label: "Link thickness" },
  { field: "labelZoom", label: "Label fade" },
];

/**
 * Likewise shared by the sliders and the reset of Forces. A field should stand in one table only,
 * or the reset of one section would change the other.
 */
const forces: readonly { field: Amount; label: string }[] = [
  { field: "center", label: "Center pull" },
  { field: "repel", label: "Repel" },
  { field: "linkStrength", label: "Link pull" },
  { field: "linkDistance", label: "Link distance" },
  { field: "cluster", label: "Group together" },
];

/**
 * Picks the defaults of these rows alone: for `looks` that is an object with nodeSize, linkWidth
 * and labelZoom. Resetting one section thus leaves the sliders of the other as they are.
 */
const usual = (rows: typeof looks) =>
  Object.fromEntries(rows.map(({ field }) => [field, defaultGraphSettings[field]]));

interface SectionProps {
  title: string;
  onReset(): void;
  children: ReactNode;
}

/**
 * The heading carries the reset button, but what a reset means is up to the caller, as filters and
 * settings are kept in different places.
 */
const Section = ({ title, onReset, children }: SectionProps) => (
  <section>
    <h3>
      {title}
      <IconButton icon={RotateCcw} size={13} label="Back to the defaults" onClick={onReset} />
    </h3>
    {children}
  </section>
);

interface GraphSettingsPanelProps {
  settings: Setting<GraphSettings>;
  filters: Setting<GraphFilters>;
  onClose(): void;
}

/** What the graph shows, how it looks and how its forces pull. */
export function GraphSettingsPanel({ settings, filters, onClose }: GraphSettingsPanelProps) {
  // Each slider sends an object with just its own field, so others are not written along with it.
  // onMove passes the value to show, onChoose passes it to keep.
  const sliders = (rows: typeof looks) =>
    rows.map(({ field, label }) => (
      <SliderRow
        key={field}
        label={label}
        value={settings.value[field]}
        onMove={(value) => settings.show({ [field]: value })}
        onChoose={(value) => settings.keep({ [field]: value })}
      />
    ));
  // These two are not in `looks`, so their switches are written out below, and Display names
  // arrows itself when it resets.
  const { arrows, motion } = settings.value;
  return (
    <aside className="graph-panel" aria-label="Graph settings">
      <header>
        Graph settings
        <IconButton icon={X} label="Close" onClick={onClose} />
      </header>
      <Section title="Show" onReset={() => filters.keep(defaultGraphFilters)}>
        {filterRows.map(({ field, label, hint }) => (
          <div key={field} data-tip={hint}>
            <SwitchRow
              label={label}
              on={filters.value[field]}
              onChange={(on) => filters.keep({ [field]: on })}
            />
          </div>
        ))}
      </Section>
      <Section title="Display" onReset={() => settings.keep({ ...usual(looks), arrows: true })}>
        {sliders(looks)}
        <SwitchRow label="Arrows" on={arrows} onChange={(on) => settings.keep({ arrows: on })} />
        <div data-tip="Particles, easing and the opening bloom">
          <SwitchRow label="Motion" on={motion} onChange={(on) => settings.keep({ motion: on })} />
        </div>
      </Section>
      <Section title="Forces" onReset={() => settings.keep(usual(forces))}>
        {sliders(forces)}
      </Section>
    </aside>
  );
}
