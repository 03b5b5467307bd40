import type { Words } from "../words.ts";
import { element } from "./element.ts";

/** Shows a picture of an article in the whole window; a press with a key held follows its link instead. */
export function addViewer(words: Words): void {
  const picture = element("img", { alt: "" });
  const close = element("button", { type: "button", class: "viewer-close", "aria-label": words.close }, "×");
  const viewer = element("dialog", { class: "viewer" }, picture, close);
  viewer.addEventListener("click", () => viewer.close());
  document.body.append(viewer);

  document.addEventListener("click", (event) => {
    const link = (event.target as Element).closest<HTMLAnchorElement>("figure a");
    const shown = link?.querySelector("img");
    if (!link || !shown || event.ctrlKey || event.metaKey || event.shiftKey) return;
    event.preventDefault();
    picture.src = link.href;
    picture.alt = shown.alt;
    viewer.showModal();
  });
}
