/**
 * Runs the writes of one value in order. Of several that wait only the newest is carried out, and
 * the callers of all of them hear how it ended.
 */
export function latestWrites<Value>(write: (value: Value) => Promise<void>): (value: Value) => Promise<void> {
  let running: Promise<void> | null = null;
  let waiting: { value: Value; done: Promise<void> } | null = null;

  const start = (value: Value): Promise<void> => {
    const current = write(value).finally(() => {
      if (running === current) running = null;
    });
    running = current;
    return current;
  };

  return (value) => {
    if (waiting) {
      waiting.value = value;
      return waiting.done;
    }
    if (!running) return start(value);
    const startNewest = () => {
      const newest = waiting?.value ?? value;
      waiting = null;
      return start(newest);
    };
    waiting = { value, done: running.then(startNewest, startNewest) };
    return waiting.done;
  };
}
