import { markdownRulesText } from "../../markdown/markdownRulesText.ts";
import { chartFunctions, chartTypes, dateBuckets, viewLayouts } from "../views/buildView.ts";
import { builtModules, moduleLabels } from "../views/RolePicker.ts";
import { arrayOf, boolean, number, object, oneOf, string } from "./schema.ts";

/* How models plan what stands on dashboards and in the tabs of databases. */

const chart = object(
  {
    type: oneOf(chartTypes),
    groupBy: string("Property along the axis or the donut's slices. Leave out for one total."),
    dateBucket: oneOf(dateBuckets),
    measure: string("Number, formula or rollup property to add up. Leave out to count rows."),
    function: oneOf(chartFunctions),
  },
  ["type"],
);

const filters = arrayOf(
  object(
    {
      property: string(),
      operator: oneOf([
        ...["contains", "not_contains", "is", "is_not", "is_empty", "is_not_empty"],
        ...["gt", "lt", "gte", "lte", "checked", "unchecked", "before", "after"],
      ]),
      value: string(
        'Dates are fixed (YYYY-MM-DD). For "this week" or "next 7 days", filter a formula property that computes dateBetween(prop("Date"), now(), "days") with gte 0 and lte 7.',
      ),
    },
    ["property", "operator"],
  ),
);

const sort = object({ property: string(), direction: oneOf(["asc", "desc"]) }, ["property", "direction"]);

const moduleText = `A Smart Module: a live tile instead of a view. name becomes its title; filters and sort narrow its rows, and in a module a date filter's value may also be @today, @this-week or @this-month. Properties are named; one left out takes the database's first property of a fitting type. Modules sit three to a row like charts.`;

const moduleTypesText = builtModules.map((kind) => `${kind}: ${moduleLabels[kind].hint}`).join(" ");

const module = object(
  {
    type: oneOf(builtModules, moduleTypesText),
    date: string("Date property: countdown, agenda, timeline, habits, and number with compare."),
    value: string(
      "Number, formula or rollup property: number (sum/avg/min/max), progress toward target, breakdown (sum/avg).",
    ),
    done: string("Checkbox or status property; a status counts its last option as done."),
    group: string("Breakdown: a select, multiselect, status or person property."),
    repeat: string(
      "countdown, agenda, timeline: a select or text property holding how often a row repeats (Monthly, Yearly…).",
    ),
    function: oneOf(
      ["next", "each", "count", "sum", "avg", "min", "max"],
      "number: count (default) or sum/avg/min/max of value. breakdown: count, sum or avg. countdown: next (default, one big countdown) or each (the next few, up to limit).",
    ),
    target: number("progress: the goal value sums toward."),
    compare: oneOf(["week", "month", "year"], "number: this period against the last, by date."),
    show: arrayOf(string(), "spotlight: up to three properties shown on the card."),
    pick: oneOf(["daily", "latest"], "spotlight: a new row each day (default) or the newest."),
    days: number("timeline: 7 or 30."),
    limit: number("countdown with each: how many."),
    more: arrayOf(string(), "agenda: more databases (plan keys or ids) whose dates join this one's."),
  },
  ["type"],
  moduleText,
);

const tileFields = {
  database: string("A database key from this plan, or an existing database id."),
  name: string(
    'Heading shown above the view, for example "Income this month". A view left without one is named after its database; a module takes it as its title.',
  ),
  view: oneOf(viewLayouts, "Default: chart when chart is given, else table."),
  groupBy: string(
    "Board: the select/status property. Calendar: the date property. Table: a select to group under.",
  ),
  chart,
  filters,
  sort,
  properties: arrayOf(
    string(),
    "The properties this view shows besides the title, in this view only; the rest are hidden there. Left out, what shows stays.",
  ),
  cardCover: boolean("Gallery cards show each row's cover on top (true) or its first image (false)."),
  colorBy: string("Calendar: a select, status or multiselect property whose option colours tint the events."),
  module,
};

const tilePlanSchema = object(tileFields, ["database"]);

/** The same for a tile that stands already: what is left out stays. */
export const tileChangeSchema = object(
  tileFields,
  [],
  "The view as it should be. Database and name stay the same when left out.",
);

export const viewTabSchema = object(tileFields, ["name"], "database is taken from above.");

const sectionColumn = object({
  width: number("A share of the row."),
  text: string(`${markdownRulesText} A column can hold anything Markdown makes, to-do checklists included.`),
  blocks: arrayOf(
    string(),
    `add_dashboard only: blocks already on the page to move into this column, each named as a line of the page's fetch output: its text, "[image]", "database id …" or a view's name. Moving keeps them as they are; prefer it to deleting and rewriting.`,
  ),
  views: arrayOf(tilePlanSchema),
});

const sectionsText = `Charts, number cards and modules sit side by side, three to a row; tables, boards, lists, galleries and calendars always take the full width, one under another. Put number cards first, then charts, then tables and boards. Only when the person asks for a column layout, give a section columns instead: each column stacks its own text and views, for example a narrow column of width 1 with number cards and notes beside a wide one of width 2 with a gallery. Keep tables, boards and galleries in a column at least twice as wide as its neighbour.`;

export const sectionsSchema = arrayOf(
  object({
    heading: string("A level-2 heading before the section."),
    text: string(markdownRulesText),
    views: arrayOf(tilePlanSchema),
    columns: arrayOf(sectionColumn, "A side-by-side layout."),
  }),
  sectionsText,
);
