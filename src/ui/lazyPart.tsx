import { type ComponentType, use, useLayoutEffect, useState } from "react";
import { type TextWish, textsFor } from "../i18n/lateTexts.ts";
import { ArrivalsContext } from "./arrivals.ts";
import { useTypingAhead } from "./typingAhead.ts";

/** The parts that were not asked for yet: the urgent ones, and the others as they became known. */
const [urgent, waiting] = [new Set<() => Promise<unknown>>(), new Set<() => Promise<unknown>>()];

let tellFirstScreen = () => {};
/** Ends when the first screen stands, and the rest may be fetched. */
const firstScreen = new Promise<void>((resolve) => {
  tellFirstScreen = resolve;
});

/** Lets come what was left for later: something on the first screen needs it. */
export const endFirstScreen = () => tellFirstScreen();

const failedStyles = new Set<HTMLLinkElement>();
if (typeof document !== "undefined")
  document.addEventListener(
    "error",
    ({ target }) => {
      if (target instanceof HTMLLinkElement && target.rel === "stylesheet") failedStyles.add(target);
    },
    true,
  );

/** Styles that could not be fetched are not asked for again with the code that needs them. */
async function fetchFailedStyles(): Promise<void> {
  const fetchAgain = (link: HTMLLinkElement) =>
    new Promise((resolve) => {
      const next = link.cloneNode() as HTMLLinkElement;
      next.addEventListener("load", resolve);
      next.addEventListener("error", resolve);
      link.replaceWith(next);
    });
  const failed = [...failedStyles].filter((link) => link.isConnected);
  failedStyles.clear();
  await Promise.all(failed.map(fetchAgain));
}

/** A part that nobody opens, and so nobody opens anew, is fetched again after so long. */
const retryTime = 10_000;

/** Fetches the code of a part once; after a failure the next request tries again. */
class PartSource<Part> {
  readonly #load: () => Promise<Part>;
  #coming: Promise<Part> | undefined;
  #hasFailed = false;
  /** Absent until the code is here. */
  part: Part | undefined;
  /** It stands on the screen all the time, and goes on trying until it is there. */
  readonly isForLater: boolean;

  constructor(load: () => Promise<Part>, { isUrgent = false, isForLater = false }: LazyOptions) {
    this.#load = load;
    this.isForLater = isForLater;
    (isUrgent ? urgent : waiting).add(this.fetch);
  }

  fetch = (): Promise<Part> => {
    this.#coming ??= this.#fetchNow();
    return this.#coming;
  };

  async #fetchNow(): Promise<Part> {
    urgent.delete(this.fetch);
    waiting.delete(this.fetch);
    if (this.#hasFailed) await fetchFailedStyles();
    try {
      this.part = await this.#load();
      return this.part;
    } catch (error) {
      this.#coming = undefined;
      this.#hasFailed = true;
      throw error;
    }
  }
}

/**
 * Code as soon as it is here; undefined until then. Not by Suspense: that holds back what arrives for up to a
 * third of a second.
 */
export function useLazyCode<Code>(source: PartSource<Code>): Code | undefined {
  const arrivals = use(ArrivalsContext);
  const [code, setCode] = useState(() => source.part);
  const [failure, setFailure] = useState<{ error: unknown } | null>(null);
  const isMissing = code === undefined && !failure;
  useLayoutEffect(() => {
    if (!isMissing) return;
    let isShown = true;
    let retry: ReturnType<typeof setTimeout> | undefined;
    const endWait = arrivals?.wait();
    const fetchPart = () =>
      source.fetch().then(
        (part) => isShown && setCode(() => part),
        (error: unknown) => {
          if (!isShown) return;
          if (source.isForLater) retry = setTimeout(fetchPart, retryTime);
          else setFailure({ error });
        },
      );
    void fetchPart();
    return () => {
      isShown = false;
      clearTimeout(retry);
      endWait?.();
    };
  }, [source, isMissing, arrivals]);
  if (failure) throw failure.error;
  return code;
}

function ShownPart<Props extends object>({
  source,
  props,
  takesTyping,
}: {
  source: PartSource<ComponentType<Props>>;
  props: Props;
  takesTyping: boolean;
}) {
  const Part = useLazyCode(source);
  useTypingAhead(takesTyping, Part !== undefined);
  return Part ? <Part {...props} /> : null;
}

interface LazyOptions {
  /**
   * Comes with these texts alone, and therefore sooner; all others wait for everything that the interface says.
   * `npm run texts` tells when something is missing.
   */
  texts?: TextWish;
  /** Fetched ahead of the others: people may need it at once, or without a connection. */
  isUrgent?: boolean;
  /** Shows nothing of its own at first, and leaves the line to the first screen. */
  isForLater?: boolean;
}

interface LazyPartOptions<Props> extends LazyOptions {
  /** A key opens it and people type on at once: its first field gets what they typed while its code was coming. */
  takesTyping?: boolean | ((props: Props) => boolean);
}

/**
 * A part of the interface whose code comes when it is first shown; nothing stands in its place until
 * then. When the code cannot be fetched the error goes up like any other, and showing the part anew
 * tries again.
 */
export function lazyPart<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
  { takesTyping = false, ...options }: LazyPartOptions<Props> = {},
) {
  const source = lazyCode(load, options);
  const isTypedIn = typeof takesTyping === "function" ? takesTyping : () => takesTyping;
  return (props: Props) => <ShownPart source={source} props={props} takesTyping={isTypedIn(props)} />;
}

/** The same for code that shows nothing itself; `part` is absent until it was fetched. */
export function lazyCode<Code>(load: () => Promise<Code>, options: LazyOptions = {}) {
  const loadWithTexts = async () => {
    if (options.isForLater) await firstScreen;
    const [code] = await Promise.all([load(), textsFor(options.texts)]);
    return code;
  };
  return new PartSource(loadWithTexts, options);
}

/** A busy page has none for a long time, and what waits for it must come all the same. */
const longestWait = 1000;

const idleMoment = () =>
  new Promise<void>((resolve) => {
    if (typeof requestIdleCallback === "function")
      requestIdleCallback(() => resolve(), { timeout: longestWait });
    else setTimeout(resolve, 200);
  });

/**
 * Fetches what was not shown yet, the urgent parts together and each of the others in an idle moment: from then
 * on everything appears at once, and without a connection too. Ends with the first failure; what is missing
 * comes when it is shown.
 */
export async function fetchLazyParts(): Promise<void> {
  try {
    await idleMoment();
    tellFirstScreen();
    await Promise.all(Array.from(urgent, (fetchPart) => fetchPart()));
    await textsFor();
    for (const fetchPart of waiting) {
      await idleMoment();
      await fetchPart();
    }
  } catch {
    // The next start brings another try.
  }
}
