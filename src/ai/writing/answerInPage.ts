import { changePageBlocks } from "../../model/operations/changePages.ts";
import { findPage } from "../../model/pageMap.ts";
import type { Block } from "../../model/records.ts";
import type { WorkspaceStore } from "../../store/workspace/workspaceStore.ts";
import { parseBlockMarkdown } from "../markdown/parseBlockMarkdown.ts";
import { growAnswer, keepKnownBlocks } from "./growAnswer.ts";
import type { WriteTarget } from "./writingContext.ts";

/**
 * An answer that grows in a page where an empty line was. However many pieces it comes in, it is one step of undo,
 * and people may write on elsewhere meanwhile.
 */
export class AnswerInPage {
  readonly #store: WorkspaceStore;
  readonly #target: WriteTarget;
  /** As it was written last; at first the empty line. */
  #blocks: readonly Block[];
  #edit: number | undefined;

  constructor(store: WorkspaceStore, target: WriteTarget) {
    this.#store = store;
    this.#target = target;
    this.#blocks = [target.original];
  }

  get blocks(): readonly Block[] {
    return this.#blocks;
  }
  /** Its page was deleted, or the person took it back: whatever would still be written would bring it back. */
  get isGone(): boolean {
    const isUndone = this.#edit !== undefined && !this.#store.isInForce(this.#edit);
    return isUndone || !findPage(this.#store.workspace?.pages, this.#target.pageId);
  }

  /** The blocks of a page with a mark in place of the answer. */
  markIn = (blocks: Block[], mark: string): Block[] =>
    growAnswer(blocks, this.#blocks, [{ ...this.#target.original, content: mark }]);

  /** Writes the answer so far; false when the page takes it no longer. */
  write(markdown: string): boolean {
    const read = parseBlockMarkdown(markdown);
    return this.#put(read.length > 0 ? read : [this.#target.original]);
  }

  /** Brings the empty line back. */
  takeBack(): void {
    if (!this.isGone) this.#put([this.#target.original]);
  }

  #put(read: readonly Block[]): boolean {
    const next = keepKnownBlocks(this.#blocks, read);
    const history = this.#edit === undefined ? {} : { history: "lasting" as const, partOf: this.#edit };
    const { latestEdit } = this.#store;
    const isTaken = this.#store.update((workspace) => {
      const change = (blocks: Block[]) => growAnswer(blocks, this.#blocks, next);
      return changePageBlocks(workspace, this.#target.pageId, change);
    }, history);
    if (!isTaken) return false;
    if (this.#store.latestEdit !== latestEdit) this.#edit ??= this.#store.latestEdit;
    this.#blocks = next;
    return true;
  }
}
