/*
 * Lets people say which pages a launcher links to and how many. The choice of pages is stored as
 * the source, and the limit as an option. PagePicker appears only for pages that are picked by
 * hand, and adds or removes them one at a time through togglePage, which works on the list as it
 * stands when the change runs.
 */
import { Check } from "lucide-react";
import { useState } from "react";
import type { PageChoice } from "../../../database/engine/modules/moduleConfig.ts";
import { localize } from "../../../i18n/localize.ts";
import { searchTest } from "../../../model/searchFolding.ts";
import { PageIcon } from "../../../seams/PageIcon.tsx";
import { Select } from "../../../ui/fields/Select.tsx";
import { type ConfigChange, withOption } from "../configChanges.ts";
import { NumberField } from "./fields.tsx";
import { SearchBox } from "./SearchBox.tsx";
import type { TileSettings } from "./tileSettings.ts";

const mostLinks = 12;
/**
 * How many pages the picker lists, unless more than that are picked.
 */
const shownPages = 8;

const showPages =
  (which: PageChoice): ConfigChange =>
  (config) => {
    // Picked pages are carried over only into "chosen". Switching to "recent" drops them, so
    // coming back starts with an empty list.
    const pageIds = config.source?.kind === "pages" ? (config.source.pageIds ?? []) : [];
    return {
      ...config,
      source: which === "chosen" ? { kind: "pages", which, pageIds } : { kind: "pages", which },
    };
  };

/** Adds a page to those that were picked, or takes it away. */
const togglePage =
  (pageId: string): ConfigChange =>
  (config) => {
    if (config.source?.kind !== "pages") return config;
    const { pageIds = [] } = config.source;
    const others = pageIds.filter((id) => id !== pageId);
    // A shorter list means that the page was in it. From a and b, toggling b leaves a, while
    // toggling c changes no length and gives a, b, c. New pages go to the end, so the order of
    // picking is kept.
    const next = others.length < pageIds.length ? others : [...pageIds, pageId];
    return { ...config, source: { ...config.source, pageIds: next } };
  };

export function LauncherFields(props: TileSettings) {
  const { config, change } = props;
  // Empty while no pages are connected. Only then is "Choose…" offered, and choosing it changes
  // nothing.
  const which = config.source?.kind === "pages" ? config.source.which : "";
  return (
    <>
      <Select
        label="Pages"
        value={which}
        options={[
          ...(which ? [] : [{ value: "" as const, label: "Choose…" }]),
          { value: "favorites", label: "Favorites" },
          { value: "recent", label: "Recent" },
          { value: "today", label: "Edited today" },
          { value: "chosen", label: "Pages I pick" },
        ]}
        onChange={(wanted) => wanted && change(showPages(wanted))}
      />
      {which === "chosen" && <PagePicker {...props} />}
      <NumberField
        label="How many"
        min={1}
        max={mostLinks}
        placeholder="8"
        value={config.options?.limit}
        onChange={(count) => {
          // An empty field gives undefined, which removes the option. Other numbers are rounded
          // and held within 1 and 12: 2.6 becomes 3, 20 becomes 12 and 0 becomes 1.
          const limit =
            count === undefined ? undefined : Math.min(mostLinks, Math.max(1, Math.round(count || 1)));
          change(withOption("limit", limit));
        }}
      />
    </>
  );
}

function PagePicker({ config, notes, change }: TileSettings) {
  const [query, setQuery] = useState("");
  const isFound = searchTest(query);
  const picked = config.source?.kind === "pages" ? (config.source.pageIds ?? []) : [];
  // Daily notes are left out. Picked pages that match the search come first, and the others keep
  // their order because the sort is stable. The list is cut at 8, or at the number of picked pages
  // if that is larger: with 10 picked, up to 10 are shown, so none that match are cut off.
  const pages = Object.values(notes.workspace.pages)
    .filter(({ dailyDate, title }) => !dailyDate && isFound(title))
    .sort((one, other) => Number(picked.includes(other.id)) - Number(picked.includes(one.id)))
    .slice(0, Math.max(shownPages, picked.length));
  return (
    <div>
      <SearchBox
        placeholder="Find a page to add"
        value={query}
        onChange={setQuery}
        onPickFirst={() => {
          // Skips pages that are picked already, since toggling one of them would take it away
          // instead of adding it.
          const first = pages.find(({ id }) => !picked.includes(id));
          if (first) change(togglePage(first.id));
        }}
      />
      {pages.map(({ id, title, icon = "📄" }) => (
        <button
          key={id}
          type="button"
          aria-pressed={picked.includes(id)}
          className="menu-item"
          onClick={() => change(togglePage(id))}
        >
          <PageIcon icon={icon} />
          <span className="menu-item-label" dir="auto">
            {title || localize("Untitled")}
          </span>
          {picked.includes(id) && <Check size={15} aria-hidden="true" />}
        </button>
      ))}
    </div>
  );
}
