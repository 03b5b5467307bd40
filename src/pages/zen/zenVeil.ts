import { prefersReducedMotion } from "../../ui/motion.ts";
import { zenDocumentRoot } from "./zenDocument.ts";
import { loadZenSettings } from "./zenSettings.ts";

/** The ground of each theme; "norvi" keeps that of the interface. */
const zenVeilColours: Partial<Record<string, string>> = {
  paper: "#f7f3ea",
  night: "#14171f",
  dusk: "#241d15",
};
const zenEasing = "cubic-bezier(0.2, 0.8, 0.2, 1)";

/** After full screen came or went the window still finds its size. */
const settlingTime = 90;
const longestWait = 420;

const pause = (time: number) => new Promise<void>((resolve) => setTimeout(resolve, time));

/** A movement that is cancelled is over, too. */
const ended = (animation: Animation) =>
  animation.finished.then(
    () => {},
    () => {},
  );

const fade = (veil: HTMLElement, from: number, to: number, duration: number) =>
  ended(veil.animate({ opacity: [from, to] }, { duration, easing: zenEasing, fill: "forwards" }));

/** Lets the page rise into its place. */
export function animatePageIn(): void {
  if (prefersReducedMotion()) return;
  zenDocumentRoot()?.animate(
    { opacity: [0, 1], transform: ["translateY(14px) scale(0.985)", "none"] },
    { duration: 620, easing: zenEasing },
  );
}

/**
 * Carries out a change of the whole screen under a veil, so that nobody sees it jump. Full screen may have
 * been asked for before, and may be there before the veil is.
 */
export async function runWithZenVeil(change: () => void, waitForFullscreen: boolean): Promise<void> {
  if (prefersReducedMotion()) return change();
  const root = document.documentElement;
  const veil = document.createElement("div");
  veil.className = "zen-veil";
  veil.style.background = zenVeilColours[loadZenSettings().theme] ?? "var(--canvas)";
  document.body.append(veil);
  root.dataset.zenShift = "";
  const watch = new AbortController();
  const hasSettled = new Promise<void>((resolve) => {
    const settle = () => resolve(pause(settlingTime));
    document.addEventListener("fullscreenchange", settle, { signal: watch.signal });
  });
  try {
    await fade(veil, 0, 1, 260);
    change();
    if (waitForFullscreen) await Promise.race([hasSettled, pause(longestWait)]);
  } finally {
    watch.abort();
    delete root.dataset.zenShift;
    animatePageIn();
    await fade(veil, 1, 0, 480);
    veil.remove();
  }
}
