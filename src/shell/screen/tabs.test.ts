import { expect, test } from "vitest";
import { page, workspace } from "../../model/testWorkspaces.ts";
import {
  canMoveInHistory,
  closeTab,
  followWorkspace,
  moveInHistory,
  type Navigation,
  openTab,
  selectPage,
  selectTab,
  startNavigation,
} from "./tabs.ts";

const pages = workspace(["a", "b", "c"].map((id) => page(id))).pages;

/** Steps in one line: "a" opens a page, "+b" a tab, "x1" closes one, "1" chooses one, "<" and ">" move. */
function walk(steps: string, start = startNavigation("")): Navigation {
  return steps.split(" ").reduce((current, step) => {
    if (step === "<" || step === ">") return moveInHistory(current, step === "<" ? -1 : 1, pages);
    if (step.startsWith("+")) return openTab(current, step.slice(1));
    if (step.startsWith("x")) return closeTab(current, Number(step.slice(1)));
    return /\d/.test(step) ? selectTab(current, Number(step)) : selectPage(current, step);
  }, start);
}
const show = ({ tabs, active, history, at }: Navigation) =>
  `${tabs.map((id, index) => (index === active ? `[${id}]` : id)).join(" ")} · ${history
    .map((id, index) => (index === at ? `(${id})` : id))
    .join(" ")}`;

test.each([
  ["a", "[a] · (a)"],
  ["a b", "[b] · a (b)"],
  ["a +b", "a [b] · a (b)"],
  ["a +a", "a [a] · (a)"],
  ["a +b 0", "[a] b · a b (a)"],
  ["a x0", "[a] · (a)"],
  ["a +b x1", "[a] · a b (a)"],
  ["a +b x0", "[b] · a (b)"],
  ["a b c < <", "[a] · (a) b c"],
  ["a b c < >", "[c] · a b (c)"],
  ["a b c < a", "[a] · a b (a)"],
  ["a gone b <", "[a] · (a) gone b"],
])("%s → %s", (steps, result) => expect(show(walk(steps))).toBe(result));

test("only the last hundred pages are remembered", () => {
  const far = walk(Array.from({ length: 101 }, (_unused, index) => (index % 2 ? "a" : "b")).join(" "));
  expect(far.history).toHaveLength(100);
});

test("deleted pages close background tabs, and the screen falls back to a recent page", () => {
  const three = walk("a +b +c 1");
  const after = workspace([page("c"), page("d")], { recents: ["gone", "d"] });
  expect(show(followWorkspace(three, after))).toBe("[d] c · a b c b (d)");
  expect(followWorkspace(startNavigation("elsewhere"), after).pageId).toBe("d");
  expect(canMoveInHistory(walk("a"), -1, pages)).toBe(false);
});
