import { localize } from "../../../i18n/localize.ts";
import { formatLocalDay } from "../../../model/dateValues.ts";
import type { ModuleKind } from "./moduleConfig.ts";
import type { DueItem, ModuleResult } from "./moduleResult.ts";

const dayAt = (now: Date, days: number, hour = 0) =>
  new Date(now.getFullYear(), now.getMonth(), now.getDate() + days, hour);

/** What a tile shows before it is connected, and in the gallery. */
export function sampleModuleResult(kind: ModuleKind, now: Date): ModuleResult {
  const due = (rowId: string, name: string, days: number, hour?: number): DueItem => ({
    rowId,
    name: localize(name),
    databaseId: "sample",
    pageId: "",
    when: dayAt(now, days, hour),
    timed: hour !== undefined,
    status: days < 0 ? "overdue" : days === 0 ? "today" : "upcoming",
    days,
  });
  switch (kind) {
    case "countdown":
      return { shape: "item", item: { ...due("1", "Due date", 12), cadence: "monthly" } };
    case "number":
      return { shape: "number", value: 340, previous: 302 };
    case "progress":
      return { shape: "ratio", done: 7, total: 10, overflow: false };
    case "agenda": {
      const groups = {
        overdue: [due("a", "Pay the internet bill", -1)],
        today: [due("b", "Team standup", 0, 9), due("c", "Send the invoice", 0)],
        tomorrow: [due("d", "Dentist", 1)],
      };
      return { shape: "list", items: Object.values(groups).flat(), groups };
    }
    case "timeline":
      return {
        shape: "list",
        items: [
          due("t1", "Team standup", 0, 9),
          due("t2", "Dentist", 1),
          due("t3", "Renewal", 3),
          due("t4", "Trip to the sea", 5),
        ],
      };
    case "habits": {
      const isKept = (daysAgo: number) => daysAgo < 15 || daysAgo % 5 !== 0;
      const daysAgo = Array.from({ length: 84 }, (_, index) => 83 - index);
      const done = daysAgo.filter(isKept).map((days) => formatLocalDay(dayAt(now, -days)));
      return { shape: "days", done, streak: 12, best: 19, weeks: 12 };
    }
    case "breakdown":
      return {
        shape: "groups",
        groups: [
          { key: "a", label: localize("Done"), value: 14, color: "green" },
          { key: "b", label: localize("In progress"), value: 6, color: "blue" },
          { key: "c", label: localize("Not started"), value: 4, color: "gray" },
          { key: "d", label: localize("Blocked"), value: 2, color: "red" },
        ],
        total: 26,
      };
    case "spotlight":
      return {
        shape: "record",
        record: {
          rowId: "s",
          databaseId: "sample",
          pageId: "",
          name: localize("Simplicity is the ultimate sophistication."),
          props: [{ name: localize("Author"), text: localize("Leonardo da Vinci") }],
        },
      };
    case "launcher":
      return {
        shape: "pages",
        pages: [
          { id: "1", title: localize("Subscriptions"), icon: "💳" },
          { id: "2", title: localize("Reading list"), icon: "📚" },
          { id: "3", title: localize("Projects"), icon: "🎯" },
          { id: "4", title: localize("Journal"), icon: "📓" },
        ],
      };
    case "clock":
      return { shape: "none" };
  }
}
