/*
 * Shows the day of a daily note, with buttons to the earlier note, to today's and to the later
 * one. Where a callback for it is given, a field also lets the user choose what new daily notes
 * start with. Nothing is changed here: pages come in as props, and each choice goes out through a
 * callback.
 */
import { ChevronLeft, ChevronRight } from "lucide-react";
import { parseLocalDateTime } from "../../model/dateValues.ts";
import type { PageMap } from "../../model/pageMap.ts";
import type { Page } from "../../model/records.ts";
import { Button } from "../../ui/Button.tsx";
import { Select, type SelectOption } from "../../ui/fields/Select.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import { useKept } from "../../ui/useKept.ts";
import { neighbourDays } from "./pageFacts.ts";

const longDate = (day: string) =>
  parseLocalDateTime(day).toLocaleDateString(undefined, {
    weekday: "long",
    month: "long",
    day: "numeric",
    year: "numeric",
  });

/**
 * Compares content, because templateOptions makes new objects on each call and two lists would
 * never be equal by identity.
 */
const areSameOptions = (a: readonly SelectOption<string>[], b: readonly SelectOption<string>[]) =>
  a.length === b.length &&
  a.every((option, index) => option.value === b[index]?.value && option.label === b[index]?.label);

function templateOptions(pages: PageMap, parentId: string | null): SelectOption<string>[] {
  // isOwnText tells a title that somebody wrote from the "Untitled" put in for an empty one.
  const option = (page: Page) => ({
    value: page.id,
    label: page.title || "Untitled",
    isOwnText: page.title !== "",
  });
  const all = Object.values(pages);
  // The order is that of the menu. A template under the same parent is listed once, since the
  // second filter leaves templates out, along with the daily notes themselves. The fixed values
  // share one field with page ids, so whoever handles the choice has to tell them apart.
  return [
    { value: "", label: "Blank note" },
    { value: "journal", label: "Journal template" },
    ...all.filter((page) => page.template).map(option),
    ...all.filter((page) => page.parentId === parentId && !page.dailyDate && !page.template).map(option),
    { value: "new", label: "New template…" },
  ];
}

interface DailyNavigationProps {
  day: string;
  parentId: string | null;
  pages: PageMap;
  /**
   * Without a date it means today's note.
   */
  onOpenDailyNote(date?: string): void;
  template: string;
  onChooseTemplate?(value: string): void;
}

/** The day of a daily note, with the way to the notes of other days. */
export function DailyNavigation(props: DailyNavigationProps) {
  const { day, parentId, pages, onOpenDailyNote, template, onChooseTemplate } = props;
  // Either can be missing at the ends of the row of notes. Its button is then disabled, and the
  // label says why.
  const { previous, next } = neighbourDays(pages, day);
  // Without the callback no field is drawn, so the pages are not searched. The hook itself still
  // runs, as hooks must be called in the same order on each render.
  const options = useKept(onChooseTemplate ? templateOptions(pages, parentId) : [], areSameOptions);
  return (
    <div className="daily-navigation" data-not-content>
      <time dateTime={day}>{longDate(day)}</time>
      <div className="daily-steps">
        <IconButton
          icon={ChevronLeft}
          className="points-along"
          label={previous ? `Previous daily note (${longDate(previous)})` : "No earlier daily note"}
          disabled={!previous}
          onClick={() => onOpenDailyNote(previous)}
        />
        <Button variant="quiet" onClick={() => onOpenDailyNote()}>
          Today
        </Button>
        <IconButton
          icon={ChevronRight}
          className="points-along"
          label={next ? `Next daily note (${longDate(next)})` : "No later daily note"}
          disabled={!next}
          onClick={() => onOpenDailyNote(next)}
        />
      </div>
      {onChooseTemplate && (
        <Select
          aria-label="What new daily notes start with"
          title="What new daily notes start with"
          value={template}
          options={options}
          onChange={onChooseTemplate}
        />
      )}
    </div>
  );
}
