/*
 * Draws the bar above the graph without any state of its own: the search field, the choice between
 * everything and one page, the depth steps and the camera buttons. Words, mode, depth and the open
 * panel come in as props, and changes go out through callbacks, so they show only once the parent
 * has rendered again. Zooming, fitting and replaying skip that round trip and call the graph's
 * controls directly; while those are null, these buttons do nothing.
 */
import { Crosshair, Maximize, Minus, Play, Plus, Search, SlidersHorizontal } from "lucide-react";
import type { KeyboardEvent, RefObject } from "react";
import { localize } from "../../../i18n/localize.ts";
import { IconButton } from "../../../ui/IconButton.tsx";
import type { GraphControls } from "../graphTypes.ts";
import { DepthSteps } from "./DepthSteps.tsx";
import { type GraphViewState, greatestDepth } from "./storedSettings.ts";

interface GraphToolsProps {
  search: RefObject<HTMLInputElement | null>;
  words: string;
  /** How many nodes have these words, and how many of them were gone through. */
  found: number;
  /**
   * 0 until somebody steps through what was found. It may run past the number found, since countOf
   * wraps it.
   */
  step: number;
  onWords(words: string): void;
  onSearchKey(event: KeyboardEvent): void;
  mode: GraphViewState["mode"];
  setMode(mode: GraphViewState["mode"]): void;
  /** The page that "This page" is about; null without one. */
  centreName: string | null;
  goToCentre(): void;
  /**
   * Whole steps, shown and changed in local mode only.
   */
  depth: number;
  onDepth(depth: number): void;
  /**
   * Null until the canvas has handed them over.
   */
  controls: GraphControls | null;
  /**
   * A factor, not a difference: zooming in passes it on as it is and zooming out passes its
   * inverse, so one of each cancels out.
   */
  zoomStep: number;
  isPanelOpen: boolean;
  onPanel(): void;
}

/**
 * None found is answered first, which also keeps the remainder from dividing by zero. Steps count
 * from 1, so one is taken off before the remainder and put back after it: with 3 found, step 3
 * gives 3/3 and step 4 gives ((4 - 1) % 3) + 1, which is 1/3.
 */
function countOf(found: number, step: number): string {
  if (found === 0) return "None";
  return step === 0 ? `${found} found` : `${((step - 1) % found) + 1}/${found}`;
}

/** What lies above the graph: the search, what is shown, and the camera. */
export function GraphTools(props: GraphToolsProps) {
  const { search, words, found, step, mode, setMode, centreName, depth, controls, zoomStep } = props;
  // Null and an empty name differ here: null means that there is no page to be about, an empty
  // name that there is one without a name to show. That is why the inner fallback is || and not
  // ??, which would let the empty name through.
  const around =
    centreName === null
      ? localize("Open a page first")
      : localize("Around {0}", centreName || localize("this page"));
  return (
    <div className="graph-tools">
      <label className="graph-search">
        <Search size={15} />
        <input
          ref={search}
          className="text-field"
          dir="auto"
          placeholder="Find a page or record"
          aria-label="Find a page in the graph"
          value={words}
          onChange={({ target }) => props.onWords(target.value)}
          onKeyDown={props.onSearchKey}
        />
        <output>{words.trim() && countOf(found, step)}</output>
      </label>
      <fieldset className="segments" aria-label="What is shown">
        <button
          type="button"
          className="segment"
          aria-pressed={mode === "global"}
          onClick={() => setMode("global")}
        >
          Everything
        </button>
        <button
          type="button"
          className="segment"
          aria-pressed={mode === "local"}
          disabled={centreName === null}
          data-tip={around}
          translate="no"
          onClick={() => setMode("local")}
        >
          {localize("This page")}
        </button>
      </fieldset>
      {mode === "local" && (
        <DepthSteps
          depth={depth}
          greatest={greatestDepth}
          tip="How many steps out from the page"
          text={depth === 1 ? "1 step" : `${depth} steps`}
          onDepth={props.onDepth}
        />
      )}
      <div className="graph-camera">
        {centreName !== null && (
          <IconButton icon={Crosshair} label="Find the open page (C)" onClick={props.goToCentre} />
        )}
        <IconButton
          className="graph-zoom"
          icon={Minus}
          label="Zoom out (−)"
          onClick={() => controls?.zoomBy(1 / zoomStep)}
        />
        <IconButton
          className="graph-zoom"
          icon={Plus}
          label="Zoom in (+)"
          onClick={() => controls?.zoomBy(zoomStep)}
        />
        <IconButton icon={Maximize} label="Fit everything (F)" onClick={() => controls?.fit()} />
        <IconButton
          icon={Play}
          label="Replay: watch the workspace grow in the order it was made"
          onClick={() => controls?.replay()}
        />
        <IconButton
          icon={SlidersHorizontal}
          label="Graph settings"
          aria-pressed={props.isPanelOpen}
          onClick={props.onPanel}
        />
      </div>
    </div>
  );
}
