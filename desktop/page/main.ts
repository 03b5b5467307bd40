/*
 * Gives the interface `window.norvi`, through which it reaches the program. A call to a room goes
 * out over one `Line` under a name such as "notes.save"; answers and events come back through
 * `window.ruvelEnd`. What belongs to a room that the settings do not list is left out of the
 * bridge. All this is set up only in a top window of the expected origin in which the program has
 * put its function.
 */
import type { DesktopBridge } from "../../src/platform/desktopBridge.ts";
import { Line, setServer } from "./line.ts";
import { notesBridge } from "./notes.ts";
import { chooseImage, filesBridge } from "./pickers.ts";
import { spellingBridge } from "./spelling.ts";
import type { PageOperations, PageSettings, WindowOperations } from "./wire.ts";

/*
 * The program runs this in each page of its windows before anything else: it gives the interface its `DesktopBridge`.
 */

declare const pageSettings: PageSettings;

declare global {
  interface Window {
    /** The page's end of the line, for the program. */
    ruvelEnd?: Line["end"];
  }
}

/** Operations by name, each a call to the program. */
function roomNamed<Room>(line: Line, room: string): Room {
  // Every name gives a function, even `then`, so this object must not be awaited or returned from
  // an async function: that would send a call named "then".
  const operation =
    (_target: object, name: string) =>
    (...args: unknown[]) =>
      line.ask(`${room}.${name}`, args);
  return new Proxy({}, { get: operation }) as Room;
}

function createBridge(line: Line, { rooms, language }: PageSettings): Partial<DesktopBridge> {
  // Null for a room that is not offered; spreading `null && ...` below then adds nothing.
  const room = <Name extends keyof PageOperations>(name: Name): PageOperations[Name] | null =>
    rooms.includes(name) ? roomNamed(line, name) : null;
  const own = roomNamed<WindowOperations>(line, "window");
  const [notes, files, outside, spelling, addons, mcp] = [
    room("notes"),
    room("files"),
    room("outside"),
    room("spelling"),
    room("addons"),
    room("mcp"),
  ];
  // Filled by `onNotificationClick` and read at the click, so callbacks added after a notice was
  // shown hear of it too.
  const clicks = new Set<(id: string) => void>();

  return {
    localOrigin: true,
    ...(notes && notesBridge(notes, line)),
    ...(files && filesBridge(files)),
    chooseImage,
    window: {
      open: (pageId, ws) => void own.open(pageId, ws),
      close: () => void own.close(),
    },
    captureWindow: () => own.capture().catch(() => null),

    async notify({ id, title, body, silent = false }) {
      if (Notification.permission !== "granted") return false;
      // With the id as its tag, a new notice takes the place of an earlier one with the same id.
      const notice = new Notification(title, { body, silent, tag: id });
      notice.addEventListener("click", () => {
        void own.front(true);
        notice.close();
        for (const click of clicks) click(id);
      });
      // The first of the two events decides; the promise cannot be settled again.
      return new Promise((resolve) => {
        notice.addEventListener("show", () => resolve(true));
        notice.addEventListener("error", () => resolve(false));
      });
    },
    onNotificationClick(callback) {
      clicks.add(callback);
      return () => void clicks.delete(callback);
    },

    ...(outside && {
      openExternal: (address) => outside.openExternal(address),
      googleSignIn: (address) => outside.googleSignIn(address),
      googleSignInCancel: () => void outside.googleSignInCancel(),
    }),
    onOpenPage: (callback) => line.on("openPage", callback),
    onOpenShared: (callback) => line.on("openShared", callback),
    onOpenTemplate: (callback) => line.on("openTemplate", callback),

    ...(spelling && { arabicSpell: spellingBridge(spelling) }),
    checkForUpdates: async () => "unavailable",
    ...(addons && {
      addons: Object.freeze({
        baseUrl: `${location.origin}/addons/`,
        // Named one by one, because the room has no keys of its own and a spread of it would copy
        // nothing.
        list: () => addons.list(),
        install: (server, id) => addons.install(server, id),
        uninstall: (id) => addons.uninstall(id),
        setEnabled: (id, enabled) => addons.setEnabled(id, enabled),
      } satisfies DesktopBridge["addons"]),
    }),
    ...(mcp && {
      mcp: Object.freeze({
        status: () => mcp.status(),
        setEnabled: (enabled) => mcp.setEnabled(enabled),
        newToken: () => mcp.newToken(),
        // Requests arrive as events of the line, not as answers of the room; `respond` names the
        // request that it belongs to.
        onRequest: (callback) => line.on("mcpRequest", callback),
        respond: (requestId, text) => void mcp.respond(requestId, text),
        setReady: (ready) => void mcp.setReady(ready),
      } satisfies DesktopBridge["mcp"]),
    }),

    onClosing(callback) {
      // `prepareClosing` of the line waits for what these return, and a failing one does not hold
      // back the others.
      line.closing.add(callback);
      return () => void line.closing.delete(callback);
    },

    installLanguage: () => language,
    reportLanguage: (reported) => void own.reportLanguage(reported),
  };
}

/** A file that is dropped beside its place would take the window away from the notes. */
function refuseLostFiles(event: DragEvent): void {
  // Whoever takes the file has already prevented the default, and a file field takes drops by
  // itself.
  const isTaken =
    event.defaultPrevented || (event.target instanceof HTMLInputElement && event.target.type === "file");
  // Dragged text carries no "Files" and goes its usual way.
  if (isTaken || !event.dataTransfer?.types.includes("Files")) return;
  event.preventDefault();
  event.dataTransfer.dropEffect = "none";
}

const call = window.ruvelCall;
if (call && window === window.top && location.origin === pageSettings.origin) {
  const line = new Line(call);
  if (pageSettings.server) setServer(pageSettings.server);
  // Defined this way, the property cannot be overwritten by a plain assignment; the same holds for
  // the bridge.
  Object.defineProperty(window, "ruvelEnd", { value: Object.freeze(line.end) });
  Object.defineProperty(window, "norvi", { value: Object.freeze(createBridge(line, pageSettings)) });
  const own = roomNamed<WindowOperations>(line, "window");
  window.addEventListener("focus", () => void own.front());
  // Both events are needed: refusing `dragover` shows that nothing can be dropped, and `drop`
  // keeps the browser from opening the file. On the window they come after the handlers of the
  // elements, so `defaultPrevented` is known by then.
  for (const name of ["dragover", "drop"] as const) window.addEventListener(name, refuseLostFiles);
}
