import { type ComponentType, useLayoutEffect, useState } from "react";

/** The parts that were not asked for yet, in the order in which they became known. */
const waiting = new Set<() => Promise<unknown>>();

/** Fetches the code of a part once; after a failure the next request tries again. */
class PartSource<Props> {
  readonly #load: () => Promise<ComponentType<Props>>;
  #coming: Promise<ComponentType<Props>> | undefined;
  /** Absent until the code is here. */
  part: ComponentType<Props> | undefined;

  constructor(load: () => Promise<ComponentType<Props>>) {
    this.#load = load;
    waiting.add(this.fetch);
  }

  fetch = (): Promise<ComponentType<Props>> => {
    this.#coming ??= this.#fetchNow();
    return this.#coming;
  };

  async #fetchNow(): Promise<ComponentType<Props>> {
    waiting.delete(this.fetch);
    try {
      this.part = await this.#load();
      return this.part;
    } catch (error) {
      this.#coming = undefined;
      throw error;
    }
  }
}

/** Not by Suspense: that holds back what arrives for up to a third of a second. */
function ShownPart<Props extends object>({ source, props }: { source: PartSource<Props>; props: Props }) {
  const [Part, setPart] = useState(() => source.part);
  const [failure, setFailure] = useState<{ error: unknown } | null>(null);
  useLayoutEffect(() => {
    if (Part) return;
    let isShown = true;
    source.fetch().then(
      (part) => isShown && setPart(() => part),
      (error: unknown) => isShown && setFailure({ error }),
    );
    return () => {
      isShown = false;
    };
  }, [source, Part]);
  if (failure) throw failure.error;
  return Part ? <Part {...props} /> : null;
}

/**
 * A part of the interface whose code comes when it is first shown; nothing stands in its place until
 * then. When the code cannot be fetched the error goes up like any other, and showing the part anew
 * tries again.
 */
export function lazyPart<Props extends object>(load: () => Promise<ComponentType<Props>>) {
  const source = new PartSource(load);
  return (props: Props) => <ShownPart source={source} props={props} />;
}

const idleMoment = () =>
  new Promise<void>((resolve) => {
    if (typeof requestIdleCallback === "function") requestIdleCallback(() => resolve());
    else setTimeout(resolve, 200);
  });

/**
 * Fetches what was not shown yet, one part in each idle moment: from then on everything appears at once,
 * and without a connection too. Ends with the first failure; what is missing comes when it is shown.
 */
export async function fetchLazyParts(): Promise<void> {
  for (const fetchPart of waiting) {
    await idleMoment();
    try {
      await fetchPart();
    } catch {
      return;
    }
  }
}
