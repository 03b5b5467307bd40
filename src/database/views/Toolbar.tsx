/*
 * Draws the controls above the rows. Layout, sort and filters are part of the block and are
 * written through `change`, whereas the search text and the open state of the filter menu belong
 * to the parent and come in as props with their setters. The sort chip and the filter label are
 * derived from the block on each render, so they follow changes made elsewhere.
 */
import { ArrowDown, ArrowUp, ListFilter, Search, X } from "lucide-react";
import { type ReactNode, useRef } from "react";
import { Button } from "../../ui/Button.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import { FloatingMenu } from "../../ui/menu/FloatingMenu.tsx";
import { applicableFilters } from "../engine/views/shownRows.ts";
import type { LayoutProps } from "./databaseView.ts";
import { FilterMenu } from "./FilterMenu.tsx";
import { layoutKinds } from "./layoutKinds.ts";
import { NewRowButtons } from "./NewRowButtons.tsx";
import { useToolsPlace } from "./useToolsPlace.ts";
import "./toolbar.css";

interface ToolbarProps extends LayoutProps {
  /**
   * Not stored on the block: the parent keeps it as state of the shown component, so it is gone
   * after a remount.
   */
  search: string;
  onSearch(text: string): void;
  isFilterMenuOpen: boolean;
  onFilterMenu(isOpen: boolean): void;
  /** What the layout itself adds. */
  children?: ReactNode;
}

/** How the rows are shown, which of them, and the button for new ones. */
export function Toolbar({ view, search, onSearch, children, ...filterMenu }: ToolbarProps) {
  const toolbar = useRef<HTMLDivElement>(null);
  // Takes the ref and not the element, because there is no element yet during the first render.
  useToolsPlace(toolbar, view.block);
  return (
    <div ref={toolbar} className="database-toolbar" data-live="toolbar">
      {/* What comes and grows stands first: the others keep their places. */}
      {children}
      <SortChip view={view} />
      <SearchField text={search} onChange={onSearch} />
      <LayoutSwitch view={view} />
      <FilterButton view={view} {...filterMenu} />
      <NewRowButtons view={view} />
    </div>
  );
}

/**
 * One button per layout kind, with the current one marked as pressed. Pressing that one hands back
 * the same block object, so no new block is made for a choice that changes nothing.
 */
function LayoutSwitch({ view }: LayoutProps) {
  const { block, change } = view;
  return (
    <div role="group" aria-label="Layout" className="layout-switch">
      {layoutKinds.map(({ view: kind, label, icon: Icon }) => (
        <button
          key={kind}
          type="button"
          aria-label={label}
          aria-pressed={block.view === kind}
          data-tip={label}
          onClick={() => change((latest) => (latest.view === kind ? latest : { ...latest, view: kind }))}
        >
          <Icon size={15} />
        </button>
      ))}
    </div>
  );
}

function SearchField({ text, onChange }: { text: string; onChange(text: string): void }) {
  const field = useRef<HTMLInputElement>(null);
  return (
    <div className="database-search" data-filled={text ? true : undefined}>
      <Search size={15} aria-hidden="true" />
      <input
        ref={field}
        dir="auto"
        data-navigates=""
        aria-label="Search"
        placeholder="Search"
        value={text}
        onChange={(event) => onChange(event.target.value)}
      />
      {text && (
        <IconButton
          icon={X}
          size={13}
          label="Clear the search"
          data-navigates=""
          onClick={() => {
            onChange("");
            // The clear button disappears along with the text, and the focus would be lost with
            // it; the field takes it, ready for the next search.
            field.current?.focus();
          }}
        />
      )}
    </div>
  );
}

/**
 * Picked from the toolbar's props, because the toolbar passes these two on unchanged as a rest
 * object.
 */
type FilterButtonProps = LayoutProps & Pick<ToolbarProps, "isFilterMenuOpen" | "onFilterMenu">;

function FilterButton({ view, isFilterMenuOpen, onFilterMenu }: FilterButtonProps) {
  const button = useRef<HTMLButtonElement>(null);
  // Counts the same list that FilterMenu draws, so the label agrees with the menu. A stored rule
  // that does not apply is in neither.
  const count = applicableFilters(view.block).length;
  // Gives "Filter" for none, "1 filter" for one and "3 filters" for three.
  const label = count === 0 ? "Filter" : count === 1 ? "1 filter" : `${count} filters`;
  return (
    <>
      <Button
        ref={button}
        variant="quiet"
        icon={ListFilter}
        className="filter-button"
        data-active={count > 0 || undefined}
        aria-haspopup="dialog"
        aria-expanded={isFilterMenuOpen}
        onClick={() => onFilterMenu(!isFilterMenuOpen)}
      >
        {label}
      </Button>
      {isFilterMenuOpen && (
        <FloatingMenu
          anchorRef={button}
          align="right"
          role="dialog"
          label="Filter"
          className="filter-menu"
          onClose={() => onFilterMenu(false)}
        >
          <FilterMenu view={view} />
        </FloatingMenu>
      )}
    </>
  );
}

/**
 * Names the column that the rows are sorted by; a click takes the `sort` key off the block
 * altogether instead of setting it to undefined.
 */
function SortChip({ view: { block, change } }: LayoutProps) {
  // Without a sort the id is undefined and no column matches. A sort by a deleted column finds
  // none either, so there is no chip although the block still holds the sort.
  const column = block.columns.find(({ id }) => id === block.sort?.columnId);
  if (!column) return null;
  // Only "desc" points down; any other direction is drawn as ascending.
  const Arrow = block.sort?.direction === "desc" ? ArrowDown : ArrowUp;
  return (
    <button
      type="button"
      className="sort-chip"
      data-tip="Clear this sort"
      onClick={() => change(({ sort: _sort, ...latest }) => latest)}
    >
      <Arrow size={13} aria-hidden="true" />
      <span dir={column.name ? "auto" : undefined}>{column.name || "Untitled"}</span>
      <X size={12} aria-hidden="true" />
    </button>
  );
}
