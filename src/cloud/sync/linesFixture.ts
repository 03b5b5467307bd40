import { expect } from "vitest";
import { withPage } from "../../model/pageMap.ts";
import type { Page, Workspace } from "../../model/records.ts";
import { page, paragraph } from "../../model/workspaceFixture.ts";

const lines = ["first", "second", "third"];

export interface LineEdit {
  device: number;
  line: number;
  at: number;
}

/** A page with a few lines into which several devices write words, and the account of what must be there. */
export class SharedLines {
  readonly page = page(
    "page",
    lines.map((id) => paragraph(id, `${id} a b`)),
  );
  readonly #written = new Set<string>();
  readonly #deleted = new Set<string>();

  #words({ pages }: Workspace): string[][] {
    const texts = (pages.page?.blocks ?? []).map((block) => ("content" in block ? block.content : ""));
    return texts.map((text) => (text ?? "").split(" ").filter(Boolean));
  }

  /**
   * Writes a new word at a place of a line, or deletes the one there. Each word has one device that may
   * delete it: where two people replace the same word, only one of the new ones stays.
   */
  edit(workspace: Workspace, what: "write" | "delete", { device, line, at }: LineEdit): Workspace {
    const shared = workspace.pages.page as Page;
    const words = this.#words(workspace)[line] ?? [];
    const place = at % (words.length + 1);
    const present = words[place] ?? "";
    if (what === "write") {
      const word = `${"abc"[device]}${this.#written.size}${"x".repeat(1 + (at % 3))}`;
      this.#written.add(word);
      words.splice(place, 0, word);
    } else if (present.length % 3 === device && present) {
      this.#deleted.add(present);
      words.splice(place, 1);
    } else return workspace;
    const blocks = shared.blocks.with(line, paragraph(lines[line] as string, words.join(" ")));
    return withPage(workspace, { ...shared, blocks });
  }

  /** Every word that somebody wrote and nobody deleted stands there once, and no other. */
  expectIn(workspace: Workspace): void {
    const present = this.#words(workspace).flat();
    const written = present.filter((word) => word.endsWith("x")).sort();
    expect(written).toEqual([...this.#written].filter((word) => !this.#deleted.has(word)).sort());
  }
}
