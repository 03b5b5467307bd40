import { afterEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { beginWriting } from "./beginWriting.ts";

afterEach(() => document.body.replaceChildren());

/** A page with this title and these texts, opened with the mouse or with a key; answers what has the caret. */
async function openWith(press: "mouse" | "key", title: string, ...texts: string[]): Promise<string> {
  document.body.innerHTML = `<button>Open</button><main><textarea class="page-title-input">${title}</textarea>
    ${texts.map((text) => `<div class="block-shell"><p contenteditable data-editable="true">${text}</p></div>`).join("")}
    </main>`;
  const button = document.querySelector("button") as HTMLButtonElement;
  if (press === "mouse") await userEvent.click(button);
  else await userEvent.keyboard("{Control}");
  beginWriting(document.querySelector("main"));
  const { activeElement } = document;
  if (activeElement?.matches(".page-title-input")) return "title";
  return activeElement?.matches("p") ? `text: ${activeElement.textContent}` : "nothing";
}

test.each([
  ["mouse", ["Plan", "Read me"], "nothing"],
  ["mouse", ["", "Read me"], "nothing"],
  ["mouse", ["", ""], "title"],
  ["key", ["", ""], "title"],
  ["key", ["Plan", ""], "text: "],
  ["key", ["Plan", "one", "two"], "text: one"],
] as const)(
  "a page opened with the %s, holding %j, begins with %s",
  async (press, [title, ...texts], place) => {
    expect(await openWith(press, title, ...texts)).toBe(place);
  },
);
