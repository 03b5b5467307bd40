/*
 * Checks how addresses are found in text, how page links are built and parsed, and where opening a
 * link leads. The tests share the window's address and localStorage. Some rewrite them, and
 * `pageLink` builds on the stored server address, so each test relies on the reset that runs after
 * the one before.
 */
import { afterEach, expect, test, vi } from "vitest";
import { linkHost, normalizeLink, splitLinks } from "../model/text/links.ts";
import { serverAddressKey } from "../platform/serverAddress.ts";
import { followEvent } from "../platform/windowEvents.ts";
import { openLink } from "./links.ts";
import { appPageLink, consumePagePath, pageLink, parsePageLink } from "./pageLinks.ts";

const startAddress = window.location.href;

// Runs after a failed test too, so neither a stored server address nor the mocked `window.open`
// reaches the next one. `replaceState` puts the address back without loading the page again.
afterEach(() => {
  localStorage.removeItem(serverAddressKey);
  window.history.replaceState(null, "", startAddress);
  vi.restoreAllMocks();
});

test.each([
  ["www.example.com.", "https://www.example.com/"],
  ["ann@example.com", "mailto:ann@example.com"],
  ["ann@example.com/notes", "https://ann@example.com/notes"],
  ["HTTPS://Example.com/A", "https://example.com/A"],
  ["tel:+49170", "tel:+49170"],
  ["javascript:alert(1)", null],
  ["JavaScript:alert(1)", null],
  ["file:///etc/passwd", null],
  ["note: buy milk", null],
  ["two words", null],
  ["  ", null],
])("%s leads to %s", (text, address) => expect(normalizeLink(text)).toBe(address));

test("links in a text keep every character of it", () => {
  const text = "See (www.a.com/x_(1)), ann@b.org or docs.dev/go! Not e.g. this.";
  const runs = splitLinks(text);
  expect(runs.map((run) => run.text).join("")).toBe(text);
  // The bracket inside the address has its partner there and stays; the outer one, the comma and
  // the "!" are left to the text.
  expect(runs.filter((run) => run.href).map((run) => run.text)).toEqual([
    "www.a.com/x_(1)",
    "ann@b.org",
    "docs.dev/go",
  ]);
  expect(linkHost("https://www.example.com/path")).toBe("example.com");
});

test("page links are known by scheme and path in any case, ids as they are", () => {
  expect(parsePageLink("NORVI://PAGE/page_Abc/?WS=team_1")).toEqual({ pageId: "page_Abc", ws: "team_1" });
  expect(parsePageLink(appPageLink("page_abc", ""))).toEqual({ pageId: "page_abc", ws: "" });
  // One query key besides `ws` is enough for a refusal; the 101 letters below are one more than
  // `pageIdPattern` allows.
  expect(parsePageLink("norvi://page/page_abc?ws=a&x=1")).toBeNull();
  expect(parsePageLink(`norvi://page/${"a".repeat(101)}`)).toBeNull();
  expect(parsePageLink(pageLink("page_abc", "team_1"))).toEqual({ pageId: "page_abc", ws: "team_1" });
  expect(parsePageLink("https://elsewhere.example/page/page_abc?ws=team_1")).toBeNull();
  localStorage.setItem(serverAddressKey, "https://notes.example/");
  expect(pageLink("p", "w")).toBe("https://notes.example/page/p?ws=w");
});

// Unlike `parsePageLink`, this tolerates the extra `x=1` and drops it together with the fragment.
test("a page address at start becomes the query that start-up reads", () => {
  window.history.replaceState(null, "", "/page/page_abc/?ws=team_1&x=1#part");
  consumePagePath();
  expect(window.location.pathname + window.location.search + window.location.hash).toBe(
    "/?page=page_abc&ws=team_1",
  );
});

test("pages open inside, the rest outside, and unsafe addresses nowhere", async () => {
  const opened = vi.spyOn(window, "open").mockReturnValue(null);
  const asked: unknown[] = [];
  const stop = followEvent("ruvel:open-page", (target) => asked.push(target));
  expect(await openLink(pageLink("page_abc", "team_1"))).toBe(true);
  expect(asked).toEqual([{ pageId: "page_abc", ws: "team_1" }]);
  expect(await openLink("example.com")).toBe(true);
  // Exactly one call also proves that the page link before it opened no window.
  expect(opened).toHaveBeenCalledExactlyOnceWith("https://example.com/", "_blank", "noopener,noreferrer");
  expect(await openLink("javascript:alert(1)")).toBe(false);
  stop();
});
