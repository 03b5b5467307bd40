/*
 * Describes to a model the arguments of the two tools that build databases and extend them. Small
 * schemas are put together into larger ones: options, relations and rollups go into a property,
 * and properties and rows into a database. Both tools share the property and row schemas, so a
 * change of wording there reaches both. The code only describes; the texts carry rules that the
 * schemas can't express.
 */
import { inlineColors } from "../../../model/colors.ts";
import { markdownRulesText } from "../../markdown/markdownRulesText.ts";
import { knownPropertyTypes } from "../build/propertyPlan.ts";
import type { ToolText } from "../tool.ts";
import { arrayOf, boolean, object, oneOf, string } from "./schema.ts";
import { sectionsSchema } from "./tilePlan.ts";

/**
 * Either a bare name or an object, in which the color may be left out.
 */
const option = {
  anyOf: [string(), object({ name: string(), color: oneOf(inlineColors) }, ["name"])],
};

/**
 * Only the database is required. `limit` knows a single value, so the choice is to give "one" or
 * to leave it out.
 */
const relation = object(
  {
    database: string("A database key from this plan, or an existing database id."),
    twoWay: boolean(),
    reverseName: string(),
    limit: oneOf(["one"]),
  },
  ["database"],
  "For relation: links to rows of another database. Two-way by default: the other database gets a matching property named reverseName.",
);

/**
 * All three parts are needed: with the relation "Tasks", the property "Hours" and the function
 * "sum", a row shows the total hours of its related tasks. The spread lists only group the names
 * for reading; the result is one flat list.
 */
const rollup = object(
  {
    relation: string("Name of a relation property in this database (including reverse ones)."),
    property: string("Name of a property in the related database."),
    function: oneOf([
      ...["show_original", "count", "count_values", "count_unique", "count_empty", "count_not_empty"],
      ...["percent_empty", "percent_not_empty", "sum", "average", "median", "min", "max", "range"],
      ...["checked", "percent_checked", "earliest_date", "latest_date", "date_range", "show_unique"],
    ]),
  },
  ["relation", "property", "function"],
  "For rollup: follows a relation property of this database and reduces a property of the related rows.",
);

/**
 * One schema serves all types, so the fields for single types are optional and their descriptions
 * say where they belong. Name and type are required even for a change: a rename is written as name
 * "Hours", type "number", rename "Time".
 */
const property = object(
  {
    name: string(),
    type: oneOf(knownPropertyTypes),
    options: arrayOf(option, "For select, multiselect and status."),
    format: string(
      'For number, formula and rollup: a currency code such as "USD", or "percent", "commas" or "number".',
    ),
    formula: string(
      'For formula. Examples: prop("Price") * prop("Quantity"); if(prop("Done"), "✅", "⏳"); dateBetween(prop("Due"), now(), "days")',
    ),
    relation,
    rollup,
    rename: string("extend_database only, for an existing property: its new name."),
  },
  ["name", "type"],
);

/**
 * The object lists no keys, because property names differ from database to database; the text has
 * to explain the values instead. `coverSlots` looks for covers under "_cover" in these rows, so
 * the key named here must stay the same as there.
 */
const rows = arrayOf(
  object({}),
  `Each row maps property names to values. Dates as YYYY-MM-DD, multiselect values as arrays, relations as the titles of related rows. "_icon" (one emoji) and "_cover" set the row page's icon and cover: _cover is an https link to an image, or to a page about the row whose preview image is the picture (a title's Wikipedia article, found by web search, gives its poster or book cover). The picture is downloaded into the workspace.`,
);

/**
 * The key lets relations point to databases that have no id yet. `WorkspaceBuilder.dbId` looks
 * through such keys before it tries ids and titles.
 */
const database = object(
  {
    key: string('A short unique id by which this plan refers to the database, for example "courses".'),
    title: string(),
    icon: string("One emoji."),
    view: oneOf(["table", "board", "list", "gallery", "calendar"], "The layout it opens in. Default: table."),
    groupBy: string("Board: the property to group by. Calendar: the date property."),
    properties: arrayOf(property, "The first property is the row title and must be text."),
    rows,
  },
  ["key", "title", "properties"],
);

export const buildWorkspaceTool: ToolText = {
  description:
    "Builds a complete system in one step: a main page, one subpage per database, two-way relations, rollups, formulas, sample rows, and an optional dashboard on the main page. Model each kind of thing as its own database and connect them with relations; never cram different entities into one database.",
  parameters: {
    type: "object",
    properties: {
      title: string("Title of the main page."),
      icon: string("One emoji."),
      intro: string(
        `Markdown at the top of the main page: what this is and how to use it. ${markdownRulesText}`,
      ),
      parentPageId: string("An existing page under which the main page is made."),
      databases: arrayOf(database),
      dashboard: object(
        { sections: sectionsSchema },
        ["sections"],
        "Live views of these databases on the main page.",
      ),
    },
    required: ["title", "databases"],
  },
};

/**
 * Only the database is required, so a call may just rename it, add properties or add rows. The
 * rows here are new ones; values of existing rows are changed through `update_rows`.
 */
export const extendDatabaseTool: ToolText = {
  description:
    "Adds properties (relations to other databases, rollups and formulas included) and rows to an existing database. A property with an existing name changes that property in place instead: its type (text to select or status turns the values into tags), new or recoloured options, format, formula, or a new name through rename. Change an existing property rather than add a second one beside it. title renames the database, and its page when the page has the same name.",
  parameters: {
    type: "object",
    properties: {
      database: string("Database id from list_databases."),
      title: string("A new name for the database."),
      properties: arrayOf(property, "Properties to add, or to change when the name matches an existing one."),
      rows,
    },
    required: ["database"],
  },
};
