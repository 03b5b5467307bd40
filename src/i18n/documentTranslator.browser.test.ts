/*
 * Runs the translator on real elements in a browser, with a four-word dictionary. Each test puts
 * its HTML into a fresh host, which is removed afterwards.
 */
import { afterEach, expect, test } from "vitest";
import { Dictionary } from "./dictionary.ts";
import { documentTranslator } from "./documentTranslator.ts";

const translator = documentTranslator(
  new Dictionary({ Save: "حفظ", Untitled: "بلا عنوان", "New page": "صفحة جديدة", Search: "بحث" }).lookup,
);
let host: HTMLElement;

function show(html: string): HTMLElement {
  host = document.createElement("div");
  host.innerHTML = html;
  document.body.append(host);
  return host;
}
afterEach(() => host.remove());

// `dir="auto"` shields even "Untitled", until `data-empty-title` marks it as standing in for an
// empty title.
test.each([
  ["<b>Save</b>", "حفظ"],
  [`<b dir="auto">Save</b>`, "Save"],
  [`<b translate="no">Save</b>`, "Save"],
  [`<p contenteditable="true">New page</p>`, "New page"],
  [`<b dir="auto">Untitled</b>`, "Untitled"],
  [`<b dir="auto" data-empty-title>Untitled</b>`, "بلا عنوان"],
  ["<code>Save</code>", "Save"],
])("%s shows %s", (html, text) => {
  translator.translateSubtree(show(html));
  expect(host.textContent).toBe(text);
});

test("follows what changes later, attributes included", async () => {
  show(`<input placeholder="Search"><p>…</p>`);
  const observer = translator.follow(host);
  expect(host.querySelector("input")?.placeholder).toBe("بحث");
  (host.querySelector("p") as HTMLElement).textContent = "Save";
  (host.querySelector("input") as HTMLElement).title = "Save";
  // The observer reports changes only after the running code yields, hence the polling. Both
  // changes arrive in one batch, so the title below needs no polling of its own.
  await expect.poll(() => host.querySelector("p")?.textContent).toBe("حفظ");
  expect(host.querySelector("input")?.title).toBe("حفظ");
  observer.disconnect();
});
