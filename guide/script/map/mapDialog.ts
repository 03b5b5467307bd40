import { element, icon } from "../element.ts";
import type { Library } from "../search/library.ts";
import type { Site } from "../site.ts";
import { drawMap } from "./drawMap.ts";

/** Adds the dialog with the map, and answers the button that opens it. */
export function addMap(site: Site, loadLibrary: () => Promise<Library>): HTMLButtonElement {
  const { words } = site;
  const close = element("button", { type: "button", class: "map-close", "aria-label": words.close }, "×");
  const dialog = element("dialog", { class: "map", "aria-label": words.map }, close);
  document.body.append(dialog);
  close.addEventListener("click", () => dialog.close());
  // What lies behind the dialog belongs to it, too.
  dialog.addEventListener("click", (event) => event.target === dialog && dialog.close());

  const opener = element(
    "button",
    { type: "button", class: "map-open", title: words.map, "aria-label": words.map },
    icon(
      "M8 6a2 2 0 1 1-4 0 2 2 0 0 1 4 0",
      "M20 8a2 2 0 1 1-4 0 2 2 0 0 1 4 0",
      "M13 18a2 2 0 1 1-4 0 2 2 0 0 1 4 0",
      "m8 6.3 8 1.4",
      "m7 7.8 3.1 8.4",
      "m16.9 9.7-4.8 6.6",
    ),
  );
  opener.addEventListener("click", async () => {
    dialog.replaceChildren(element("p", { class: "results-note" }, words.loading), close);
    dialog.showModal();
    const { links } = await loadLibrary();
    const bar = element("header", {}, element("h2", {}, words.map), element("p", {}, words.mapHint), close);
    dialog.replaceChildren(bar, ...drawMap(site, links));
    // On a phone the map is wider than the window.
    dialog.querySelector(".here")?.scrollIntoView({ block: "nearest", inline: "center" });
    close.focus();
  });
  return opener;
}
