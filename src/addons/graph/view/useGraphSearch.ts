/*
 * Keeps the search words and a count of steps through the nodes that match them. `onKey` turns a
 * key into the next step number, and `goTo` stores that number and shows or opens the node it
 * lands on.
 */
import { type KeyboardEvent, useMemo, useState } from "react";
import type { GraphNode, LinkGraph } from "../../../model/graph/linkGraph.ts";
import { isImeKey } from "../../../ui/shortcuts/keyCombos.ts";
import { findNodes } from "./findNodes.ts";

interface SearchActions {
  /** Shows where a node lies. */
  show(node: GraphNode): void;
  open(node: GraphNode, newTab: boolean): void;
}

/** Finds nodes by words, and goes through them with Enter and the arrows. */
export function useGraphSearch(graph: LinkGraph | undefined, { show, open }: SearchActions) {
  const [words, setWords] = useState("");
  const found = useMemo(() => (graph ? findNodes(graph, words) : []), [graph, words]);
  const [stepped, setStepped] = useState({ among: found, steps: 0 });
  // A count holds only for the list it was taken in: new words or a new graph give another
  // `found`, and steps start at 0 again.
  const steps = stepped.among === found ? stepped.steps : 0;

  const goTo = (step: number, act: (node: GraphNode) => void) => {
    // Steps count from 1 and wrap: with 3 matches, step 4 gives index 0. With none the index is
    // NaN, so no node is found.
    const node = found[(step - 1) % found.length];
    if (!node) return;
    setStepped({ among: found, steps: step });
    act(node);
  };
  const onKey = (event: KeyboardEvent) => {
    const { key, ctrlKey, metaKey, nativeEvent } = event;
    const isEnter = key === "Enter" && !isImeKey(nativeEvent);
    if (key === "ArrowDown") goTo(steps + 1, show);
    else if (key === "ArrowUp") goTo(Math.max(1, steps - 1), show);
    else if (isEnter && (ctrlKey || metaKey)) goTo(steps + 1, (node) => open(node, true));
    // There is no other to go on to.
    else if (isEnter && found.length === 1 && steps > 0) goTo(1, (node) => open(node, false));
    else if (isEnter) goTo(steps + 1, show);
    else return;
    event.preventDefault();
  };
  return { words, setWords, found, steps, onKey };
}
