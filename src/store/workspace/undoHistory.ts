import type { Refusal } from "../../model/changeGate.ts";
import type { WorkspaceChange } from "../../model/merge/rebase.ts";
import { findPage } from "../../model/pageMap.ts";
import type { Block, Page, Time, Workspace } from "../../model/records.ts";
import { fetchedMerging } from "../merging.ts";

/** Whether a step was taken; false when there is none, or why it was refused. */
export type TravelResult = boolean | Refusal;

/** What undo and redo step through. */
export interface EditHistory {
  /** The blocks of the page on screen, as they are now. */
  blocks(): readonly Block[];
  undo(): TravelResult;
  redo(): TravelResult;
}

export type Way = "undo" | "redo";

export const undoLimit = 120;
/** Typing within this pause of the last edit joins its step ... */
const coalesceGapMs = 700;
/** ... until the step has grown this long. */
const coalesceWindowMs = 2500;

/** A state to go back to, and how many later changes it knows already. */
interface Step {
  workspace: Workspace;
  /** Numbers the edit that stands between this state and the next one on the way to the present. */
  edit: number;
  seen: number;
  /** Pages that others have deleted since, as they were. */
  lost: readonly Page[];
  /** Pages that this state lacks, and in which others have written since. */
  written: readonly string[];
}

/** A change that is no step itself. One that goes on with an edit is taken back together with it. */
type LaterChange = WorkspaceChange & { partOf?: number };

/**
 * The states before and after the present one. What others change meanwhile is replayed onto a step
 * when it is taken, so that undo turns back one's own work only, and costs nothing until then.
 */
export class UndoHistory {
  /** Oldest first. */
  #undo: Step[] = [];
  /** Next step last. */
  #redo: Step[] = [];
  #changes: LaterChange[] = [];
  /** The newest edit that has a step. */
  #edit = 0;
  /** The newest one whose step was too old to keep. */
  #forgotten = 0;
  #lastEdit = { at: 0, joins: false, composition: 0 };
  #stepBegan = 0;

  get canUndo(): boolean {
    return this.#undo.length > 0;
  }
  get canRedo(): boolean {
    return this.#redo.length > 0;
  }

  /** The edit whose step undo would take next. */
  get latestEdit(): number | undefined {
    return this.#undo.at(-1)?.edit;
  }
  /** Whether an edit is part of the present, and not undone. */
  isInForce(edit: number): boolean {
    return edit <= this.#forgotten || this.#undo.some((step) => step.edit === edit);
  }

  clear(): void {
    this.#undo = [];
    this.#redo = [];
    this.#changes = [];
    this.startNewStep();
  }

  /**
   * Notes an edit that replaces `current`; one that may coalesce joins the step just before it. What belongs to one
   * `composition` of an input method is one step however long it takes: nobody wrote the half-composed words.
   */
  record(current: Workspace, coalesce: boolean, now: Time, composition = 0): void {
    const { at, joins: lastJoins, composition: lastComposition } = this.#lastEdit;
    const isSoon =
      // A clock that was set back would join all that follows.
      now >= at && now - at < coalesceGapMs && now - this.#stepBegan < coalesceWindowMs;
    const isSameWord = composition !== 0 && composition === lastComposition;
    const joins = coalesce && this.canUndo && lastJoins && (isSoon || isSameWord);
    if (!joins) {
      this.#push(this.#undo, current, ++this.#edit);
      this.#stepBegan = now;
    }
    this.#lastEdit = { at: now, joins: coalesce, composition };
    this.#redo = [];
  }

  /** The state that undo would bring, absent when there is none. */
  get previous(): Workspace | undefined {
    return this.#peek(this.#undo);
  }
  get next(): Workspace | undefined {
    return this.#peek(this.#redo);
  }

  /**
   * The same, and what others did meanwhile holds: what the step would move into pages that they deleted stays where it
   * is now, and so do pages that it would take away although they wrote in them.
   */
  stateFor(way: Way, current: Workspace): Workspace | undefined {
    const steps = way === "undo" ? this.#undo : this.#redo;
    let state = this.#peek(steps);
    const { lost = [], written = [] } = steps.at(-1) ?? {};
    if (state && lost.length > 0) state = fetchedMerging().keepOutOfLost(state, lost, current);
    if (state && written.length > 0) state = fetchedMerging().keepWritten(state, written, current);
    return state;
  }

  /** Passes over a step that would change nothing any more. */
  skip(way: Way): void {
    (way === "undo" ? this.#undo : this.#redo).pop();
  }

  /** Takes the step back, keeping `current` as the way forward. */
  goBack(current: Workspace): void {
    this.#move(this.#undo, this.#redo, current);
  }
  goForward(current: Workspace): void {
    this.#move(this.#redo, this.#undo, current);
  }

  #move(from: Step[], to: Step[], current: Workspace): void {
    const step = from.pop();
    this.#push(to, current, step?.edit ?? ++this.#edit);
    this.startNewStep();
  }

  /** Somebody else turned `before` into `after`, or something that goes on with the edit `partOf`. */
  noteRemoteChange(before: Workspace, after: Workspace, partOf?: number): void {
    if (!this.canUndo && !this.canRedo) {
      this.#changes = [];
      return;
    }
    const { changeBetween, joinChanges } = fetchedMerging();
    const change = changeBetween(before, after);
    const last = this.#changes.at(-1);
    // Unless somebody could return to the state between the two, one change can say both.
    const isBetweenSteps = [...this.#undo, ...this.#redo].some(({ seen }) => seen === this.#changes.length);
    const joined = last && last.partOf === partOf && !isBetweenSteps && joinChanges(last, change);
    if (joined) this.#changes[this.#changes.length - 1] = { ...joined, partOf };
    else this.#changes.push({ ...change, partOf });
    this.#dropKnownChanges();
  }

  /** Forgets changes that every step has taken in. */
  #dropKnownChanges(): void {
    if (this.#changes.length <= 2 * undoLimit) return;
    const steps = [...this.#undo, ...this.#redo];
    const known = Math.min(...steps.map(({ seen }) => seen));
    this.#changes.splice(0, known);
    for (const step of steps) step.seen -= known;
  }

  #push(steps: Step[], workspace: Workspace, edit: number): void {
    steps.push({ workspace, edit, seen: this.#changes.length, lost: [], written: [] });
    if (steps.length > undoLimit) this.#forgotten = steps.shift()?.edit ?? 0;
  }

  #peek(steps: Step[]): Workspace | undefined {
    const step = steps.at(-1);
    if (!step) return undefined;
    const { workspace, seen, edit } = step;
    // Undo leads to before an edit, where nothing is that goes on with it, and redo to after one.
    const last = steps === this.#undo ? edit - 1 : edit;
    const news = this.#changes.slice(seen).filter(({ partOf = 0 }) => partOf <= last);
    if (news.length === 0) return workspace;
    const { replayChanges, writtenOutside } = fetchedMerging();
    step.workspace = replayChanges(workspace, news, true);
    step.written = [...new Set([...step.written, ...writtenOutside(step.workspace, news)])];
    step.seen = this.#changes.length;
    const gone = news.flatMap(({ pages }) => pages.flatMap(({ id, after }) => (after ? [] : [id])));
    const lost = gone.flatMap((id) => findPage(workspace.pages, id) ?? []);
    if (lost.length > 0) step.lost = [...step.lost, ...lost];
    return step.workspace;
  }

  /** The next edit is a step by itself, however soon it comes. */
  startNewStep(): void {
    this.#lastEdit = { at: 0, joins: false, composition: 0 };
    this.#stepBegan = 0;
  }
}
