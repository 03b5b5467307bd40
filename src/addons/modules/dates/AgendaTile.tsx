/*
 * Draws a list result in three layers: how much is overdue or due today, the first three items,
 * and then the items under headings for overdue, today and tomorrow. `AgendaTile` takes the result
 * apart and gives each group to `AgendaGroup`; both draw their rows with `DueEntry`. The same
 * `now` goes to every row, and `open` is handed down unchanged, so a press on a row reports that
 * row's item.
 */
import { dueText } from "../../../database/engine/modules/dates/dueText.ts";
import type { AgendaGroups, DueItem } from "../../../database/engine/modules/moduleResult.ts";
import { moduleStrings as strings } from "../../../database/engine/modules/moduleTexts.ts";
import { CountedText } from "../art/CountedText.tsx";
import { OpenButton } from "../art/OpenButton.tsx";
import type { ModuleTileProps } from "../tileProps.ts";
import { DueEntry } from "./DueEntry.tsx";
import { timeOnItsDay } from "./dayTexts.ts";
import "./dates.css";

/**
 * The order here is the order of the sections on the page. `as const` keeps the keys as literals,
 * so that `groups[group]` is typed below.
 */
const groupTitles = [
  ["overdue", strings.overdueGroup],
  ["today", strings.todayGroup],
  ["tomorrow", strings.tomorrowGroup],
] as const satisfies [keyof AgendaGroups, string][];

const isOverdue = ({ status }: DueItem) => status === "overdue";

/** What is due by tomorrow in several databases. */
export function AgendaTile({ result, now, open, openPage }: ModuleTileProps) {
  if (result.shape !== "list") return null;
  // A result without groups counts as all due today: four items then give a count of 4 and a
  // single section.
  const { items, dailyNoteId, groups = { overdue: [], today: items, tomorrow: [] } } = result;
  if (items.length === 0) return <p className="tile-empty">{strings.clearDay}</p>;
  // Tomorrow's items are left out of the figure: 2 overdue, 3 today and 4 tomorrow give 5.
  const dueCount = groups.overdue.length + groups.today.length;
  // Its length tells where the unit begins in the text of `dueToday`: for 12, three characters are
  // cut off, the digits and the one after them. That text therefore has to begin with the same
  // plain digits.
  const count = `${dueCount}`;
  return (
    <div className="agenda-tile">
      <p className="tile-figure tile-count agenda-count">
        <CountedText count={count} unit={strings.dueToday(dueCount).slice(count.length + 1)} />
      </p>
      <ul className="agenda-next">
        {items.slice(0, 3).map((item) => (
          <DueEntry
            key={keyOf(item)}
            item={item}
            when={dueText(item, now)}
            tone={isOverdue(item) ? "urgent" : undefined}
            open={open}
          />
        ))}
      </ul>
      <div className="agenda-groups">
        {groupTitles.map(([group, title]) => (
          <AgendaGroup key={group} title={title} items={groups[group]} now={now} open={open} />
        ))}
      </div>
      {dailyNoteId && (
        <OpenButton className="link-button agenda-note" onClick={() => openPage(dailyNoteId)}>
          {`${strings.dailyNote} →`}
        </OpenButton>
      )}
    </div>
  );
}

/** Rows of several databases may have one id, after a copy. */
const keyOf = ({ databaseId, rowId }: DueItem) => `${databaseId} ${rowId}`;

interface AgendaGroupProps extends Pick<ModuleTileProps, "now" | "open"> {
  title: string;
  items: readonly DueItem[];
}

/** Nobody reads on, and a page that is thousands of lines long takes its time. */
const mostEntries = 30;

/**
 * An overdue row says how late it is, while the others give only their time, because the title
 * already names the day. An empty group has no heading either.
 */
export function AgendaGroup({ title, items, now, open }: AgendaGroupProps) {
  if (items.length === 0) return null;
  // Of 34 items 30 are drawn and the last line says +4; with 30 or fewer this is not above zero
  // and the line is left out.
  const further = items.length - mostEntries;
  return (
    <section>
      <h4>{title}</h4>
      <ul>
        {items.slice(0, mostEntries).map((item) => (
          <DueEntry
            key={keyOf(item)}
            item={item}
            when={isOverdue(item) ? dueText(item, now) : timeOnItsDay(item)}
            tone={isOverdue(item) ? "urgent" : undefined}
            open={open}
          />
        ))}
        {further > 0 && <li className="tile-faint">{`+${further}`}</li>}
      </ul>
    </section>
  );
}
