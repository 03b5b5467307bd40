/**
 * A place that one room leaves open for another that it must not know: the room that needs something
 * declares the slot here, the one that has it fills it once, at start-up. While a slot is empty, whatever
 * needs it stays hidden.
 */
export interface Slot<Value> {
  readonly value: Value | undefined;
  /** Refuses a second value, so that the order of loading never decides. The answer empties the slot again. */
  fill(value: Value): () => void;
}

export function createSlot<Value>(name: string): Slot<Value> {
  let filled: { value: Value } | undefined;
  return {
    get value() {
      return filled?.value;
    },
    fill(value) {
      if (filled) throw new Error(`${name}: something stands here already`);
      const own = { value };
      filled = own;
      return () => {
        if (filled === own) filled = undefined;
      };
    },
  };
}
