/** The events on `window` by which parts of the interface call each other, with what each carries. */
interface WindowEvents {
  /** A page shall be shown, in its workspace; without one, in the open one. */
  "ruvel:open-page": { pageId: string; ws: string };
  /** A sign-in with Google came back to the running app, through this link. */
  "ruvel:google-return": string;
  /** Somebody's cursor moved, as their device tells it. */
  "norvi:cursor": unknown;
  /** The server has new notifications. */
  "norvi:notification": undefined;
  /** Writing help shall open at a block, or at what is selected in its text. */
  "norvi:open-ai": { blockId: string; element?: HTMLElement };
  /** The agent shall take these blocks, in the order of the page. */
  "norvi:agent-selection": { blockIds: readonly string[] };
  "norvi:undo": undefined;
  "norvi:open-comments": undefined;
  /** A page waits for the recording of a meeting: `takeMeetingStart` says which. */
  "norvi:start-meeting": undefined;
  "norvi:voice-settings": undefined;
}

type EventName = keyof WindowEvents;

export function sendEvent<Name extends EventName>(
  name: Name,
  ...[detail]: WindowEvents[Name] extends undefined ? [] : [detail: WindowEvents[Name]]
): void {
  // Sync runs without a window, too; then nobody listens.
  if (typeof window !== "undefined") window.dispatchEvent(new CustomEvent(name, { detail }));
}

/** Hears an event until the answer is called. */
export function followEvent<Name extends EventName>(
  name: Name,
  listener: (detail: WindowEvents[Name]) => void,
): () => void {
  const listen = (event: Event) => listener((event as CustomEvent<WindowEvents[Name]>).detail);
  window.addEventListener(name, listen);
  return () => window.removeEventListener(name, listen);
}
