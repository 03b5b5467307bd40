import { ChevronLeft, ChevronRight, Plus } from "lucide-react";
import { type DragEvent, useState } from "react";
import { rowTitle } from "../../../model/databaseIndex.ts";
import { formatLocalDay } from "../../../model/dateValues.ts";
import type { Column, Row } from "../../../model/records.ts";
import { PageIcon } from "../../../seams/PageIcon.tsx";
import { slots } from "../../../seams/slots.ts";
import { useBlockPlace } from "../../../seams/workspaceContexts.ts";
import { Button } from "../../../ui/Button.tsx";
import { useToday } from "../../../ui/clock.ts";
import { Select } from "../../../ui/fields/Select.tsx";
import { IconButton } from "../../../ui/IconButton.tsx";
import { usePhoneLayout } from "../../../ui/phoneLayout.ts";
import { tagList } from "../../engine/cells/cellValues.ts";
import { isTagType } from "../../engine/properties/propertyTypes.ts";
import { optionColor } from "../../engine/properties/tagOptions.ts";
import type { LayoutProps } from "../../views/databaseView.ts";
import { rowDragType } from "../board/startCardDrag.ts";
import { RowTitle } from "../ListLayout.tsx";
import { calendarColors, colorCalendarBy } from "./calendarColors.ts";
import { calendarDays, calendarProperty, monthFrom, rowsByDay } from "./calendarDays.ts";
import "./calendarLayout.css";

const calendarWeekdays = ["Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"] as const;

/** Rows on the days of a month. */
export function CalendarLayout({ view }: LayoutProps) {
  const property = calendarProperty(view.block);
  const [month, setMonth] = useState(() => monthFrom(new Date(), 0));
  const today = useToday();
  if (!property) {
    return (
      <div className="board-empty">
        <p>Add a date property to lay pages out on a calendar.</p>
        <Button onClick={() => view.addProperty("date")}>Add date</Button>
      </div>
    );
  }
  const days = rowsByDay(view.filteredRows, property);
  return (
    <div className="database-calendar">
      <CalendarHead view={view} property={property} month={month} onMonth={setMonth} />
      <div className="calendar-grid">
        {calendarWeekdays.map((name) => (
          <span key={name} className="calendar-weekday">
            {name}
          </span>
        ))}
        {calendarDays(month).map((date) => {
          const day = formatLocalDay(date);
          return (
            <CalendarDay
              key={day}
              view={view}
              property={property}
              date={date}
              rows={days.get(day) ?? []}
              isOutside={date.getMonth() !== month.getMonth()}
              isToday={day === today}
            />
          );
        })}
      </div>
    </div>
  );
}

interface CalendarHeadProps extends LayoutProps {
  property: Column;
  month: Date;
  onMonth(month: Date): void;
}

function CalendarHead({ view, property, month, onMonth }: CalendarHeadProps) {
  const { block, change } = view;
  const dates = block.columns.filter(({ type }) => type === "date");
  const place = useBlockPlace();
  const FeedButton = slots.calendarFeed.value;
  // There the menu of the database has what is seldom needed, and the month begins on the first screen.
  const isPhone = usePhoneLayout();
  return (
    <div className="calendar-head">
      <h3 aria-live="polite">{month.toLocaleDateString(undefined, { month: "long", year: "numeric" })}</h3>
      {dates.length > 1 && (
        <Select
          aria-label="Show by this date property"
          data-tip="Show by this date property"
          value={property.id}
          options={dates.map(({ id, name }) => ({ value: id, label: name || "Untitled", isOwnText: true }))}
          onChange={(id) => change((latest) => ({ ...latest, calendarColumnId: id }))}
        />
      )}
      {!isPhone && <CalendarColors view={view} />}
      {FeedButton && place && (
        <div className="calendar-subscription">
          <FeedButton database={block} pageId={place.pageId} />
        </div>
      )}
      <div className="calendar-steps">
        <IconButton
          icon={ChevronLeft}
          label="Previous month"
          data-navigates=""
          onClick={() => onMonth(monthFrom(month, -1))}
        />
        <Button variant="quiet" data-navigates="" onClick={() => onMonth(monthFrom(new Date(), 0))}>
          Today
        </Button>
        <IconButton
          icon={ChevronRight}
          label="Next month"
          data-navigates=""
          onClick={() => onMonth(monthFrom(month, 1))}
        />
      </div>
    </div>
  );
}

function CalendarColors({ view: { block, change } }: LayoutProps) {
  const choices = calendarColors(block);
  if (choices.length === 1) return null;
  return (
    <Select
      aria-label="Color events by this property"
      data-tip="Color events by this property"
      value={choices.find(({ isChosen }) => isChosen)?.id ?? ""}
      options={choices.map(({ id, label }) => ({ value: id, label }))}
      onChange={(id) => change((latest) => colorCalendarBy(latest, id))}
    />
  );
}

interface CalendarDayProps extends LayoutProps {
  property: Column;
  date: Date;
  rows: readonly Row[];
  isOutside: boolean;
  isToday: boolean;
}

function CalendarDay({ view, property, date, rows, isOutside, isToday }: CalendarDayProps) {
  const [isTarget, setTarget] = useState(false);
  const day = formatLocalDay(date);
  const label =
    date.getDate() === 1
      ? date.toLocaleDateString(undefined, { month: "short", day: "numeric" })
      : date.getDate();
  const carriesRow = (event: DragEvent) => event.dataTransfer.types.includes(rowDragType);
  return (
    <section
      className="calendar-day"
      aria-label={date.toLocaleDateString(undefined, { month: "long", day: "numeric" })}
      data-outside={isOutside || undefined}
      data-today={isToday || undefined}
      data-drop={isTarget || undefined}
      onDragOver={(event) => {
        if (!carriesRow(event)) return;
        event.preventDefault();
        setTarget(true);
      }}
      onDragLeave={(event) => {
        if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setTarget(false);
      }}
      onDrop={(event) => {
        setTarget(false);
        const rowId = event.dataTransfer.getData(rowDragType);
        if (!rowId) return;
        event.preventDefault();
        event.stopPropagation();
        // Back on its own day it keeps its time, its end and its reminder.
        if (rows.every(({ id }) => id !== rowId)) view.setCell(rowId, property.id, day);
      }}
    >
      <header>
        <IconButton
          icon={Plus}
          size={14}
          label="Add a page on this day"
          onClick={() => view.addRow({ [property.id]: day }, true)}
        />
        <span className="calendar-number" data-day={date.getDate()}>
          {label}
        </span>
      </header>
      {rows.map((row) => (
        <CalendarEntry key={row.id} view={view} row={row} />
      ))}
    </section>
  );
}

function CalendarEntry({ view, row }: LayoutProps & { row: Row }) {
  const { block, showRow } = view;
  const colored = block.columns.find(({ id, type }) => id === block.colorColumnId && isTagType(type));
  const [tag] = colored ? tagList(colored, row.cells[colored.id]) : [];
  return (
    <button
      type="button"
      className="calendar-entry"
      data-navigates=""
      data-live-row={row.id}
      data-color={colored && tag !== undefined ? optionColor(colored, tag) : undefined}
      draggable
      onDragStart={(event) => {
        event.stopPropagation();
        event.dataTransfer.setData(rowDragType, row.id);
        event.dataTransfer.effectAllowed = "move";
      }}
      onClick={() => showRow(row.id)}
    >
      {row.icon && <PageIcon icon={row.icon} size={13} />}
      <RowTitle title={rowTitle(block, row)} />
    </button>
  );
}
