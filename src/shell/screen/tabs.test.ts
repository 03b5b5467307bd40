/*
 * Checks the navigation of tabs through a small language of steps. One helper runs the steps from
 * an empty start, another prints the result as the tabs, a dot and the history, and the table
 * compares the two. The later tests cover the limit of the history and pages that others deleted.
 */
import { expect, test } from "vitest";
import { page, workspace } from "../../model/workspaceFixture.ts";
import { type AnyPage, ownPage, type ViewPlace } from "./places/place.ts";
import {
  canMoveInHistory,
  closeTab,
  followWorkspace,
  moveInHistory,
  type Navigation,
  openTab,
  selectPage,
  selectTab,
  setFront,
  showPage,
  startNavigation,
} from "./tabs.ts";

/**
 * Only these pages exist, which is why going back in "a gone b <" passes over "gone" and lands on
 * "a".
 */
const pages = workspace(["a", "b", "c"].map((id) => page(id))).pages;

const view: ViewPlace = { kind: "view", key: "graph:map" };
/** Pages of other workspaces have capital letters. */
const pageOf = (id: string): AnyPage =>
  id > "Z" ? ownPage(id) : { kind: "shared", teamId: "team_1", pageId: id };

/**
 * Steps in one line: "a" opens a page, "+b" a tab, "x1" closes one, "1" chooses one, "<" and ">" move, "!"
 * puts a view in front and "?" takes it away, "=b" changes the page behind it.
 */
function walk(steps: string, start = startNavigation("")): Navigation {
  // The test for a digit comes last because "x1" holds one too.
  return steps.split(" ").reduce((current, step) => {
    if (step === "<" || step === ">") return moveInHistory(current, step === "<" ? -1 : 1, pages);
    if (step === "!" || step === "?") return setFront(current, step === "!" ? view : null);
    if (step.startsWith("=")) return showPage(current, pageOf(step.slice(1)));
    if (step.startsWith("+")) return openTab(current, pageOf(step.slice(1)));
    if (step.startsWith("x")) return closeTab(current, Number(step.slice(1)));
    return /\d/.test(step) ? selectTab(current, Number(step)) : selectPage(current, pageOf(step));
  }, start);
}
/**
 * In "a! [b] · a (b)" the first tab has a view in front, the second is selected, and the history
 * stands at its second entry.
 */
const show = ({ tabs, active, history, at }: Navigation) =>
  `${tabs
    .map(({ page, front }) => page.pageId + (front ? "!" : ""))
    .map((tab, index) => (index === active ? `[${tab}]` : tab))
    .join(" ")} · ${history.map(({ pageId }, index) => (index === at ? `(${pageId})` : pageId)).join(" ")}`;

// Closing the selected tab adds the page shown next to the history, as in "a +b x1", while closing
// one in the background leaves the history alone. Opening a page after going back drops what lay
// ahead: "a b c < a" loses "c".
test.each([
  ["a", "[a] · (a)"],
  ["a b", "[b] · a (b)"],
  ["a +b", "a [b] · a (b)"],
  ["a +a", "a [a] · (a)"],
  ["a +b 0", "[a] b · a b (a)"],
  ["a x0", "[a] · (a)"],
  ["a +b x1", "[a] · a b (a)"],
  ["a +b x0", "[b] · a (b)"],
  ["a +b 0 x0", "[b] · a b a (b)"],
  ["a b c < <", "[a] · (a) b c"],
  ["a b c < >", "[c] · a b (c)"],
  ["a b c < a", "[a] · a b (a)"],
  ["a gone b <", "[a] · (a) gone b"],
  ["a S b <", "[S] · a (S) b"],
  ["a S +b x1 <", "[b] · a S (b) S"],
  ["a b !", "[b!] · a (b)"],
  ["a b ! ?", "[b] · a (b)"],
  ["a b ! <", "[a] · (a) b"],
  ["a ! <", "[a!] · (a)"],
  ["a ! a", "[a] · (a)"],
  ["a ! =b", "[b!] · a (b)"],
  ["a ! +b", "a! [b] · a (b)"],
  ["a ! +b 0", "[a!] b · a b (a)"],
  ["a ! +b x1", "[a!] · a b (a)"],
])("%s → %s", (steps, result) => expect(show(walk(steps))).toBe(result));

test("only the last hundred pages are remembered", () => {
  // The pages alternate because opening the shown page again adds no entry; 101 different steps
  // are one too many.
  const far = walk(Array.from({ length: 101 }, (_unused, index) => (index % 2 ? "a" : "b")).join(" "));
  expect(far.history).toHaveLength(100);
});

test("deleted pages close background tabs, and the screen falls back to a recent page", () => {
  // Tab "b" is selected between "a" and "c". With "a" and "b" deleted, the tab of "a" closes and
  // the selected one takes "d", the first recent page that still exists.
  const three = walk("a +b +c 1");
  const after = workspace([page("c"), page("d")], { recents: ["gone", "d"] });
  expect(show(followWorkspace(three, after))).toBe("[d] c · a b c b (d)");
  expect(show(followWorkspace(startNavigation("elsewhere"), after))).toBe("[d] · (d)");
  expect(show(followWorkspace(walk("S +c"), after))).toBe("S [c] · S (c)");
  expect(show(followWorkspace(walk("b ! +c"), after))).toBe("b! [c] · b (c)");
  expect(show(followWorkspace(walk("b !"), after))).toBe("[d!] · b (d)");
  expect(canMoveInHistory(walk("a"), -1, pages)).toBe(false);
});
